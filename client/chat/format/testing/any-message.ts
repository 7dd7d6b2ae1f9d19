import { Fragment, Mark, Node, Schema } from '@tiptap/pm/model';
import * as fc from 'fast-check';

/** Any document that the composer can hold, a few blocks long. */
export function anyMessage(schema: Schema): fc.Arbitrary<Node> {
  const create = (type: string, content?: readonly Node[] | Node, attrs?: object): Node => {
    const node = schema.nodes[type]?.create(
      { ...attrs },
      content ? Fragment.from(content as Node[]) : undefined,
    );
    if (!node) {
      throw new Error(`No ${type}`);
    }
    return node;
  };
  const marksOf = (names: readonly string[]) =>
    Mark.setFrom(names.flatMap((name) => schema.marks[name]?.create() ?? []));

  const word = fc.stringMatching(/^[a-z1*_~`+<>[\]()\\#@:.&|!-]{1,6}$/);
  const formats = fc.oneof(
    { weight: 2, arbitrary: fc.constant<string[]>([]) },
    { weight: 3, arbitrary: fc.subarray(['bold', 'italic', 'strike', 'halvioUnderline']) },
  );
  const text = (marks: fc.Arbitrary<string[]>) =>
    fc
      .tuple(fc.constantFrom('', '', ' ', '  '), word, fc.constantFrom('', '', ' ', '  '), marks)
      .map(([before, written, after, names]) => schema.text(before + written + after, marksOf(names)));
  const token = fc
    .tuple(
      fc.constantFrom(
        create('mention', undefined, { id: 'u1', label: 'Ann K' }),
        create('mention', undefined, { id: 'here', label: 'here' }),
        create('groupMention', undefined, { id: 'g1', label: 'Design' }),
        create('channelMention', undefined, { id: 'c1', label: 'general' }),
        create('halvioEmoji', undefined, { id: 'tada', value: '🎉', colons: ':tada:' }),
        create('mention', undefined, { id: 'u2', label: 'ann_b@x.org <`\\' }),
        create('halvioLink', undefined, { url: 'https://x.org/a_(b)*c*', displayText: 'C++ [1]' }),
        create('halvioLink', undefined, { url: 'https://x.org/`|\n<@here>', displayText: 'two\nlines' }),
      ),
      formats,
    )
    .map(([node, names]) => node.mark(marksOf(names)));
  const address = fc
    .constantFrom('(https://x.org/A_(b_c))', 'www.x.org/_a_', 'ann_b@x.org', '_a+b@x.org_')
    .map((written) => schema.text(` ${written} `));
  const invisible = fc.constantFrom('\u200B', ' ').map((blank) => schema.text(blank));
  const run = fc.oneof(
    { weight: 5, arbitrary: text(formats) },
    { weight: 1, arbitrary: address },
    { weight: 1, arbitrary: invisible },
    { weight: 1, arbitrary: text(fc.constant(['code'])) },
    { weight: 1, arbitrary: token },
  );
  const lineBreak = fc.constant(create('hardBreak'));
  const inline = fc.array(fc.oneof({ weight: 5, arbitrary: run }, { weight: 1, arbitrary: lineBreak }), {
    minLength: 1,
    maxLength: 4,
  });
  const paragraph = inline.map((content) => create('paragraph', content));
  const blank = fc.constant(create('paragraph'));
  const heading = fc
    .tuple(fc.array(run, { minLength: 1, maxLength: 2 }), fc.integer({ min: 1, max: 6 }))
    .map(([content, level]) => create('heading', content, { level }));
  const code = fc
    .tuple(
      fc.array(fc.oneof(word, fc.constantFrom('', '  x')), { maxLength: 4 }),
      fc.constantFrom(null, 'ts'),
    )
    .map(([lines, language]) =>
      create('codeBlock', lines.join('\n') ? schema.text(lines.join('\n')) : [], { language }),
    );
  const cell = fc.array(fc.oneof({ weight: 3, arbitrary: paragraph }, blank), { minLength: 1, maxLength: 2 });
  const table = fc.array(fc.tuple(cell, cell), { minLength: 1, maxLength: 3 }).map((rows) =>
    create(
      'table',
      rows.map((cells, index) =>
        create(
          'tableRow',
          cells.map((content) => create(index === 0 ? 'tableHeader' : 'tableCell', content)),
        ),
      ),
    ),
  );

  const { blocks } = fc.letrec<{ blocks: Node[]; block: Node; nested: Node }>((tie) => {
    const item = fc
      .tuple(
        fc.oneof({ weight: 3, arbitrary: paragraph }, blank),
        tie('blocks'),
        fc.integer({ min: 0, max: 3 }),
      )
      .map(([first, others, count]) => create('listItem', [first, ...others.slice(0, count)]));
    const items = fc.array(item, { minLength: 1, maxLength: 3 });
    return {
      nested: fc.oneof(
        items.map((content) => create('bulletList', content)),
        fc
          .tuple(items, fc.constantFrom(1, 1, 3, 9, 99, 1000))
          .map(([content, start]) => create('orderedList', content, { start })),
        tie('blocks').map((content) => create('blockquote', content)),
      ),
      block: fc.oneof(
        { depthSize: 'small', maxDepth: 3 },
        { weight: 6, arbitrary: paragraph },
        { weight: 3, arbitrary: blank },
        { weight: 1, arbitrary: heading },
        { weight: 1, arbitrary: code },
        { weight: 1, arbitrary: table },
        { weight: 1, arbitrary: fc.constant(create('horizontalRule')) },
        { weight: 5, arbitrary: tie('nested') },
      ),
      blocks: fc.array(tie('block'), { minLength: 1, maxLength: 4 }),
    };
  });
  return blocks.map((content) => create('doc', content));
}
