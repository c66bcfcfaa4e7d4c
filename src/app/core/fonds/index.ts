export * from './fonds.model';
export { FondService } from './fonds.service';
export * from './fonds-offerts';
