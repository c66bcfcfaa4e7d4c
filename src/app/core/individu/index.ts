export { AppareilService } from './appareil.service';
export * from './coordonnees.service';
export * from './devices.state';
export * from './individu.actions';
export * from './individu.model';
export { IndividuProvider } from './individu.provider';
export { type Acquittement, IndividuService } from './individu.service';
export { IndividuState } from './individu.state';
export * from './motif-blocage';
