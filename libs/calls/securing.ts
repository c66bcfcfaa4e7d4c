import { HttpContext, HttpContextToken, type HttpRequest } from '@angular/common/http';

const SECURING = new HttpContextToken<boolean>(() => false);

/** Marks a call that carries a code or a password elsewhere than an operation does. */
export const securing = () => new HttpContext().set(SECURING, true);

/** Refused with 401 or 403, such a call had a wrong code or password: the session may well go on. */
export function isSecuring({ context, body }: HttpRequest<unknown>): boolean {
  const proof = (body ?? {}) as { securityType?: string; securityParams?: object };
  return context.get(SECURING) || !!proof.securityType || !!proof.securityParams;
}
