import { createCompilerHost, NgtscProgram, readConfiguration } from '@angular/compiler-cli';
import { join } from 'node:path';

const ROOT = join(import.meta.dirname, '..');

/** The application as the compiler reads it, without its tests. Each page of a component is code too. */
export function readProgram() {
  const { options, rootNames } = readConfiguration(join(ROOT, 'tsconfig.app.json'));
  const { compiler } = new NgtscProgram(rootNames, options, createCompilerHost({ options }));
  // That is what writes the pages out.
  compiler.getDiagnostics();
  const program = compiler.getCurrentProgram();
  const files = program
    .getSourceFiles()
    .filter(({ fileName }) => rootNames.includes(fileName.replace('.ngtypecheck', '')));
  return { checker: program.getTypeChecker(), files };
}
