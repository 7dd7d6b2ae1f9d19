import { latinDigits } from '@common/text/latin-digits';

/**
 * The first two digits of a text, not above the highest number. A leading zero stays, since another digit may
 * follow.
 */
export function twoDigits(text: string, maxValue = 99): string {
  const digits = latinDigits(text).replace(/\D/g, '').slice(0, 2);
  if (!digits) {
    return '';
  }
  const capped = String(Math.min(Number(digits), maxValue));
  return digits.startsWith('0') ? `0${capped}` : capped;
}
