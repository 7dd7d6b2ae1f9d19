import angular from 'angular-eslint';
import prettier from 'eslint-config-prettier';
import { createTypeScriptImportResolver } from 'eslint-import-resolver-typescript';
import { importX } from 'eslint-plugin-import-x';
import { defineConfig, globalIgnores } from 'eslint/config';
import { readdirSync } from 'node:fs';
import tseslint from 'typescript-eslint';

import { iconModules } from './tools/lint/icon-modules.mjs';

const BELOW_FEATURES = ['core', 'ui-kit', 'orgs', 'chat'];
const ABOVE_FEATURES = ['shell', 'embed', 'app', 'gallery'];
const features = readdirSync('client', { withFileTypes: true })
  .filter((entry) => entry.isDirectory() && entry.name !== 'public')
  .map(({ name }) => name)
  .filter((name) => !BELOW_FEATURES.includes(name) && !ABOVE_FEATURES.includes(name));
/** Features don't import each other, except for those they are built on, which are listed here. */
const FOUNDATIONS = {
  announcements: ['files'],
  'call-rooms': ['auth', 'calls'],
  library: ['files'],
  search: ['files'],
  settings: ['auth'],
};

/** Inside the client a folder may import from those before it; `app` may import everything. */
const CLIENT_LAYERS = [
  ...BELOW_FEATURES.map((folder) => [folder]),
  features,
  ['shell'],
  ['embed'],
  ['app', 'gallery'],
];

const inClient = (folders) => folders.map((folder) => `./client/${folder}`);

const layerZones = CLIENT_LAYERS.slice(0, -1).flatMap((layer, index) =>
  layer.map((folder) => ({
    target: `./client/${folder}`,
    from: inClient(CLIENT_LAYERS.slice(index + 1).flat()),
    // Features take the types of what they bring to the shell from this file.
    except: features.includes(folder) ? ['./shell-places.ts'] : [],
    message: `client/${folder} lies below that folder: declare a small interface here that the higher one registers with.`,
  })),
);

const featureZones = features.map((folder) => ({
  target: `./client/${folder}`,
  from: inClient(features.filter((from) => from !== folder && !FOUNDATIONS[folder]?.includes(from))),
  message: `client/${folder} and that folder are features of their own: what one shows of the other goes through a place in \`Feature\`.`,
}));

const programZones = ['client', 'desktop', 'embed', 'service'].map((program) => ({
  target: './common',
  from: `./${program}`,
  message: 'common/ imports nothing from the programs built on it.',
}));

export default defineConfig(
  globalIgnores([
    'dist/',
    'client/ui-kit/icons/generated/',
    '.angular/',
    'test-results/',
    'playwright-report/',
  ]),
  {
    files: ['**/*.ts'],
    extends: [tseslint.configs.strict, tseslint.configs.stylistic],
    plugins: { 'import-x': importX },
    settings: {
      'import-x/resolver-next': [createTypeScriptImportResolver({ project: 'tsconfig.base.json' })],
    },
    rules: {
      'import-x/no-cycle': 'error',
      'import-x/no-restricted-paths': ['error', { zones: [...layerZones, ...featureZones, ...programZones] }],
      '@typescript-eslint/consistent-type-definitions': 'error',
      '@typescript-eslint/no-extraneous-class': 'off',
      '@typescript-eslint/no-invalid-void-type': 'off',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_' }],
      eqeqeq: 'error',
      'no-restricted-syntax': [
        'error',
        { selector: 'TSEnumDeclaration', message: 'Use a const object with a union type of the same name.' },
      ],
    },
  },
  {
    files: ['client/**/*.ts'],
    extends: [angular.configs.tsRecommended],
    processor: angular.processInlineTemplates,
    rules: {
      '@angular-eslint/component-class-suffix': 'off',
      '@angular-eslint/component-selector': 'off',
      '@angular-eslint/directive-selector': 'off',
    },
  },
  {
    files: ['client/{core,ui-kit,orgs,auth,app}/**/*.ts'],
    ignores: ['**/*.spec.ts'],
    plugins: { halvio: { rules: { 'icon-modules': iconModules } } },
    rules: { 'halvio/icon-modules': 'error' },
  },
  {
    files: ['client/**/*.html'],
    extends: [angular.configs.templateRecommended, angular.configs.templateAccessibility],
    rules: { '@angular-eslint/template/elements-content': ['error', { allowList: ['vynName'] }] },
  },
  prettier,
  // Comes last, because Prettier's settings switch this rule off.
  { files: ['**/*.ts'], rules: { curly: 'error' } },
);
