/** The format of messages from before markdown: a JSON list of insert operations. */
export interface DeltaOperation {
  readonly insert?: string | DeltaInsert;
  readonly attributes?: Readonly<Record<string, unknown>>;
}

export interface DeltaInsert {
  readonly qvQuillEmoji?: { readonly id: string; readonly value: string };
  readonly mention?: { readonly id: string; readonly value: string; readonly denotationChar: string };
  readonly halvioLink?: { readonly url: string; readonly displayText?: string };
}

/** The text fields that an insert of each kind must have. */
const TEXTS: Readonly<Record<string, readonly string[]>> = {
  qvQuillEmoji: ['id', 'value'],
  mention: ['id', 'value', 'denotationChar'],
  halvioLink: ['url'],
} satisfies Record<keyof DeltaInsert, readonly string[]>;

const isObject = (value: unknown): value is Readonly<Record<string, unknown>> =>
  typeof value === 'object' && value !== null;

const isInsert = (insert: unknown): boolean =>
  typeof insert === 'string' ||
  (isObject(insert) &&
    Object.entries(TEXTS).every(([kind, names]) => {
      const content = insert[kind];
      return (
        content === undefined ||
        (isObject(content) &&
          names.every((name) => typeof content[name] === 'string') &&
          ['string', 'undefined'].includes(typeof (content['displayText'] ?? undefined)))
      );
    }));

/**
 * A list that holds no others, apart from brackets in its texts. Parsing a long text of nothing but brackets would take
 * seconds.
 */
const FLAT_LIST = /^\[(?:[^"[]|"(?:[^"\\]|\\.)*")*$/s;

/** The operations of a text in the older format; nothing if it is markdown, even if that looks similar. */
export function parseDelta(text: string): DeltaOperation[] | undefined {
  try {
    const parsed: unknown = FLAT_LIST.test(text) && JSON.parse(text);
    const isDelta =
      Array.isArray(parsed) &&
      parsed.length > 0 &&
      parsed.every((operation) => isObject(operation) && isInsert(operation['insert']));
    return isDelta ? (parsed as DeltaOperation[]) : undefined;
  } catch {
    return undefined;
  }
}

export function insertsOf(operations: readonly DeltaOperation[]): DeltaInsert[] {
  return operations.map(({ insert }) => insert).filter((insert) => typeof insert === 'object');
}

/** The plain text of the older format. */
export function deltaToText(operations: readonly DeltaOperation[], urlForEmptyLinks = false): string {
  return operations
    .map(({ insert }) => {
      if (typeof insert === 'string') {
        return insert;
      }
      const { qvQuillEmoji, mention, halvioLink } = insert ?? {};
      return (
        (mention && mention.denotationChar + mention.value) ??
        qvQuillEmoji?.value ??
        halvioLink?.displayText ??
        (urlForEmptyLinks ? halvioLink?.url : undefined) ??
        ''
      );
    })
    .join('');
}
