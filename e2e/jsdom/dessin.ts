/*
 * Compiles modules that declare a component or directive to JavaScript, one at a time and ahead of
 * other plugins. Their templates and styles become raw imports, and the types of constructor
 * parameters are kept as data, which Angular needs to inject them.
 */
import { constructorParametersDownlevelTransform } from '@angular/compiler-cli/private/tooling';
import ts from 'typescript';

const options: ts.CompilerOptions = {
  target: ts.ScriptTarget.ES2022,
  module: ts.ModuleKind.ESNext,
  experimentalDecorators: true,
  isolatedModules: true,
  noResolve: true,
  noLib: true,
  inlineSourceMap: true,
};

/** Widgets with their templates and inputs, which the framework compiles when it first draws them. */
export const dessin = {
  name: 'dessin',
  enforce: 'pre' as const,
  transform(code: string, id: string): string | undefined {
    if (id.includes('node_modules') || !/^@(Component|Directive)\(/m.test(code)) return undefined;
    // An import, so that a changed template is read anew.
    const drawn = code
      .replace(/templateUrl: '(.*?)'([^]*)/, "template: page$2\nimport page from '$1?raw';")
      .replace(/styleUrl: '(.*?)'([^]*)/, "styles: style$2\nimport style from '$1?raw';");
    // By now `templateUrl: './a.html'` reads `template: page`, and the import stands at the end of
    // the module, where it is hoisted all the same.
    const source = ts.createSourceFile(id, drawn, ts.ScriptTarget.ES2022, true);
    let script: string | undefined;
    const host: ts.CompilerHost = {
      ...ts.createCompilerHost(options),
      getSourceFile: (name) => (name === id ? source : undefined),
      writeFile: (_, text) => (script = text),
    };
    const program = ts.createProgram([id], options, host);
    // The transform runs before TypeScript erases the types it has to read.
    program.emit(source, undefined, undefined, false, { before: [constructorParametersDownlevelTransform(program)] });
    return script;
  },
};
