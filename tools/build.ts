import { run } from './shell.ts';

/** Builds the production application into dist/vek. VEK_BACK_END names a back end other than the page's own site. */
export function build() {
  const settings = { VEK_BACK_END: process.env.VEK_BACK_END ?? '', VEK_BASIC_AUTH: process.env.VEK_BASIC_AUTH ?? '' };
  run('ng', [
    'build',
    ...Object.entries(settings).flatMap(([name, value]) => ['--define', `${name}=${JSON.stringify(value)}`]),
  ]);
}

if (import.meta.main) build();
