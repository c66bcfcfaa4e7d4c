import { inject, Injectable } from '@angular/core';
import { environment } from '@env';
import { Store } from '@ngxs/store';
import { deviceStorage } from '@vek/common';
import { type Device, type DeviceUpdate } from './individu-devices.service';
import { catchError, from, map, mergeMap, type Observable, of } from 'rxjs';
import { IdentityService } from '../biometrie';
import { ConfigState } from '../config';
import { type Envoi, siFait } from '../envoi/envoi';
import { hasDroit } from '../security/auth.model';
import { AuthState } from '../security/auth.state';
import { getBrowserVersion } from '../config/platform';
import {
  IndividuDeviceDeleteRequest,
  IndividuDevicesRequest,
  IndividuDevicesState,
  IndividuDeviceUpdateRequest,
} from './devices.state';

/** The device that the saver holds, among those of the account. */
@Injectable({ providedIn: 'root' })
export class AppareilService {
  private readonly store = inject(Store);
  private readonly identity = inject(IdentityService);

  get courant() {
    const uuid = this.store.selectSnapshot(ConfigState.deviceInfo)?.uuid;
    return this.store.selectSnapshot(IndividuDevicesState.devices)?.find((device) => device.uuid === uuid);
  }

  /** Changes a device of the account. */
  modifier(change: DeviceUpdate): Envoi<unknown> {
    const { id, nomTerminal, isConfiance } = change;
    return this.regler(new IndividuDeviceUpdateRequest(change), (devices) => {
      const device = devices.find((tenu) => tenu.id === id);
      return (
        !!device &&
        (nomTerminal === undefined || device.nomDuTerminal === nomTerminal) &&
        (isConfiance === undefined || device.terminalDeConfiance === isConfiance)
      );
    });
  }

  supprimer(id: string): Envoi<unknown> {
    return this.regler(new IndividuDeviceDeleteRequest(id), (devices) => !devices.some((tenu) => tenu.id === id));
  }

  /** The list tells when the answer was lost. */
  private regler(request: object, isFait: (devices: readonly Device[]) => boolean): Envoi<unknown> {
    const relire = () => this.store.dispatch(new IndividuDevicesRequest());
    return {
      envoyer: () => this.store.dispatch(request),
      chercher: siFait(() =>
        relire().pipe(map(() => isFait(this.store.selectSnapshot(IndividuDevicesState.devices) ?? []))),
      ),
    };
  }

  /**
   * Lets the biometrics of this device open the account, or no more. Fails when the device keeps what it kept; the back
   * end's record of it only follows.
   */
  setBiometrics(biometrics: boolean): Observable<unknown> {
    return from(this.identity.hasStoredSession()).pipe(
      mergeMap((kept) => {
        if (kept === biometrics) return of(undefined);
        return biometrics ? this.identity.garder() : this.identity.oublier();
      }),
      mergeMap(() => {
        const id = this.courant?.id;
        return id ? this.store.dispatch(new IndividuDeviceUpdateRequest({ id, biometrics })) : of(undefined);
      }),
      catchError((failure) =>
        this.identity.hasStoredSession().then((kept) => {
          if (kept !== biometrics) throw failure;
        }),
      ),
    );
  }

  /** Keeps the back end's record of this device in step with it: another identifier, another browser version. */
  async check() {
    const device = this.courant;
    if (!device || !hasDroit(this.store.selectSnapshot(AuthState.authentication), 'terminaux.modifier')) return;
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
