import { Node } from '@tiptap/pm/model';

/** Everything that a document says: each character but blanks with its formats, and where it stands. */
export function outline(document: Node): string[] {
  const characters: string[] = [];
  const walk = (parent: Node, path: string) =>
    parent.forEach((node) => {
      if (!node.isInline) {
        walk(node, node.type.name === 'paragraph' ? path : `${path} ${node.type.name}`);
        return;
      }
      const formats = node.marks.map(({ type }) => type.name).sort();
      const said = node.isText ? Array.from((node.text ?? '').replace(/[\s\u200B]/g, '')) : [node.type.name];
      characters.push(
        ...said
          .filter((character) => character !== 'hardBreak')
          .map((character) => [character, ...formats].join(' ') + path),
      );
    });
  walk(document, '');
  return characters;
}
