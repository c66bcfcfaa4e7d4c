export * from './arbitrage.actions';
export * from './arbitrage.model';
export { ArbitrageService } from './arbitrage.service';
export { ArbitrageState } from './arbitrage.state';
export { getInstructions, type LigneCible } from './ordre';
