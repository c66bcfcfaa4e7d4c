export { Chemin, type Question } from './chemin';
export { Flux } from './flux';
export { FluxState } from './flux.state';
export * from './effet';
