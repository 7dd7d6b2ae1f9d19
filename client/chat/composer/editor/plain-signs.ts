import { Extension, InputRule } from '@tiptap/core';

/**
 * Stars, underscores or tildes with a blank on the inner side. The kit would take them for emphasis, and "2 * 3 * 4" or
 * "*args, **kwargs" would lose theirs.
 */
const SIGNS = /(?:^|\s)(([*_~])\2?)(?:\s(?:(?!\2)[^])*|(?:(?!\2)[^])*\s)\1$/;

/** Leaves such signs as they are typed. */
export const PlainSigns = Extension.create({
  name: 'halvioPlainSigns',
  // Before the rules of the kit.
  priority: 200,

  addInputRules: () => [
    new InputRule({
      find: SIGNS,
      undoable: false,
      handler: ({ state: { tr }, range, match: [typed, , sign = ''] }) =>
        void tr.insertText(sign, range.from + typed.length - 1, range.to),
    }),
  ],
});
