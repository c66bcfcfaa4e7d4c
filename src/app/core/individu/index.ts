export { type Coordonnee, lireCoordonnee } from './coordonnee';
export { AppareilService } from './appareil.service';
export type * from './coordonnees.service';
export * from './devices.state';
export * from './individu.actions';
export * from './individu.model';
export { type Acquittement, IndividuService } from './individu.service';
export { IndividuState } from './individu.state';
export * from './empechement';
