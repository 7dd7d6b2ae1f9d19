import { Extension, JSONContent } from '@tiptap/core';
import { ResolvedPos } from '@tiptap/pm/model';
import { PluginKey } from '@tiptap/pm/state';
import Suggestion, { findSuggestionMatch } from '@tiptap/suggestion';

import { insertAsStep } from '../editor/insert-as-step';
import { createSuggestionRenderer, popupPlace } from './suggestion-popup';

/** What one trigger character offers. */
export interface SuggestionSource<Item> {
  readonly name: string;
  readonly trigger: string;
  /** The search goes on behind a blank, as names of people do. */
  readonly allowsBlanks?: boolean;
  readonly isOnlyAtStart?: boolean;
  /** Decides by the editor's whole text whether anything is offered. */
  isOffered?(text: string): boolean;
  find(query: string): Item[] | Promise<Item[]>;
  draw(item: Item): HTMLElement;
  /** Does what a choice means, if that isn't to write something. Returns whether it did. */
  run?(item: Item): boolean;
  /** The content that replaces trigger and search text. */
  contentOf(item: Item): JSONContent | string;
}

/** Opens the popup of one trigger. It comes before every other key: Enter chooses, it doesn't send. */
export function suggestionExtension<Item>(source: SuggestionSource<Item>): Extension {
  return Extension.create({
    name: source.name,
    priority: 1100,

    addProseMirrorPlugins() {
      return [
        Suggestion<Item, Item>({
          ...popupPlace,
          editor: this.editor,
          // Inside the editor the popup inherits its theme; as a popover it is still drawn above everything.
          container: this.editor.options.element as HTMLElement,
          pluginKey: new PluginKey(source.name),
          char: source.trigger,
          allowSpaces: source.allowsBlanks,
          startOfLine: source.isOnlyAtStart,
          // Japanese and Chinese keyboards write the trigger and the blank as wide as their other characters.
          findSuggestionMatch: (config) =>
            findSuggestionMatch(config) ?? findSuggestionMatch({ ...config, char: wide(config.char) }),
          allowedPrefixes: [' ', '\u00A0', '\u3000', '\n', '('],
          decorationClass: 'halvio-suggestion-query',
          // Reads the given state: the editor itself doesn't have the latest key yet.
          allow: ({ state: { doc }, range }) =>
            !isInCode(doc.resolve(range.to)) &&
            // An "@" with a blank behind it mentions nobody, as in "Coffee @ 3".
            !/^.\s/.test(doc.textBetween(range.from, range.to, '\n', '\uFFFC')) &&
            (source.isOffered?.(doc.textBetween(0, doc.content.size, '\n', '\uFFFC')) ?? true),
          items: ({ query }) => source.find(query),
          command: ({ editor, range, props }) => {
            if (!source.run?.(props)) {
              insertAsStep(editor, range, source.contentOf(props));
            }
          },
          render: createSuggestionRenderer<Item>({
            renderItem: (item) => source.draw(item),
            onSelect: (item, props) => props.command(item),
          }),
        }),
      ];
    },
  });
}

const wide = (char: string) => String.fromCharCode(char.charCodeAt(0) + 0xfee0);

function isInCode(position: ResolvedPos): boolean {
  return !!position.parent.type.spec.code || position.marks().some(({ type }) => type.spec.code);
}
