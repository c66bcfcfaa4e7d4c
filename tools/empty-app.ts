import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { compress } from './build.ts';
import { run } from './shell.ts';

const root = join(import.meta.dirname, '..');
const { version } = JSON.parse(readFileSync(join(root, 'node_modules/@angular/core/package.json'), 'utf8'));

const FILES = {
  'angular.json': JSON.stringify({
    version: 1,
    cli: { analytics: false },
    projects: {
      empty: {
        projectType: 'application',
        root: '',
        architect: {
          build: {
            builder: '@angular/build:application',
            options: {
              outputPath: { base: 'dist', browser: '' },
              index: 'index.html',
              browser: 'main.ts',
              tsConfig: 'tsconfig.json',
              outputHashing: 'all',
            },
          },
        },
      },
    },
  }),
  'tsconfig.json': JSON.stringify({ compilerOptions: { target: 'ES2022', module: 'preserve' }, files: ['main.ts'] }),
  'index.html': '<!doctype html><html lang="fr"><title>Vide</title><body><app-root></app-root></body></html>',
  'main.ts': `
    import { Component } from '@angular/core';
    import { bootstrapApplication } from '@angular/platform-browser';
    @Component({ selector: 'app-root', template: '<h1>Bonjour</h1>' })
    class App {}
    bootstrapApplication(App);`,
};

/** Builds the smallest application of the same framework, once for each of its versions. */
export async function buildEmptyApp(): Promise<string> {
  const folder = join(root, '.angular', `empty-app-${version}`);
  const site = join(folder, 'dist');
  if (!existsSync(site)) {
    mkdirSync(folder, { recursive: true });
    for (const [name, content] of Object.entries(FILES)) writeFileSync(join(folder, name), content);
    run('ng', ['build'], folder);
    await compress(site);
  }
  return site;
}
