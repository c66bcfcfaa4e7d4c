import { HttpContext, HttpContextToken } from '@angular/common/http';

const SECURING = new HttpContextToken<boolean>(() => false);

/** Marks a call that carries a code or a password: refused with 401 or 403 it means a wrong one, not a session that ended. */
export const securing = () => new HttpContext().set(SECURING, true);

export const isSecuring = (context: HttpContext) => context.get(SECURING);
