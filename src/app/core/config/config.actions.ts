import { type Config } from './config.model';

export enum ConfigType {
  CONFIG_REQUEST = '[Config] Config Request',
  CONFIG_SUCCESS = '[Config] Config Success',
  ENABLE_CAPTCHA = '[Config] Enable Captcha',
  CONFIG_DEVICE_INFO_REQUEST = '[Config] Config DeviceInfo Request',
}

export class ConfigRequest {
  static readonly type = ConfigType.CONFIG_REQUEST;
  constructor(readonly clearCache = false) {}
}

export class ConfigSuccess {
  static readonly type = ConfigType.CONFIG_SUCCESS;
  constructor(readonly payload: Config) {}
}

export class EnableCaptcha {
  static readonly type = ConfigType.ENABLE_CAPTCHA;
  constructor(readonly payload: boolean) {}
}

export class ConfigDeviceInfoRequest {
  static readonly type = ConfigType.CONFIG_DEVICE_INFO_REQUEST;
}
