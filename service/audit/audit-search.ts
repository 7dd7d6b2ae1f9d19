import type { SQLInputValue } from 'node:sqlite';

import { normalizedTime } from '../chat/clock';
import { fold } from '../core/database';
import { Call } from '../core/endpoints';
import { isCount, isObject, isOneOf, isText, readFields, required } from '../core/fields';
import { badRequest } from '../core/http-error';

const LARGEST_PAGE = 100;

const isList = (value: unknown): value is readonly unknown[] => Array.isArray(value);

export function timeIn(text: string): string {
  const time = normalizedTime(text);
  if (!time) {
    throw badRequest('This is not a time.');
  }
  return time;
}

/** A table that is called `events` in the statement, perhaps with others that it names. */
interface AuditLog {
  readonly columns: string;
  readonly from: string;
  readonly sortable: Readonly<Record<string, string>>;
}

/** Reads a page of a log. What clients send becomes a bound value or one of the known columns. */
export class AuditSearch {
  readonly filter: Readonly<Record<string, unknown>>;
  private readonly conditions: string[] = [];
  private readonly values: SQLInputValue[] = [];

  constructor(private readonly call: Call) {
    this.filter = required(readFields(call.body, { filter: isObject }).filter, 'filter');
    const fields = readFields(this.filter, { searchText: isText, fromDateTime: isText, toDateTime: isText });
    this.and('events.org_id = ?', call.caller.orgId);
    this.and(
      'events.happened_at BETWEEN ? AND ?',
      timeIn(required(fields.fromDateTime, 'fromDateTime')),
      timeIn(required(fields.toDateTime, 'toDateTime')),
    );
    const text = fold(fields.searchText ?? '').trim();
    if (text) {
      this.and('instr(events.words, ?) > 0', text);
    }
  }

  and(condition: string, ...values: SQLInputValue[]): void {
    this.conditions.push(condition);
    this.values.push(...values);
  }

  /** `sortable` are the columns that clients can sort by, under the names that they have for them. */
  run<Row>({ columns, from, sortable }: AuditLog): Row[] {
    const fields = readFields(this.call.body, { take: isCount, skip: isCount, sortBy: isList });
    const sort = readFields(fields.sortBy?.[0] ?? {}, {
      columnName: isOneOf(...Object.keys(sortable)),
      direction: isOneOf('ascending', 'descending'),
    });
    const name = sort.columnName ?? 'EventDateTime';
    const direction = sort.direction === 'ascending' ? 'ASC' : 'DESC';
    // Rows with equal values must not change places between two pages.
    const order = `${sortable[name]} ${direction}${name === 'EventDateTime' ? '' : ', events.happened_at DESC'}`;
    // Rows that are skipped are only counted, which an index can do.
    return this.call.context.db.all<Row>(
      `SELECT ${columns} FROM ${from} WHERE events.rowid IN (
         SELECT events.rowid FROM ${from} WHERE ${this.conditions.join(' AND ')} ORDER BY ${order} LIMIT ? OFFSET ?)
       ORDER BY ${order}`,
      ...this.values,
      Math.min(fields.take ?? LARGEST_PAGE, LARGEST_PAGE),
      fields.skip ?? 0,
    );
  }
}
