export enum ErrorSecurityEnum {
  SECURITY_AUTHENTICATE_VIRTUAL_KB = 'security.authenticate.virtualkb',
  SECURITY_VIRTUAL_KEYBOARD = 'security.get.virtualkb',
  SECURITY_AUTHENTICATE = 'AuthenticationError',
  SECURITY_FORGET_LOGIN = 'ForgetLoginError',
  SECURITY_FORGET_PASSWORD = 'ForgetPasswordError',
  SECURITY_SEND_PASSWORD = 'SendPasswordError',
  SECURITY_GET_FORGOTTEN_LOGIN = 'GetForgottenLoginError',
  SECURITY_IS_SESSION_VALID = 'IsSessionValidError',
  SECURITY_CHECK_PASSWORD = 'CheckPasswordError',
  SECURITY_CHECK_SMS = 'CheckSMSCodeError',
  SECURITY_SEND_PASSWORD_BY_POST = 'SendPasswordByPostFailure',
  SECURITY_RESET_PASSWORD = 'ResetPasswordError',
}
