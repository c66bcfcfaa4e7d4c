import { builtinEnvironments, type Environment } from 'vitest/runtime';

const { jsdom } = builtinEnvironments;

/** A page for the application, in the process of its back end. The framework runs as in production: in half the time. */
export default {
  ...jsdom,
  viteEnvironment: 'ssr',
  setup(global, options) {
    global.ngDevMode = false;
    return jsdom.setup(global, options);
  },
} satisfies Environment;
