import { inject, Injectable } from '@angular/core';
import { Action, Selector, State, type StateContext } from '@ngxs/store';
import { deviceStorage } from '@vek/common';
import { type Device, type DeviceUpdate, IndividuDevicesService } from './individu-devices.service';
import { tap } from 'rxjs';

export class IndividuDevicesRequest {
  static readonly type = '[IndividuDevices] Devices Request';
}

export class IndividuDeviceUpdateRequest {
  static readonly type = '[IndividuDevices] Update Request';
  constructor(readonly payload: DeviceUpdate) {}
}

export class IndividuDeviceDeleteRequest {
  static readonly type = '[IndividuDevices] Delete Request';
  constructor(readonly id: string) {}
}

interface IndividuDevicesStateModel {
  devices?: Device[];
}

type Ctx = StateContext<IndividuDevicesStateModel>;

const lastSuccess = ({ lastSuccessDate }: Device) => (lastSuccessDate ? Date.parse(lastSuccessDate) : Infinity);

/** The browsers and phones from which the saver has logged in; the one used last comes first after those never used. */
@State<IndividuDevicesStateModel>({ name: 'IndividuDevicesState', defaults: { devices: undefined } })
@Injectable()
export class IndividuDevicesState {
  private readonly devicesService = inject(IndividuDevicesService);

  @Selector() static devices({ devices }: IndividuDevicesStateModel) {
    return devices;
  }

  @Action(IndividuDevicesRequest)
  request(ctx: Ctx) {
    return this.devicesService.getDevices().pipe(
      tap((devices) => {
        const order = (a: Device, b: Device) =>
          Number(lastSuccess(b) > lastSuccess(a)) - Number(lastSuccess(a) > lastSuccess(b));
        ctx.patchState({ devices: [...devices].sort(order) });
      }),
    );
  }

  /** The device remembers its identifier once the back end knows it; else the correction is sent again next time. */
  @Action(IndividuDeviceUpdateRequest)
  update(ctx: Ctx, { payload }: IndividuDeviceUpdateRequest) {
    const { biometrics, oldUuid, uuid } = payload;
    return this.devicesService.updateDevice(payload).pipe(
      tap((device) => {
        if (oldUuid && uuid) void deviceStorage.set('uuid', uuid);
        if (biometrics !== undefined) void deviceStorage.set('isBiometricsEnabled', String(biometrics));
        ctx.patchState({ devices: ctx.getState().devices?.map((held) => (held.id === device.id ? device : held)) });
      }),
    );
  }

  @Action(IndividuDeviceDeleteRequest)
  delete(ctx: Ctx, { id }: IndividuDeviceDeleteRequest) {
    return this.devicesService
      .deleteDevice(id)
      .pipe(tap(() => ctx.patchState({ devices: ctx.getState().devices?.filter((device) => device.id !== id) })));
  }
}
