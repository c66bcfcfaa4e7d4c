import { type ApplicationRef, type DoBootstrap, NgModule, provideBrowserGlobalErrorListeners } from '@angular/core';
import { BrowserModule } from '@angular/platform-browser';
import { provideRouter, withHashLocation, withInMemoryScrolling, withRouterConfig } from '@angular/router';
import { environment } from '@env';
import { StorageOption, withNgxsStoragePlugin } from '@ngxs/storage-plugin';
import { provideStore } from '@ngxs/store';
import { LexivoModule, LexivoState } from '@vek/comp';
import { FrontServicesModule } from '@vek/services';
import { AppComponent } from './app.component';
import { BackEndConfig, MyLexivoFactory } from './app.config';
import { routes } from './app.routes';
import { AppState } from './core/app/app.state';
import { CoreModule } from './core/core.module';
import { AppProvider } from './core/app/app.provider';

/** A reload of the tab goes on with the session; the one reset empties these too. */
const KEPT_FOR_THIS_TAB = [
  'AuthState',
  'AppState.baseUrl',
  'AppState.redirectUrl',
  'AppState.redirectLogin',
  'FluxState',
];

@NgModule({
  imports: [
    BrowserModule,
    LexivoModule.forRoot(MyLexivoFactory),
    FrontServicesModule.forRoot(BackEndConfig),
    CoreModule,
  ],
  providers: [
    provideBrowserGlobalErrorListeners(),
    provideStore(
      [LexivoState, AppState],
      { developmentMode: !environment.production, compatibility: { strictContentSecurityPolicy: true } },
      withNgxsStoragePlugin({ keys: KEPT_FOR_THIS_TAB, storage: StorageOption.SessionStorage }),
    ),
    provideRouter(
      routes,
      withHashLocation(),
      withInMemoryScrolling({ scrollPositionRestoration: 'enabled', anchorScrolling: 'enabled' }),
      // A move that a guard refuses leaves the browser's history as it was.
      withRouterConfig({ onSameUrlNavigation: 'reload', canceledNavigationResolution: 'computed' }),
    ),
    AppProvider,
  ],
})
export class AppModule implements DoBootstrap {
  ngDoBootstrap(app: ApplicationRef) {
    app.bootstrap(AppComponent);
  }
}
