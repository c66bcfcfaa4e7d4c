export enum ErrorConfigEnum {
  CONFIG_ERROR = 'ConfigError',
}
