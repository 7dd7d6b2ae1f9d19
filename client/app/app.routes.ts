import { inject } from '@angular/core';
import { Route, Router, Routes } from '@angular/router';

import { InitiateLoginPage } from '@client/auth/login/initiate-login.page';
import { OfflinePage } from '@client/auth/offline.page';
import { isUserAuthenticated } from '@client/core/auth/is-user-authenticated.guard';
import { userHasPermission } from '@client/core/auth/user-has-permission.guard';
import { Feature, Features } from '@client/core/features/features';
import { importAgain } from '@client/core/utils/async/import-again';
import { Permission } from '@common/protocol/permission';

import { WelcomePage } from './welcome-page';

const providerReturn = () =>
  importAgain(() => import('@client/auth/provider-return/oauth-authentication.page')).then(
    (m) => m.OauthAuthenticationPage,
  );

/** Loads routes whose pages show what the features bring. */
async function withFeatures<Module extends { readonly features: readonly Feature[] }>(
  load: () => Promise<Module>,
): Promise<Module> {
  const page = inject(Features);
  const module = await importAgain(load);
  page.use(module.features);
  return module;
}

const embed: Route = {
  path: 'embed',
  loadChildren: () => withFeatures(() => import('./embedded-routes')).then((m) => m.embeddedRoutes),
};

/** The routes of a page in a frame of another site. Nothing leads out of its embed. */
export const embeddedPageRoutes: Routes = [
  embed,
  {
    path: 'auth-error',
    redirectTo: () => {
      const router = inject(Router);
      return router.createUrlTree(['/embed/auth-error'], { queryParams: { returnUrl: router.url } });
    },
  },
  { path: '**', redirectTo: () => inject(Router).url },
];

/**
 * The first match wins. An address that nothing matches ends on the empty path and its guards. Pages with
 * `redirectOnLogin` are left when a sign-in completes.
 */
