export * from './echeancier';
export * from './rachat.model';
export * from './rachat.service';
export * from './reste-programme';
