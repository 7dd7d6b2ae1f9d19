import { Routes } from '@angular/router';

import { WelcomePage } from './welcome-page';

/** Matched from top to bottom; what nothing matches ends on the empty path. */
export const appRoutes: Routes = [
  { path: 'welcome', component: WelcomePage, title: 'Welcome', data: { redirectOnLogin: true } },
  { path: '', pathMatch: 'full', component: WelcomePage, title: 'Welcome' },
  { path: '**', redirectTo: '' },
];
