import { DOMParser as DocumentParser, Node, Schema } from '@tiptap/pm/model';

import { MessageFormatConverter } from '../message-format-converter';
import { ReaderContext } from '../message-format.types';

/** The document of a stored text; writing it again gives the same text. */
export function readMessage(text: string, schema: Schema, context: ReaderContext): Node {
  const html = MessageFormatConverter.toEditorHtml(text, context);
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  return DocumentParser.fromSchema(schema).parse(body, { preserveWhitespace: true });
}
