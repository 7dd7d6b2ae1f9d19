import { formatDate } from '@angular/common';

import { MessageFormatConverter } from '../../../format/message-format-converter';

/** "Mar 4, 2026 at 9:03:12 AM". */
export function fullTime(time: string): string {
  return formatDate(time, MessageFormatConverter.timestampDisplayFormat, 'en-US');
}
