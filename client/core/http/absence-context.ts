import { HttpContext, HttpContextToken } from '@angular/common/http';

/** Set where 404 is a usual answer: what was asked for is optional. */
export const absenceContext = new HttpContextToken<boolean>(() => false);

export function whereAbsenceIsUsual(): HttpContext {
  return new HttpContext().set(absenceContext, true);
}
