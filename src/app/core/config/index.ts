export * from './config.actions';
export * from './config.model';
export { ConfigProviderImpl } from './config.provider';
export { ConfigService } from './config.service';
export { ConfigState } from './config.state';
