export * from './arbitrage-per.model';
export { ArbitragePerService } from './arbitrage-per.service';
export * from './contrats-arbitrables.service';
export { FluxArbitragePer } from './flux-arbitrage-per.service';
