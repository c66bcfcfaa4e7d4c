export * from './cartes-conseil';
export * from './divep.model';
export { DivepService } from './divep.service';
