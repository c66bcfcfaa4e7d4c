export * from './effet-programmes';
export * from './echeancier';
export * from './limites-programme.service';
export * from './rachat.model';
export * from './rachat.service';
export * from './reste-programme';
