import { writeMarkdown } from '../../format/editor/markdown-writer';
import { messageEditor, typeInto } from '../../format/testing/message-editor';
import { PlainSigns } from './plain-signs';

it.each([
  ['2 * 3 * 4', '2 \\* 3 \\* 4'],
  ['*args, **kwargs', '\\*args, \\*\\*kwargs'],
  ['~~ ~~ and _ _', '\\~\\~ \\~\\~ and \\_ \\_'],
  ['_id and file_name', '\\_id and file\\_name'],
  ['def __init__(self)', 'def \\_\\_init\\_\\_(self)'],
  ['a *b* _c d_ **e** ~~f~~', 'a *b* *c d* **e** ~~f~~'],
])('%s is written as %s', (typed, written) => {
  const editor = messageEditor('', PlainSigns);
  typeInto(editor, typed);
  expect(writeMarkdown(editor.state.doc)).toBe(written);
});
