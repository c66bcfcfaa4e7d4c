import { Component, input } from '@angular/core';

/** Versions of the build and of the back end. */
export interface VersionView {
  env: string;
  appName: string;
  appVersion: string;
  version: string;
  tag: string;
  versionQUOR: string;
}

@Component({
  selector: 'app-footer',
  template: `@if (view(); as view) {
    <footer>
      {{ view.appName }} {{ view.appVersion }} · {{ view.env }} · {{ view.tag }} · {{ view.version }} ·
      {{ view.versionQUOR }}
    </footer>
  }`,
  styles: `
    footer {
      position: fixed;
      inset: auto 0 0;
      padding: var(--e1) var(--e4);
      background: var(--marque-sombre);
      color: #fff;
      font-size: var(--t-petit);
      text-align: center;
    }
  `,
})
export class FooterComponent {
  readonly view = input<VersionView>();
}
