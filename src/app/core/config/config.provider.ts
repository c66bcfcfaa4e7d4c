import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { ConfigState } from './config.state';
import { type Edition } from './editions';

@Injectable({ providedIn: 'root' })
export class ConfigProvider {
  private readonly store = inject(Store);

  /** Whether the site that a login names is the one in use. */
  hasHost(domain: string): boolean {
    return this.config?.hosts.includes(domain) ?? false;
  }

  /** Whether an address may receive a token: encrypted, on a partner's site. */
  isPartner(address: string): boolean {
    const { protocol, hostname } = Object.assign(document.createElement('a'), { href: address });
    return protocol === 'https:' && !!this.config?.partnerHosts.includes(hostname);
  }

  get edition(): Edition {
    return this.store.selectSnapshot(ConfigState.edition);
  }
  get idTc() {
    return this.config?.idTc;
  }
  get deblocageUrl() {
    return this.config?.deblocageUrl;
  }
  get wesaveUrl() {
    return this.config?.wesaveUrl;
  }

  private get config() {
    return this.store.selectSnapshot(ConfigState.config);
  }
}
