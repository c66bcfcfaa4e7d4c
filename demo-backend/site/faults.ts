import { createHash } from 'node:crypto';
import { setTimeout as wait } from 'node:timers/promises';
import type { FastifyInstance } from 'fastify';
import type { Demo, Fault, Lateness } from '../commun/demo.ts';

declare module 'fastify' {
  interface FastifyRequest {
    fault?: Fault;
  }
}

const isCall = (url: string) => /^\/(api|public)\//.test(url);

/** Lists what is received and lets go wrong what was asked to. */
export function recordRequests(app: FastifyInstance, demo: Demo) {
  app.addHook('preHandler', async (request, reply) => {
    const { method, url, headers, body } = request;
    if (!isCall(url)) return;
    demo.requests.push({ method, url, headers, body });

    const fault = demo.faults.find((f) => new RegExp(f.path).test(url) && (f.method ?? method) === method);
    if (!fault) return;
    if (fault.once) demo.faults.splice(demo.faults.indexOf(fault), 1);
    request.fault = fault;
    const { requests } = demo;
    if (!fault.done) await demo.delay(fault);
    // A request that a reset has overtaken belongs to nobody any more.
    if (fault.cut === 'before' || demo.requests !== requests) {
      request.raw.socket.destroy();
      return reply.hijack();
    }
    if (fault.status && !fault.done) return reply.code(fault.status).send(fault.body ?? { message: 'Panne demandée' });
  });

  app.addHook('onSend', async ({ fault, raw }, reply, payload) => {
    if (fault?.done) await demo.delay(fault);
    if (fault?.cut === 'after') raw.socket.destroy();
    if (!fault?.status || !fault.done) return payload;
    reply.code(fault.status);
    return fault.body ?? payload;
  });
}

/** Holds the answer to each call back for as long as the demo says; what was asked is done at once. */
export function delayAnswers(app: FastifyInstance, demo: Demo) {
  app.addHook('onSend', async ({ method, url }, _reply, payload) => {
    if (demo.late && isCall(url)) await wait(draw(demo.late, `${method} ${url.split('?')[0]}`, demo));
    return payload;
  });
}

/** The nth answer to a call is as late each time that a journey runs. */
function draw({ from, to, seed }: Lateness, call: string, demo: Demo): number {
  const counts = demo.memory<number>('answers');
  const nth = counts.get(call) ?? 0;
  counts.set(call, nth + 1);
  const [byte] = createHash('sha256').update(`${seed} ${call} ${nth}`).digest();
  return from + ((to - from) * byte) / 255;
}
