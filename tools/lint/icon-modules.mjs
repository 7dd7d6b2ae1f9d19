// Makes the layers that the sign-in page consists of import each icon from its own module; `eslint --fix`
// writes the imports. The sign-in page shows only a few icons, but an import from the set's index would load
// all that the client uses anywhere, since the bundler keeps the modules of an index in one chunk.

const INDEX = /^(@client\/ui-kit|\.{1,2}|\.\.\/\.\.\/ui-kit)\/icons$/;
const PARTS = { Icon: 'icon', IconComponent: 'icon.component' };

/** @type {import('eslint').Rule.RuleModule} */
export const iconModules = {
  meta: {
    type: 'problem',
    fixable: 'code',
    schema: [],
    messages: { index: 'Import each icon from its own module here: `eslint --fix` does it.' },
  },
  create: (context) => ({
    ImportDeclaration(node) {
      const source = node.source.value;
      if (!INDEX.test(source)) {
        return;
      }
      if (!node.specifiers.every(({ type }) => type === 'ImportSpecifier')) {
        context.report({ node, messageId: 'index' });
        return;
      }
      const lines = node.specifiers.map(({ imported, local, importKind }) => {
        const type = node.importKind === 'type' || importKind === 'type' ? 'type ' : '';
        const name = imported.name === local.name ? local.name : `${imported.name} as ${local.name}`;
        const module = PARTS[imported.name] ?? `generated/${imported.name}`;
        return `import ${type}{ ${name} } from '${source}/${module}';`;
      });
      context.report({
        node,
        messageId: 'index',
        fix: (fixer) => fixer.replaceText(node, lines.join('\n')),
      });
    },
  }),
};
