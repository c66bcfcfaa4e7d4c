import { join } from 'node:path';
import ts from 'typescript';

const ROOT = join(import.meta.dirname, '..');

/** The application as the compiler reads it, without its tests. */
export function readProgram() {
  const { config } = ts.readConfigFile(join(ROOT, 'tsconfig.app.json'), ts.sys.readFile);
  const { fileNames, options } = ts.parseJsonConfigFileContent(config, ts.sys, ROOT);
  const program = ts.createProgram(fileNames, options);
  const files = program.getSourceFiles().filter(({ fileName }) => fileNames.includes(fileName));
  return { checker: program.getTypeChecker(), files };
}
