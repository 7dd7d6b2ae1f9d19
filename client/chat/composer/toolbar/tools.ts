import {
  Attach,
  BlockQuote,
  BulletedList,
  Code,
  CodeBlock,
  Bold,
  Emoji_Outline,
  Italic,
  Link,
  Mention,
  NumberList,
  SlashCommand_Outline,
  Strikethru,
  Table,
  Text,
  Underline,
} from '@client/ui-kit/icons';
import { Icon } from '@client/ui-kit/icons/icon';

import type { Format } from '../editor/formats';
import { ToolbarButton } from './toolbar-layout';

export interface Tool {
  readonly key: ToolbarButton;
  readonly label: string;
  readonly icon: Icon;
  /** The button looks pressed where this format holds. */
  readonly format?: Format;
}

/** All tools. A key of the layout without an entry here isn't shown. */
export const TOOLS: ReadonlyMap<ToolbarButton, Tool> = new Map(
  (
    [
      { key: 'emoji', label: 'Emoji', icon: Emoji_Outline },
      { key: 'attach', label: 'Attach File', icon: Attach },
      { key: 'mention', label: 'Mention Someone', icon: Mention },
      { key: 'commands', label: 'Commands', icon: SlashCommand_Outline },
      { key: 'heading', label: 'Text Style', icon: Text },
      { key: 'bold', label: 'Bold', icon: Bold, format: 'bold' },
      { key: 'underline', label: 'Underline', icon: Underline, format: 'underline' },
      { key: 'italic', label: 'Italic', icon: Italic, format: 'italic' },
      { key: 'strike', label: 'Strikethrough', icon: Strikethru, format: 'strike' },
      { key: 'link', label: 'Insert Link', icon: Link },
      { key: 'bullet', label: 'Bullet List', icon: BulletedList, format: 'bulletList' },
      { key: 'ordered', label: 'Numbered List', icon: NumberList, format: 'orderedList' },
      { key: 'blockquote', label: 'Quote', icon: BlockQuote, format: 'blockquote' },
      { key: 'code', label: 'Code', icon: Code, format: 'code' },
      { key: 'code-block', label: 'Code Block', icon: CodeBlock, format: 'codeBlock' },
      { key: 'table', label: 'Table', icon: Table },
    ] satisfies Tool[]
  ).map((tool) => [tool.key, tool]),
);
