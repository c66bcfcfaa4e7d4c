export * from './config.actions';
export * from './config.model';
export { type Edition, EDITIONS } from './editions';
export { ConfigProvider } from './config.provider';
export { ConfigService } from './config.service';
export { ConfigState } from './config.state';
