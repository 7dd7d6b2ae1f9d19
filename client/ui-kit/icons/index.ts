export type { Icon } from './icon';
export { IconComponent } from './icon.component';
export * from './generated';
