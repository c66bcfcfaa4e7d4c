import { Capacitor } from '@capacitor/core';
import { build, tag, version } from '../../package.json';

/** Settings of the build, replaced by the bundler (see `tools/build.ts`). */
declare const VEK_BACK_END: string;
declare const VEK_BASIC_AUTH: string;
declare const VEK_COMMIT: string;
declare const ngDevMode: unknown;

export const environment = {
  /** "web" in a browser, wherever the back end is; "app" in the phone shell. */
  name: Capacitor.isNativePlatform() ? 'app' : 'web',
  basicAuth: VEK_BASIC_AUTH || null,
  production: !ngDevMode,
  /** Base URL of the back end; the page's own origin unless the build names another. */
  backEndApiURI: VEK_BACK_END || location.origin,
  path: { icon: 'assets/icons/', image: 'assets/images/' },
  appVersion: `${version}.${build}`,
  /** Tells two builds of one version apart. */
  tag: VEK_COMMIT || tag,
};
