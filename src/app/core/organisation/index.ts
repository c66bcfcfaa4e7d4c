export { ActivationsService } from './activations.service';
export * from './organisation.actions';
export * from './organisation.model';
export { OrganisationState } from './organisation.state';
