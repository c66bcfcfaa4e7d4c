import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { FastifyInstance } from 'fastify';

const TEXTS = join(import.meta.dirname, '../textes');

/** Plain names only, so that none leads out of its folder. */
const isName = (name: string) => /^[\w-]+([.:][\w-]+)*$/.test(name);

/** Texts and pages, from files. */
export function contenuRoutes(app: FastifyInstance) {
  app.get<{ Params: { lng: string; ns: string } }>('/public/translations/:lng/:ns', async ({ params }, reply) => {
    const { lng, ns } = params;
    const bundle = await read(TEXTS, lng, `${ns.replace(':', '.')}.json`);
    return bundle ? { [lng]: { [ns]: JSON.parse(bundle.toString()) } } : reply.code(404).send({});
  });
}

async function read(folder: string, ...names: string[]): Promise<Buffer | undefined> {
  if (!names.every(isName)) return undefined;
  return readFile(join(folder, ...names)).catch((error: NodeJS.ErrnoException) => {
    if (error.code !== 'ENOENT') throw error;
    return undefined;
  });
}
