export { type VaultSession } from './identity.model';
export { IdentityService } from './identity.service';
