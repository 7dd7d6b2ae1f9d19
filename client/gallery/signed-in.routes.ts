import { inject } from '@angular/core';
import { CanActivateFn, Routes } from '@angular/router';

import { isUserAuthenticated } from '@client/core/auth/is-user-authenticated.guard';
import { EntityStateHelper } from '@client/core/facade/entity-state-helper';
import { Feedback } from '@client/core/feedback/feedback';
import { WebSocketService } from '@client/core/socket/web-socket.service';

/** What the client's root component does before the first page. */
const startClient: CanActivateFn = () => {
  inject(WebSocketService).init();
  EntityStateHelper.registerNotificationService(inject(Feedback));
  return true;
};

/** Pages whose parts read and change what the service has; they need the session of a client beside them. */
export const signedInRoutes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'messages' },
  {
    path: 'messages',
    canActivate: [startClient, isUserAuthenticated],
    loadComponent: () => import('./messages.page').then((m) => m.MessagesPage),
  },
  {
    path: 'emoji',
    canActivate: [startClient, isUserAuthenticated],
    loadComponent: () => import('./org-emoji.page').then((m) => m.OrgEmojiPage),
  },
];
