import { Mark } from '@tiptap/core';

declare module '@tiptap/core' {
  interface Commands<ReturnType> {
    halvioUnderline: {
      setUnderline: () => ReturnType;
      toggleUnderline: () => ReturnType;
      unsetUnderline: () => ReturnType;
    };
  }
}

/** Underline, which markdown doesn't know: "++" in the message text. */
export const HalvioUnderline = Mark.create({
  name: 'halvioUnderline',

  parseHTML: () => [
    { tag: 'u' },
    {
      style: 'text-decoration',
      consuming: false,
      getAttrs: (value) => (value.includes('underline') ? {} : false),
    },
  ],

  renderHTML: ({ HTMLAttributes }) => ['u', HTMLAttributes, 0],

  addCommands() {
    return {
      setUnderline:
        () =>
        ({ commands }) =>
          commands.setMark(this.name),
      toggleUnderline:
        () =>
        ({ commands }) =>
          commands.toggleMark(this.name),
      unsetUnderline:
        () =>
        ({ commands }) =>
          commands.unsetMark(this.name),
    };
  },

  addKeyboardShortcuts() {
    const toggle = () => this.editor.commands.toggleUnderline();
    return { 'Mod-u': toggle, 'Mod-U': toggle };
  },
});
