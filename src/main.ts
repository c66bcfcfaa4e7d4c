import { bootstrapApplication } from '@angular/platform-browser';
import { AppComponent } from '@app/app.component';
import { appConfig } from '@app/app.config';

declare global {
  /** Tells `start.js` that this script has come. */
  var isApplicationThere: boolean | undefined;
  interface Document {
    /** Some browsers prepare a page while its address is typed. */
    readonly prerendering?: boolean;
  }
}
globalThis.isApplicationThere = true;

const start = () => bootstrapApplication(AppComponent, appConfig).catch((error: unknown) => console.error(error));
// A prepared page has a copy of the tab's storage, which is thrown away: a session that it ended would be there again.
if (document.prerendering) document.addEventListener('prerenderingchange', start, { once: true });
else start();
