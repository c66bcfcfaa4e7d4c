import { inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Device } from '@capacitor/device';
import { Action, createPropertySelectors, Selector, State, type StateContext } from '@ngxs/store';
import { API_CONFIG } from '@vek/calls';
import { tap } from 'rxjs';
import { getPlateform } from './platform';
import { ConfigDeviceInfoRequest, ConfigRequest, EnableCaptcha } from './config.actions';
import { CONFIG_INITIAL_STATE, type ConfigStateModel } from './config.model';
import { ConfigService } from './config.service';
import { type Edition, EDITIONS } from './editions';

/** The configuration of the back end and the device. It belongs to no saver and outlives the sessions. */
@State<ConfigStateModel>({ name: 'ConfigState', defaults: CONFIG_INITIAL_STATE })
@Injectable()
export class ConfigState {
  private readonly configService = inject(ConfigService);
  private readonly api = inject(API_CONFIG);

  private static readonly fields = createPropertySelectors<ConfigStateModel>(ConfigState);
  static readonly config = ConfigState.fields.config;
  static readonly hasFailed = ConfigState.fields.hasFailed;
  static readonly deviceInfo = ConfigState.fields.deviceInfo;
  static readonly enableCaptchaFromClient = ConfigState.fields.enableCaptchaFromClient;

  @Selector() static langues({ config }: ConfigStateModel) {
    return config?.langues ?? [];
  }
  /** Until it is known, the first one. */
  @Selector() static edition({ config }: ConfigStateModel): Edition {
    return EDITIONS[config?.tcc ?? 'kor'];
  }
  @Selector() static touchId({ config }: ConfigStateModel) {
    return config?.touchId ?? false;
  }
  /**
   * What measures visits, where something does. An iPhone asks for a consent of its own first, which this application does
   * not request.
   */
  @Selector() static analytics({ config }: ConfigStateModel) {
    return Capacitor.getPlatform() === 'ios' ? undefined : config?.analytics;
  }
  /** The portals of the knowledge base, by language. */
  @Selector() static idKb({ config }: ConfigStateModel) {
    return config?.idKb ?? {};
  }
  @Selector() static environment({ config }: ConfigStateModel) {
    return config?.environment;
  }

  @Action(ConfigRequest)
  request(ctx: StateContext<ConfigStateModel>, { reload }: ConfigRequest) {
    const { config, source, hasFailed } = ctx.getState();
    const isConnue = !!config && source === this.api.url && !hasFailed;
    if (isConnue && !reload) return;
    return this.configService.getConfig().pipe(
      tap({
        next: (loaded) => ctx.patchState({ config: loaded, source: this.api.url, hasFailed: false }),
        error: () => ctx.patchState({ hasFailed: !isConnue }),
      }),
    );
  }

  @Action(EnableCaptcha)
  enableCaptcha(ctx: StateContext<ConfigStateModel>, { payload }: EnableCaptcha) {
    ctx.patchState({ enableCaptchaFromClient: payload });
  }

  @Action(ConfigDeviceInfoRequest)
  async deviceInfo(ctx: StateContext<ConfigStateModel>) {
    const { identifier } = await Device.getId();
    ctx.patchState({ deviceInfo: { uuid: identifier, platform: getPlateform() } });
  }
}
