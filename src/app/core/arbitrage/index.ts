export * from './arbitrage.model';
export { ArbitrageService } from './arbitrage.service';
export { getInstructions, type LigneCible } from './ordre';
