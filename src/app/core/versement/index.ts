export * from './ordre';
export * from './plans';
export * from './versement.model';
