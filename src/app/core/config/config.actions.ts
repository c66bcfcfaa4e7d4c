enum ConfigType {
  CONFIG_REQUEST = '[Config] Config Request',
  ENABLE_CAPTCHA = '[Config] Enable Captcha',
  CONFIG_DEVICE_INFO_REQUEST = '[Config] Config DeviceInfo Request',
}

export class ConfigRequest {
  static readonly type = ConfigType.CONFIG_REQUEST;
  /** `reload`: also where one is known, which stays when no other comes. */
  constructor(readonly reload = false) {}
}

export class EnableCaptcha {
  static readonly type = ConfigType.ENABLE_CAPTCHA;
  constructor(readonly payload: boolean) {}
}

export class ConfigDeviceInfoRequest {
  static readonly type = ConfigType.CONFIG_DEVICE_INFO_REQUEST;
}
