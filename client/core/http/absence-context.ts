import { HttpContext, HttpContextToken } from '@angular/common/http';

/** Set for requests to which 404 is a usual answer, since what they ask for is optional. */
export const absenceContext = new HttpContextToken<boolean>(() => false);

export function whereAbsenceIsUsual(): HttpContext {
  return new HttpContext().set(absenceContext, true);
}
