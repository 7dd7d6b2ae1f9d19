/** One option as the select lists it. */
export interface OptionRow<Option = unknown> {
  readonly label: string;
  readonly value: unknown;
  readonly rawOption: Option;
}

/**
 * The row of an option. A text is its own label and value; a record has them in these properties, or is the
 * value itself.
 */
export function toRow<Option>(
  option: Option,
  labelProperty?: string,
  valueProperty?: string,
): OptionRow<Option> {
  if (typeof option === 'string') {
    return { label: option, value: option, rawOption: option };
  }
  return {
    label: labelProperty ? propertyText(option, labelProperty) : '',
    value: valueProperty ? property(option, valueProperty) : option,
    rawOption: option,
  };
}

/** A sorted copy: strings by character code, records by a property regardless of its case. */
export function sortOptions<Option>(options: readonly Option[], sortProperty: string): Option[] {
  const key =
    typeof options[0] === 'string'
      ? String
      : (option: Option) => propertyText(option, sortProperty).toUpperCase();
  return options
    .map((option) => ({ option, key: key(option) }))
    .sort((a, b) => (a.key < b.key ? -1 : a.key > b.key ? 1 : 0))
    .map(({ option }) => option);
}

/** The rows that contain the search text: in the named properties, else in the label or any value. */
export function filterRows<Option>(
  rows: readonly OptionRow<Option>[],
  search: string,
  searchProperties: readonly string[] = [],
): readonly OptionRow<Option>[] {
  if (!search) {
    return rows;
  }
  const wanted = search.toLowerCase();
  return rows.filter(({ label, rawOption }) => {
    const texts = searchProperties.length
      ? searchProperties.map((name) => propertyText(rawOption, name))
      : [label, ...valueTexts(rawOption)];
    return texts.join(' ').toLowerCase().includes(wanted);
  });
}

/** All texts and numbers in a value, at any depth, without the names of properties. */
function valueTexts(value: unknown): string[] {
  if (typeof value === 'string') {
    return [value];
  }
  if (typeof value === 'number') {
    return [String(value)];
  }
  return typeof value === 'object' && value ? Object.values(value).flatMap(valueTexts) : [];
}

function property(option: unknown, name: string): unknown {
  return (option as Readonly<Record<string, unknown>> | null)?.[name];
}

export function propertyText(option: unknown, name: string): string {
  return String(property(option, name) ?? '');
}
