export { Chemin, type Question } from './chemin';
export { Flux } from './flux';
export { FluxState, type Signe, type Trace } from './flux.state';
export * from './effet';
export * from './difference';
