export { Chemin, type Question } from './chemin';
export { Flux } from './flux';
export { FluxState, type Trace } from './flux.state';
export * from './effet';
