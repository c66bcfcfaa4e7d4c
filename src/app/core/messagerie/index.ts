export * from './messagerie.model';
export * from './messagerie.service';
export * from './messages';
