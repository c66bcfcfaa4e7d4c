export * from './chronologie';
export * from './chronologie-arbitrage';
export * from './chronologie-rachat';
export * from './mouvements';
export * from './operation.model';
export { OperationService } from './operation.service';
export { OperationByYearRequest, OperationEnCoursRequest, OperationState } from './operation.state';
