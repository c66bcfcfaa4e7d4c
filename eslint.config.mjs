/*
 * Sets the lint rules for the application, its libraries, the demo back end and the journeys, and
 * defines a house rule that keeps imports pointing down a list of floors. For that rule a path is
 * reduced to its room, the room to the index of its floor, and the two ends of an import are
 * compared.
 */
import { dirname, relative, resolve } from 'node:path';
import angular from 'angular-eslint';
import tseslint from 'typescript-eslint';

/** Rooms from the lowest floor up, first the application, then the demo back end. Those of one floor don't use each other. */
const FLOORS = [
  /^libs/,
  /^src\/app\/core/,
  /^src\/app\/shared/,
  /^src/,
  /\/commun/,
  /\/(argent|reglages|site)/,
  /\/courrier/,
  /\/ordres/,
  /\/lettres/,
  /\/(acces|savers)/,
  /\/routes/,
  /^/,
];
/**
 * The first pattern that matches wins, so narrow ones stand before wide ones: `src/app/core` is on
 * floor 1, though `/^src/` on floor 3 matches it too. The last pattern matches anything, so the
 * index is never -1.
 */
const floorOf = (room) => FLOORS.findIndex((floor) => floor.test(room));
/**
 * `src/app/core/x.ts` is in room `src/app/core`, and all of `libs` is one room. A file directly in
 * `demo-backend` gives `demo-backend`, which falls to the top floor.
 */
const roomOf = (path) => /^((src\/app|demo-backend)\/)?[\w-]+(?=\/)/.exec(path)?.[0];

/** Arrows point down, however a path is written. */
const arrows = {
  create({ cwd, filename, report }) {
    const from = roomOf(relative(cwd, filename));
    const check = ({ source }) => {
      const path = String(source?.value).replace(/^@app\//, `${cwd}/src/app/`);
      if (!/^[./]/.test(path)) return;
      const to = roomOf(relative(cwd, resolve(dirname(filename), path)));
      // Equal floors are reported too, which keeps neighbours apart: `src/app/shared` may import
      // `src/app/core` (1 is below 2), but not the reverse. Within one room anything goes.
      if (to !== from && floorOf(to) >= floorOf(from)) {
        report({ node: source, message: `Arrows point down, and ${to} is not below ${from}.` });
      }
    };
    return {
      'ImportDeclaration, ImportExpression, ExportNamedDeclaration, ExportAllDeclaration, TSImportType': check,
    };
  },
};

/** A promise is always true: whoever asks it has forgotten to wait. */
const AWAITED = { '@typescript-eslint/no-misused-promises': ['error', { checksVoidReturn: false }] };

/**
 * Blocks add up for a file that several match, and a later one replaces a rule's earlier setting,
 * so the order counts. Rules about promises need type information: the block for core, flux and
 * `libs` names no project itself and relies on the one before it.
 */
export default tseslint.config(
  { ignores: ['dist/', 'node_modules/', '.angular/', 'coverage/', 'test-results/'] },
  {
    files: ['**/*.ts'],
    extends: [...tseslint.configs.recommended, ...tseslint.configs.stylistic],
    rules: {
      '@typescript-eslint/no-unused-vars': [
        'error',
        { argsIgnorePattern: '^_', destructuredArrayIgnorePattern: '^_', ignoreRestSiblings: true },
      ],
      '@typescript-eslint/consistent-type-imports': ['error', { fixStyle: 'inline-type-imports' }],
      'no-restricted-globals': ['error', 'alert', 'event'],
    },
  },
  {
    files: ['src/**/*.ts', 'libs/**/*.ts'],
    extends: [...angular.configs.tsRecommended],
    processor: angular.processInlineTemplates,
    rules: {
      // Dependency injection reads the classes at run time.
      '@typescript-eslint/consistent-type-imports': 'off',
      '@angular-eslint/prefer-on-push-component-change-detection': 'off',
      '@angular-eslint/directive-selector': 'off',
      '@angular-eslint/component-selector': 'off',
    },
  },
  {
    files: ['{demo-backend,e2e,tools}/**/*.ts'],
    languageOptions: { parserOptions: { project: 'tsconfig.node.json' } },
    rules: { '@typescript-eslint/no-floating-promises': 'error', ...AWAITED },
  },
  {
    files: ['{src,libs}/**/*.ts'],
    ignores: ['src/{main,service-worker}.ts'],
    languageOptions: { parserOptions: { project: 'tsconfig.spec.json' } },
    rules: AWAITED,
  },
  {
    files: ['{src/app/core,src/app/shared/flux,libs}/**/*.ts'],
    rules: { '@typescript-eslint/no-floating-promises': 'error' },
  },
  {
    files: ['e2e/**/*.ts'],
    rules: {
      'no-restricted-syntax': [
        'error',
        {
          selector:
            ':matches(CallExpression, VariableDeclarator) > AwaitExpression > CallExpression[callee.name="read"]',
          message: 'What comes late is not there yet: await expect.poll(() => read(...)).',
        },
      ],
    },
  },
  {
    files: ['libs/**/*.ts', '{src/app,demo-backend}/*/**/*.ts'],
    // They may use the whole back end.
    ignores: ['demo-backend/**/*.test.ts'],
    plugins: { house: { rules: { arrows } } },
    rules: { 'house/arrows': 'error' },
  },
  {
    files: ['src/**/*.html', 'libs/**/*.html'],
    extends: [...angular.configs.templateRecommended, ...angular.configs.templateAccessibility],
    rules: {
      'no-restricted-syntax': [
        'error',
        {
          selector: ':matches(BoundEvent > ASTWithSource, Chain) > Binary[operation!="||"]',
          message: 'An event calls something, and assigns nothing: where it answers `false`, the browser does nothing.',
        },
      ],
    },
  },
);
