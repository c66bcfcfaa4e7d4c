import { inject, Injectable } from '@angular/core';
import { environment } from '@env';
import { Store } from '@ngxs/store';
import { deviceStorage } from '@vek/common';
import { type DeviceUpdate } from '@vek/services';
import { ConfigState } from '../config';
import { getBrowserVersion } from '../utils/platform';
import { IndividuDevicesState, IndividuDeviceUpdateRequest } from './devices.state';

/** The device that the saver holds, among those of the account. */
@Injectable({ providedIn: 'root' })
export class AppareilService {
  private readonly store = inject(Store);

  get courant() {
    const uuid = this.store.selectSnapshot(ConfigState.deviceInfo)?.uuid;
    return this.store.selectSnapshot(IndividuDevicesState.devices)?.find((device) => device.uuid === uuid);
  }

  /** Keeps the back end's record of this device in step with it: another identifier, another browser version. */
  async check() {
    const device = this.courant;
    if (!device) return;
    const { id, uuid, navigateurVersion, terminalDeConfiance, biometrics } = device;
    const oldUuid = await deviceStorage.get('uuid');
    const update: DeviceUpdate = { id };
    if (oldUuid && oldUuid !== uuid) Object.assign(update, { oldUuid, uuid });
    // Until the saver has answered something, there is nothing to carry over to another identifier.
    else if (terminalDeConfiance != null || biometrics != null) await deviceStorage.set('uuid', uuid);
    if (environment.name === 'web' && navigateurVersion !== getBrowserVersion()) {
      update.navigateurVersion = getBrowserVersion();
    }
    if (Object.keys(update).length > 1) {
      this.store.dispatch(new IndividuDeviceUpdateRequest(update)).subscribe({ error: () => undefined });
    }
  }
}
