export enum ErrorDemandesEnum {
  ATTACH_LOT_UP_ERROR = 'AttachLotError',
}
