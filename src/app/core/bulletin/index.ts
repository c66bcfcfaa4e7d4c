export * from './bulletin.model';
export { BulletinService } from './bulletin.service';
export * from './destinations';
export * from './echeance';
export * from './jours';
export * from './prime';
