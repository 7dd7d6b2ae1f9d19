import { TemplateRef } from '@angular/core';

import { Icon } from '../icons/icon';

/** A fixed value, or one that depends on what it is shown for. */
export type ValueFor<Subject, Value> = Value | ((subject: Subject) => Value);

export interface TableSort {
  readonly sortProperty: string;
  readonly sortDirection: 'asc' | 'desc';
}

/** An entry of a row's menu. */
export interface TableRowAction<Row> {
  /** Reported when somebody chooses it. */
  readonly name: string;
  readonly label: ValueFor<Row, string>;
  readonly icon?: ValueFor<Row, Icon | ''>;
  readonly disabled?: true | ((row: Row) => boolean);
  /** Says why it can't be chosen. */
  readonly disabledTooltip?: ValueFor<Row, string>;
  readonly hidden?: (row: Row) => boolean;
}

/** A button for all selected rows at once. */
export interface TableSelectionAction<Row> {
  readonly name: string;
  readonly label: ValueFor<readonly Row[], string>;
  readonly icon?: ValueFor<readonly Row[], Icon | ''>;
  readonly iconOnly?: boolean;
  readonly disabled?: ValueFor<readonly Row[], boolean>;
  readonly disabledTooltip?: ValueFor<readonly Row[], string>;
  readonly isVisible?: ValueFor<readonly Row[], boolean>;
}

export interface CellEditConfig<Row> {
  readonly placeholder?: string;
  readonly canEdit?: (row: Row) => boolean;
}

export interface TableColumn<Row> {
  /** The property that the cells show, that sorting goes by and that an edit names. */
  readonly name?: string;
  readonly label?: string;
  /** A length or a share such as "40%"; columns without one share what is left. */
  readonly width?: string;
  readonly sortable?: boolean;
  readonly customTemplate?: TemplateRef<{ $implicit: Row }>;
  readonly editable?: CellEditConfig<Row>;
  /** Makes it the column of the buttons that open a row's menu. */
  readonly actions?: readonly TableRowAction<Row>[];
  readonly allowCellTextWrap?: boolean;
  readonly cellClass?: (row: Row) => string | readonly string[];
  readonly cellTooltip?: (row: Row) => string;
}

export type TableTrackBy<Row> = (index: number, row: Row) => unknown;

interface TableContent<Row> {
  readonly items: readonly Row[];
  readonly showHeader?: boolean;
  readonly sortProperty?: string;
  readonly sortDirection?: 'asc' | 'desc';
  readonly itemClick?: (event: MouseEvent, row: Row) => void;
  readonly hideActions?: boolean;
  readonly selectionActions?: readonly TableSelectionAction<Row>[];
  readonly itemLabel?: { readonly singular: string; readonly plural: string };
  /** What the owner searched for: an empty table then says that nothing was found. */
  readonly searchText?: string;
  readonly zeroState?: { readonly icon?: Icon | ''; readonly title?: string; readonly description?: string };
}

/** Rows that are selected or edited need a key: by their place they would be others after a sort. */
interface KeyedTable<Row> extends TableContent<Row> {
  readonly trackBy: TableTrackBy<Row>;
  readonly selectable?: boolean;
  readonly columns: readonly TableColumn<Row>[];
}

interface PlainTable<Row> extends TableContent<Row> {
  readonly trackBy?: undefined;
  readonly selectable?: false;
  readonly columns: readonly (TableColumn<Row> & { readonly editable?: undefined })[];
}

/** All that a table shows. Its owner makes a new one for every change. */
export type TableConfig<Row> = KeyedTable<Row> | PlainTable<Row>;

export function valueFor<Subject, Value extends string | boolean>(
  value: ValueFor<Subject, Value>,
  subject: Subject,
): Value {
  return typeof value === 'function' ? (value as (subject: Subject) => Value)(subject) : value;
}

/** A cell's text; a row may be any record, so what it lacks is empty. */
export function textOf(row: unknown, name: string | undefined): string {
  const value = name && (row as Record<string, unknown>)[name];
  return value === undefined || value === null ? '' : String(value);
}
