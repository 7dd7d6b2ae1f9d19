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
  /** The name that is reported when somebody chooses the action. */
  readonly name: string;
  readonly label: ValueFor<Row, string>;
  readonly icon?: ValueFor<Row, Icon | ''>;
  readonly disabled?: true | ((row: Row) => boolean);
  /** Explains why the action can't be chosen. */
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
  /** The property that the cells show, that is sorted by, and that is reported with an edit. */
  readonly name?: string;
  readonly label?: string;
  /** A length or a share such as "40%"; columns without one share what is left. */
  readonly width?: string;
  /** For a share whose content needs more room to be read than a short text, as a person's picture and name do. */
  readonly minWidth?: string;
  readonly sortable?: boolean;
  readonly customTemplate?: TemplateRef<{ $implicit: Row }>;
  readonly editable?: CellEditConfig<Row>;
  /** Makes this the column with the buttons for each row's menu. */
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
  /** The text that the owner has searched for, so that an empty table can say that nothing was found. */
  readonly searchText?: string;
  readonly zeroState?: { readonly icon?: Icon | ''; readonly title?: string; readonly description?: string };
}

/**
 * Tables whose rows can be selected or edited need a key for each row, because positions change with sorting.
 */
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

/** Everything that a table shows. The owner creates a new object for every change. */
export type TableConfig<Row> = KeyedTable<Row> | PlainTable<Row>;

export function valueFor<Subject, Value extends string | boolean>(
  value: ValueFor<Subject, Value>,
  subject: Subject,
): Value {
  return typeof value === 'function' ? (value as (subject: Subject) => Value)(subject) : value;
}

/** The text of a cell; empty if the row doesn't have the property. */
export function textOf(row: unknown, name: string | undefined): string {
  const value = name && (row as Record<string, unknown>)[name];
  return value === undefined || value === null ? '' : String(value);
}
