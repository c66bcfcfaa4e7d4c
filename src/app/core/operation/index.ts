export * from './operation.model';
export { OperationService } from './operation.service';
export { OperationByYearRequest, OperationEnCoursRequest, OperationState } from './operation.state';
