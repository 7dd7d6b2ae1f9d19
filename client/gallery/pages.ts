import { Routes } from '@angular/router';

/** A line for each page. */
export const galleryPages = [
  { path: 'icons', title: 'Icons', loadComponent: () => import('./kit/icons.page').then((m) => m.IconsPage) },
  {
    path: 'themes',
    title: 'Themes',
    loadComponent: () => import('./kit/themes/themes.page').then((m) => m.ThemesPage),
  },
  {
    path: 'controls',
    title: 'Controls',
    loadComponent: () => import('./kit/input/controls.page').then((m) => m.ControlsPage),
  },
  {
    path: 'fields',
    title: 'Fields',
    loadComponent: () => import('./kit/input/fields.page').then((m) => m.FieldsPage),
  },
  {
    path: 'dates',
    title: 'Dates',
    loadComponent: () => import('./kit/input/dates.page').then((m) => m.DatesPage),
  },
  {
    path: 'phones',
    title: 'Phones',
    loadComponent: () => import('./kit/input/phones.page').then((m) => m.PhonesPage),
  },
  {
    path: 'pictures',
    title: 'Pictures',
    loadComponent: () => import('./kit/input/pictures.page').then((m) => m.PicturesPage),
  },
  { path: 'lists', title: 'Lists', loadComponent: () => import('./kit/lists.page').then((m) => m.ListsPage) },
  {
    path: 'tables',
    title: 'Tables',
    loadComponent: () => import('./kit/tables.page').then((m) => m.TablesPage),
  },
  {
    path: 'people',
    title: 'People',
    loadComponent: () => import('./people/people.page').then((m) => m.PeoplePage),
  },
  {
    path: 'motion',
    title: 'Motion',
    loadComponent: () => import('./kit/motion.page').then((m) => m.MotionPage),
  },
  {
    path: 'animations',
    title: 'Animations',
    loadComponent: () => import('./kit/animations.page').then((m) => m.AnimationsPage),
  },
  {
    path: 'sign-in',
    title: 'Sign-in',
    loadComponent: () => import('./people/sign-in.page').then((m) => m.SignInPage),
  },
  {
    path: 'layout',
    title: 'Layout',
    loadComponent: () => import('./kit/layout.page').then((m) => m.LayoutPage),
  },
  {
    path: 'emoji',
    title: 'Emoji',
    loadComponent: () => import('./chat/emoji.page').then((m) => m.EmojiPage),
  },
  {
    path: 'alerts',
    title: 'Alerts',
    loadComponent: () => import('./kit/alerts.page').then((m) => m.AlertsPage),
  },
  {
    path: 'composer',
    title: 'Composer',
    loadComponent: () => import('./chat/composer.page').then((m) => m.ComposerPage),
  },
  {
    path: 'players',
    title: 'Players',
    loadComponent: () => import('./files/players.page').then((m) => m.PlayersPage),
  },
  {
    path: 'documents',
    title: 'Documents',
    loadComponent: () => import('./files/documents.page').then((m) => m.DocumentsPage),
  },
  {
    path: 'previewer',
    title: 'Previewer',
    loadComponent: () => import('./files/previewer.page').then((m) => m.PreviewerPage),
  },
  {
    path: 'todos',
    title: 'To-dos',
    loadComponent: () => import('./todos/todos.page').then((m) => m.TodosPage),
  },
  {
    path: 'library',
    title: 'Library',
    loadComponent: () => import('./library/library.page').then((m) => m.LibraryPage),
  },
  { path: 'call', title: 'Call', loadComponent: () => import('./calls/call.page').then((m) => m.CallPage) },
] as const satisfies Routes;
