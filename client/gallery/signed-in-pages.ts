/*
 * Defines the routes that need a signed-in session, together with the two that have to work
 * without one. The guards stand on the parent route `shell`, so they cover all pages in
 * `signedInPages` and don't run again when someone moves from one of these pages to another. Each
 * page is loaded on its first visit.
 */
import { Component, inject } from '@angular/core';
import { CanActivateFn, Route, Routes } from '@angular/router';

import { features } from '@client/app/features';
import { isUserAuthenticated } from '@client/core/auth/is-user-authenticated.guard';
import { EntityStateHelper } from '@client/core/facade/entity-state-helper';
import { Features } from '@client/core/features/features';
import { Feedback } from '@client/core/feedback/feedback';
import { WebSocketService } from '@client/core/socket/web-socket.service';

/** Pages whose parts read and change what the service has; they need the session of a client beside them. */
export const signedInPages = [
  {
    path: 'messages',
    title: 'Messages',
    loadComponent: () => import('./chat/messages.page').then((m) => m.MessagesPage),
  },
  {
    path: 'emoji',
    title: 'Org emoji',
    loadComponent: () => import('./chat/org-emoji.page').then((m) => m.OrgEmojiPage),
  },
  {
    path: 'emoji-administration',
    title: 'Emoji administration',
    loadComponent: () => import('./people/emoji-administration.page').then((m) => m.EmojiAdministrationPage),
  },
  {
    path: 'directory',
    title: 'Directory',
    loadComponent: () => import('./directory/directory.page').then((m) => m.DirectoryPage),
  },
  {
    path: 'audience',
    title: 'Audience',
    loadComponent: () => import('./people/audience.page').then((m) => m.AudiencePage),
  },
  { path: 'apps', title: 'Apps', loadComponent: () => import('./people/apps.page').then((m) => m.AppsPage) },
] as const satisfies Routes;

/** What the client's root component does before the first page. */
const startClient: CanActivateFn = () => {
  // These calls come first in the guard because a page or a later guard may already rely on them.
  // `inject` works here since the router runs guards in an injection context.
  inject(WebSocketService).init();
  EntityStateHelper.registerNotificationService(inject(Feedback));
  inject(Features).use(features);
  return true;
};

@Component({
  selector: 'gallery-signed-out',
  template: `<p>Nobody is signed in here yet. Sign in to a client at this address first.</p>`,
  styleUrl: './gallery-page.scss',
})
class SignedOutPage {}

/**
 * `startClient` stands before `isUserAuthenticated` so that the setup is called first. The pages
 * are spread into a new array because a readonly tuple doesn't fit `children`. The other two
 * routes have no guard and so can be reached while signed out.
 */
export const signedInRoutes: readonly Route[] = [
  { path: 'shell', canActivate: [startClient, isUserAuthenticated], children: [...signedInPages] },
  { path: 'login', component: SignedOutPage },
  {
    path: 'exchange-session/:orgId',
    loadComponent: () =>
      import('@client/auth/exchange-session/exchange-session.page').then((m) => m.ExchangeSessionPage),
  },
];
