// Only `export *`: with named exports the bundler would load all icons together, whichever a page needs.
export type * from './icon';
export * from './icon.component';
export * from './generated';
