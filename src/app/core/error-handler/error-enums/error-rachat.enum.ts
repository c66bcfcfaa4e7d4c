export enum ErrorRachatEnum {
  VALIDATION_RACHAT_ERR = 'ValidationRachatError',
}
