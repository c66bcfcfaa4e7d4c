import { readdirSync } from 'node:fs';
import angular from 'angular-eslint';
import tseslint from 'typescript-eslint';

/** Arrows point one way: feature -> shared -> core -> libs. */
const towards = (...patterns) => [
  'error',
  {
    patterns: patterns.map((group) => ({
      group: [group],
      message: 'Arrows point one way: feature -> shared -> core -> libs.',
    })),
  },
];

const FEATURES = readdirSync('src/app', { withFileTypes: true })
  .filter((entry) => entry.isDirectory() && !['core', 'shared'].includes(entry.name))
  .map(({ name }) => `@app/${name}/**`);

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
  { files: ['libs/**/*.ts'], rules: { 'no-restricted-imports': towards('@app/*') } },
  { files: ['src/app/core/**/*.ts'], rules: { 'no-restricted-imports': towards(...FEATURES, '@app/shared/*') } },
  { files: ['src/app/shared/**/*.ts'], rules: { 'no-restricted-imports': towards(...FEATURES) } },
  ...FEATURES.map((feature) => ({
    files: [`src/app/${feature.slice(5, -3)}/**/*.ts`],
    rules: { 'no-restricted-imports': towards(...FEATURES.filter((other) => other !== feature)) },
  })),
  {
    files: ['src/**/*.html', 'libs/**/*.html'],
    extends: [...angular.configs.templateRecommended, ...angular.configs.templateAccessibility],
  },
);
