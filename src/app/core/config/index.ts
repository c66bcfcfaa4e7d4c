export * from './config.actions';
export * from './config.model';
export { ConfigProvider } from './config.provider';
export { ConfigService } from './config.service';
export { ConfigState } from './config.state';
