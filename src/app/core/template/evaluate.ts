import { type AST } from '@handlebars/parser';

/** Functions that a template may call. The result of one that opens a block decides what becomes of the block. */
export type TemplateFunctions = Record<string, (...values: never[]) => unknown>;

interface Scope {
  value: unknown;
  parent?: Scope;
}

const isTrue = (value: unknown) => (Array.isArray(value) ? value.length > 0 : !!value);
const same = (value: unknown) => value;
const BLOCKS: TemplateFunctions = { if: isTrue, unless: (value: unknown) => !isTrue(value), each: same, with: same };

/** Fills in a parsed template. It reads own fields only and runs nothing but the given functions. */
export function evaluate(template: AST.Program, data: unknown, functions: TemplateFunctions): string {
  const known = { ...BLOCKS, ...functions };

  const render = (program: AST.Program | undefined, scope: Scope): string =>
    program?.body.map((statement) => renderStatement(statement, scope)).join('') ?? '';

  function renderStatement(statement: AST.Statement, scope: Scope): string {
    switch (statement.type) {
      case 'ContentStatement':
        return (statement as AST.ContentStatement).value;
      case 'CommentStatement':
        return '';
      case 'MustacheStatement': {
        const mustache = statement as AST.MustacheStatement;
        const text = String(valueOf(mustache, scope) ?? '');
        return mustache.escaped ? escapeHtml(text) : text;
      }
      case 'BlockStatement':
        return renderBlock(statement as AST.BlockStatement, scope);
      default:
        throw new Error(`A template can't hold a ${statement.type}`);
    }
  }

  /** A list repeats the block, a record lends it its fields, anything else shows or hides it. */
  function renderBlock(block: AST.BlockStatement, scope: Scope): string {
    const value = valueOf(block, scope);
    if (!isTrue(value)) return render(block.inverse, scope);
    if (Array.isArray(value))
      return value.map((item) => render(block.program, { value: item, parent: scope })).join('');
    return render(block.program, typeof value === 'object' ? { value, parent: scope } : scope);
  }

  /** With arguments a name is a function, without any it is a field. */
  function valueOf({ path, params }: Pick<AST.MustacheStatement, 'path' | 'params'>, scope: Scope): unknown {
    if (!params.length) return read(path, scope);
    const { original } = path as AST.PathExpression;
    if (!Object.hasOwn(known, original)) throw new Error(`A template can't call "${original}"`);
    return known[original](...(params.map((param) => read(param, scope)) as never[]));
  }

  function read(expression: AST.Expression, scope: Scope): unknown {
    if (expression.type === 'SubExpression') return valueOf(expression as AST.SubExpression, scope);
    if (expression.type !== 'PathExpression') return (expression as AST.StringLiteral).value;
    const { parts, depth } = expression as AST.PathExpression;
    let from: Scope | undefined = scope;
    for (let level = 0; level < depth; level++) from = from?.parent;
    return (parts as string[]).reduce(field, from?.value);
  }

  return render(template, { value: data });
}

function field(record: unknown, name: string): unknown {
  return typeof record === 'object' && record !== null && Object.hasOwn(record, name)
    ? record[name as keyof typeof record]
    : undefined;
}

const ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' };

const escapeHtml = (text: string) => text.replace(/[&<>"']/g, (sign) => ENTITIES[sign]);
