export * from './effet-programmes';
export { getMouvement } from './epargne-retirable';
export * from './echeancier';
export * from './limites-programme.service';
export * from './programme-offert';
export * from './rachat.model';
export * from './rachat.service';
export * from './reste-programme';
