/*
 * Checks what requests say about a to-do: that a text is not blank, and that a position names
 * exactly one place.
 */
import type { TodoPosition } from '@common/protocol/todo-records';

import { isObject, isOneOf, isText, readFields, requiredField } from '../core/fields';
import { badRequest } from '../core/http-error';

export const isTodoText = (value: unknown): value is string => isText(value) && value.trim() !== '';

/** The place that a request names for a to-do. */
export function readPosition(body: unknown): TodoPosition {
  const { anchor, after } = readFields(requiredField(body, 'position', isObject), {
    anchor: isOneOf('First', 'Last'),
    after: isText,
  });
  // Comparing with undefined makes an empty `after` count as given, so it is refused beside an
  // anchor like any other.
  if (anchor && after === undefined) {
    return { anchor };
  }
  if (after !== undefined && !anchor) {
    return { after };
  }
  throw badRequest('A position is either an anchor or the to-do before it.');
}