export const appRoutes: Routes = [
  { path: 'welcome', component: WelcomePage, title: 'Welcome', data: { redirectOnLogin: true } },
  {
    path: 'not-allowed',
    loadComponent: () =>
      importAgain(() => import('@client/auth/way-out/not-allowed.page')).then((m) => m.NotAllowedPage),
    title: 'Not Allowed',
    data: { redirectOnLogin: true },
  },
  { path: 'login', component: InitiateLoginPage, title: 'Login', data: { redirectOnLogin: true } },
  {
    path: 'mfa-auth',
    loadComponent: () =>
      importAgain(() => import('@client/auth/second-factors/mfa-auth.page')).then((m) => m.MfaAuthPage),
    title: 'MFA Login',
    data: { redirectOnLogin: true },
  },
  {
    path: 'auth-error',
    loadComponent: () =>
      importAgain(() => import('@client/auth/way-out/auth-error.page')).then((m) => m.AuthErrorPage),
    title: 'Authentication Error',
    data: { redirectOnLogin: true },
  },
  {
    path: 'exchange-session/:orgId',
    loadComponent: () =>
      importAgain(() => import('@client/auth/exchange-session/exchange-session.page')).then(
        (m) => m.ExchangeSessionPage,
      ),
    title: 'Switch Orgs',
    data: { redirectOnLogin: true },
  },
  {
    path: 'electron-exchange-session',
    loadComponent: () =>
      importAgain(() => import('@client/auth/exchange-session/electron-exchange-session.page')).then(
        (m) => m.ElectronExchangeSessionPage,
      ),
    title: 'Switch Orgs',
    data: { redirectOnLogin: true },
  },
  {
    path: 'return-to-electron',
    loadComponent: () =>
      importAgain(() => import('@client/auth/return-to-electron/return-to-electron.page')).then(
        (m) => m.ReturnToElectronPage,
      ),
    title: 'Open Desktop App',
    data: { redirectOnLogin: true },
  },
  {
    path: 'oauth-authenticate',
    loadComponent: providerReturn,
    title: 'OAuth Login',
    data: { redirectOnLogin: true },
  },
  {
    path: 'sso-authenticate',
    loadComponent: providerReturn,
    title: 'SSO Login',
    data: { redirectOnLogin: true },
  },
  {
    path: 'magic-link-authenticate',
    loadComponent: () =>
      importAgain(() => import('@client/auth/mailed-returns/magic-link-authentication.page')).then(
        (m) => m.MagicLinkAuthenticationPage,
      ),
    title: 'Unlock Account',
  },
  {
    path: 'reset-password-start',
    loadComponent: () =>
      importAgain(() => import('@client/auth/mailed-returns/reset-password-start.page')).then(
        (m) => m.ResetPasswordStartPage,
      ),
    title: 'Reset Password',
    data: { redirectOnLogin: true },
  },
  {
    path: 'reset-password-authenticate',
    loadComponent: () =>
      importAgain(() => import('@client/auth/mailed-returns/reset-password-authenticate.page')).then(
        (m) => m.ResetPasswordAuthenticatePage,
      ),
    title: 'Reset Password',
    data: { redirectOnLogin: true },
  },
  {
    path: 'return-to-embed',
    loadComponent: () =>
      importAgain(() => import('@client/auth/embed-popup/return-to-embed.page')).then(
        (m) => m.ReturnToEmbedPage,
      ),
    title: 'Return to Application',
    data: { redirectOnLogin: true },
  },
  {
    path: 'return-to-pr',
    loadComponent: () =>
      importAgain(() => import('@client/auth/return-to-pr/return-to-pr.page')).then((m) => m.ReturnToPrPage),
    title: 'Return to PR',
    data: { redirectOnLogin: true },
  },
  {
    path: 'signup',
    loadComponent: () =>
      importAgain(() => import('@client/auth/signup/signup.page')).then((m) => m.SignupPage),
    title: 'Signup',
    data: { redirectOnLogin: true },
  },
  {
    path: 'registration-authenticate',
    loadComponent: () =>
      importAgain(() => import('@client/auth/registration/registration-authentication.page')).then(
        (m) => m.RegistrationAuthenticationPage,
      ),
    title: 'Registration',
    data: { redirectOnLogin: true },
  },
  {
    path: 'external-connection-authenticate',
    loadComponent: () =>
      importAgain(
        () => import('@client/auth/connection-invitation/external-connection-authentication.page'),
      ).then((m) => m.ExternalConnectionAuthenticationPage),
    title: 'External Connection Login',
    data: { redirectOnLogin: true },
  },
  // These addresses are only the beginning of others, and have no page of their own.
  { path: 'calls', pathMatch: 'full', redirectTo: '' },
  { path: 'settings', pathMatch: 'full', redirectTo: '' },
  {
    path: 'calls',
    loadChildren: () =>
      importAgain(() => import('@client/calls/pop-out/video-routes')).then((m) => m.videoRoutes),
  },
  {
    path: 'call/:roomId',
    loadComponent: () =>
      importAgain(() => import('@client/call-rooms/landing/call-room-landing.page')).then(
        (m) => m.CallRoomLandingPage,
      ),
    title: 'Join Call',
  },
  {
    path: 'call/:roomId/visitor',
    loadComponent: () =>
      importAgain(() => import('@client/call-rooms/visitor/visitor-call.page')).then(
        (m) => m.VisitorCallPage,
      ),
    title: 'Join Call Room',
  },
  embed,
  { path: 'offline', component: OfflinePage, title: 'Offline' },
  {
    path: 'settings',
    loadChildren: () =>
      importAgain(() => import('@client/admin/apps/return-pages/oauth-return-routes')).then(
        (m) => m.oauthReturnRoutes,
      ),
  },
  {
    path: '',
    loadChildren: () => withFeatures(() => import('./signed-in-routes')).then((m) => m.signedInRoutes),
    title: 'Home',
    data: { permissions: [Permission.ReadMyInternalChats], redirectOnLogin: false },
    canActivate: [isUserAuthenticated, userHasPermission],
  },
  { path: '**', redirectTo: '' },
];
