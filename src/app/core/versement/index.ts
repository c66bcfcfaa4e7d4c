export * from './frais';
export * from './montants';
export * from './ordre';
export * from './plans';
export * from './versement.model';
