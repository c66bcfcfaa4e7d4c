export { Chemin } from './chemin';
export { Flux } from './flux';
export { FluxState } from './flux.state';
export * from './effet';
