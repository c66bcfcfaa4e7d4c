import { bootstrapApplication } from '@angular/platform-browser';
import { AppComponent } from '@app/app.component';
import { appConfig } from '@app/app.config';

declare global {
  /** Tells `start.js` that this script has come. */
  var isApplicationThere: boolean | undefined;
}
globalThis.isApplicationThere = true;

bootstrapApplication(AppComponent, appConfig).catch((error: unknown) => console.error(error));
