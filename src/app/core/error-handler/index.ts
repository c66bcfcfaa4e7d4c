export { AddVekError, ClearVekError } from './error.actions';
export { ERROR_PROVIDER, type VekError, VekErrorName, VekErrorType } from './error.model';
export { ErrorState } from './error.state';
export { recordFailure } from './record-failure';
