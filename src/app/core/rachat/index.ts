export * from './blocages';
export * from './echeancier';
export * from './ordre';
export * from './rachat.model';
export * from './rachat.service';
export * from './sources';
