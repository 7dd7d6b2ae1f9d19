/*
 * The demo's conversations are written down as plain text, one file each:
 *
 *   === 3                          three working days before the last one
 *   09:12 mara as:numbers          time, first name, and what is special about the message:
 *                                  as:LABEL names it, re:LABEL answers it (re:deleted one that is gone),
 *                                  call:MINUTES:NAME:NAME is a call that these people were in,
 *                                  file:NAME:NAME some from `files/`, edited, pinned:NAME, delta (the text format of long ago)
 *   Any lines of text.
 *   %% {"title": "Built"}          the card of an app
 *   ++ tada ann ben                people who reacted
 *   >> === Numbers                 a thread on the message, with its name,
 *   >> 10:00 ben                   and its messages in the same form; "2 10:00 ben" is on another day
 *   --- new for ann                who hasn't read what follows
 */
export interface ScriptedMessage {
  readonly daysBack: number;
  readonly clock: string;
  readonly author: string;
  readonly marks: ReadonlyMap<string, string>;
  readonly text: string;
  readonly cards: readonly object[];
  readonly reactions: readonly { readonly emoji: string; readonly people: readonly string[] }[];
  readonly thread?: { readonly name: string; readonly messages: readonly ScriptedMessage[] };
  /** People for whom this message is the first unread one. */
  readonly newFor: readonly string[];
}

const HEAD = /^(?:(\d+) )?(\d\d:\d\d) (\w+)((?: [\w:.-]+)*)$/;

export function readScreenplay(text: string, startingDay = 0): ScriptedMessage[] {
  const messages: ScriptedMessage[] = [];
  let day = startingDay;
  let newFor: string[] = [];
  let head: RegExpExecArray | null = null;
  let lines: string[] = [];

  const finish = () => {
    if (head) {
      messages.push({ ...toMessage(head, lines, day), newFor });
      newFor = [];
    }
    head = null;
    lines = [];
  };
  for (const line of text.split('\n')) {
    const nextHead = HEAD.exec(line);
    if (nextHead || line.startsWith('=== ') || line.startsWith('--- new for ')) {
      finish();
    }
    if (nextHead) {
      head = nextHead;
    } else if (line.startsWith('=== ')) {
      day = Number(line.slice(4));
    } else if (line.startsWith('--- new for ')) {
      newFor = line.slice(12).split(' ');
    } else {
      lines.push(line);
    }
  }
  finish();
  return messages;
}

function toMessage(
  [, ownDay, clock = '', author = '', marks = '']: RegExpExecArray,
  lines: readonly string[],
  day: number,
): Omit<ScriptedMessage, 'newFor'> {
  const daysBack = ownDay ? Number(ownDay) : day;
  const [title, ...talk] = lines.filter((line) => line.startsWith('>>')).map((line) => line.slice(3));
  return {
    daysBack,
    clock,
    author,
    marks: new Map(
      marks
        .split(' ')
        .filter(Boolean)
        .map((mark) => {
          const [name = '', ...values] = mark.split(':');
          return [name, values.join(':')];
        }),
    ),
    text: lines
      .filter((line) => !/^(>>|\+\+ |%% )/.test(line))
      .join('\n')
      .trim(),
    cards: lines.filter((line) => line.startsWith('%% ')).map((line) => JSON.parse(line.slice(3)) as object),
    reactions: lines
      .filter((line) => line.startsWith('++ '))
      .map((line) => {
        const [emoji = '', ...people] = line.slice(3).split(' ');
        return { emoji: `:${emoji}:`, people };
      }),
    ...(title && {
      thread: { name: title.replace('=== ', ''), messages: readScreenplay(talk.join('\n'), daysBack) },
    }),
  };
}
