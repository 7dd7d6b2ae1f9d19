import { Routes } from '@angular/router';

/** A line for each page. */
export const galleryPages = [
  { path: 'icons', title: 'Icons', loadComponent: () => import('./icons.page').then((m) => m.IconsPage) },
  { path: 'themes', title: 'Themes', loadComponent: () => import('./themes.page').then((m) => m.ThemesPage) },
  {
    path: 'controls',
    title: 'Controls',
    loadComponent: () => import('./controls.page').then((m) => m.ControlsPage),
  },
  { path: 'fields', title: 'Fields', loadComponent: () => import('./fields.page').then((m) => m.FieldsPage) },
  { path: 'dates', title: 'Dates', loadComponent: () => import('./dates.page').then((m) => m.DatesPage) },
  { path: 'phones', title: 'Phones', loadComponent: () => import('./phones.page').then((m) => m.PhonesPage) },
  { path: 'lists', title: 'Lists', loadComponent: () => import('./lists.page').then((m) => m.ListsPage) },
  { path: 'tables', title: 'Tables', loadComponent: () => import('./tables.page').then((m) => m.TablesPage) },
  { path: 'people', title: 'People', loadComponent: () => import('./people.page').then((m) => m.PeoplePage) },
  { path: 'motion', title: 'Motion', loadComponent: () => import('./motion.page').then((m) => m.MotionPage) },
  {
    path: 'animations',
    title: 'Animations',
    loadComponent: () => import('./animations.page').then((m) => m.AnimationsPage),
  },
  {
    path: 'sign-in',
    title: 'Sign-in',
    loadComponent: () => import('./sign-in.page').then((m) => m.SignInPage),
  },
  { path: 'layout', title: 'Layout', loadComponent: () => import('./layout.page').then((m) => m.LayoutPage) },
  { path: 'emoji', title: 'Emoji', loadComponent: () => import('./emoji.page').then((m) => m.EmojiPage) },
  { path: 'alerts', title: 'Alerts', loadComponent: () => import('./alerts.page').then((m) => m.AlertsPage) },
  {
    path: 'composer',
    title: 'Composer',
    loadComponent: () => import('./composer.page').then((m) => m.ComposerPage),
  },
] as const satisfies Routes;
