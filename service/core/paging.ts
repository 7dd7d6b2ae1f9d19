import { badRequest } from './http-error';

const LONGEST_PAGE = 200;

/** The number of records that a client asks for. */
export function pageSize(text = '50'): number {
  if (!/^\d+$/.test(text)) {
    throw badRequest('The page size is no number.');
  }
  return Math.min(Number(text), LONGEST_PAGE);
}

/** The number of records to skip. */
export function offset(text = '0'): number {
  if (!/^\d{1,9}$/.test(text)) {
    throw badRequest('The number of records to skip is no number.');
  }
  return Number(text);
}
