export * from './brouillons.service';
export * from './messagerie.model';
export * from './messagerie.service';
export * from './messages';
