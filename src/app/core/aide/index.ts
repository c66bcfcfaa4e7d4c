export * from './actualites.service';
export * from './actualites.state';
