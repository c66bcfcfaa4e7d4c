export * from './fonds.actions';
export * from './fonds.model';
export { FondService } from './fonds.service';
export { FondState } from './fonds.state';
export * from './fonds-offerts';
