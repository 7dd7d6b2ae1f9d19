import { Component, DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';

import { AuthFacade } from '@client/core/auth/auth.facade';
import '@client/core/bus/core-bus-events';
import { ServiceBus } from '@client/core/bus/service-bus';
import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { WindowToken } from '@client/core/environment/window-token';
import { Feedback } from '@client/core/feedback/feedback';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { isTransientFailure } from '@client/core/http/http-errors';
import { LocationConfigService } from '@client/core/location/location-config.service';
import { LoggerService } from '@client/core/logging/logger.service';
import { SessionExchangeResult } from '@client/core/session/org-exchange';
import { withQuery } from '@client/core/sign-in/return-addresses';
import { StytchAuthService } from '@client/core/sign-in/stytch-auth.service';
import { RiveAnimations } from '@client/ui-kit/animations/rive-animations';
import { RiveComponent } from '@client/ui-kit/animations/rive.component';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { TrustedLogin } from '@common/protocol/auth-records';

import { AuthIntroComponent } from '../frame/auth-intro.component';
import { AuthWrapperComponent } from '../frame/auth-wrapper.component';
import { HandedOverSignIn } from '../handed-over-sign-in/handed-over-sign-in';
import { SignInQuestionComponent } from '../handed-over-sign-in/sign-in-question.component';
import { OrgSignInComponent } from '../member-login/org-sign-in.component';
import { loginInOrg } from './login-in-org';

/**
 * Moves the session into another org of the person. Where that org wants more than the current session, the
 * person signs in to it here, or on the sign-in page when this device doesn't know them there. The desktop app
 * has no sign-in of its own: it sends them to the browser, and takes over what comes back.
 */
@Component({
  selector: 'halvio-exchange-session',
  imports: [
    AuthIntroComponent,
    AuthWrapperComponent,
    ButtonComponent,
    FocusOnShowDirective,
    OrgSignInComponent,
    RiveComponent,
    SignInQuestionComponent,
  ],
  templateUrl: './exchange-session.page.html',
  styleUrls: ['../frame/auth-view.scss', './exchange-session.page.scss'],
})
export class ExchangeSessionPage {
  private readonly auth = inject(StytchAuthService);
  private readonly facade = inject(AuthFacade);
  private readonly flags = inject(LaunchDarklyFacade);
  private readonly bus = inject(ServiceBus);
  private readonly desktop = inject(ElectronServiceBus);
  private readonly window = inject(WindowToken);
  private readonly feedback = inject(Feedback);
  private readonly router = inject(Router);
  private readonly logger = inject(LoggerService);
  private readonly location = inject(LocationConfigService);
  private readonly route = inject(ActivatedRoute).snapshot;
  private readonly destroyRef = inject(DestroyRef);

  /** The vendor's id of the org to enter. */
  private readonly newOrgId = this.route.paramMap.get('orgId');
  protected readonly orgName = this.text('orgName');
  private readonly initialRoute = this.text('initialRoute') || '/';

  protected readonly walking = RiveAnimations.zibWalkingLight;
  protected readonly signsInHere = signal(false);
  protected readonly trustedLogin = signal<TrustedLogin | undefined>(undefined);

  protected readonly handedOver = new HandedOverSignIn();
  protected readonly needsBrowser = signal(false);
  /** Whether the former session can still be used. */
  protected readonly canCancel = signal(false);

  /** True once the session is in the new org, or waits there only for a second factor. */
  private hasMoved = false;
  /** True once the page has dropped the data of the former org. */
  private hasReset = false;

  constructor() {
    this.bus
      .on('TokenReceived')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.onTokenReceived());
    this.destroyRef.onDestroy(() => this.leave());
    void this.initSessionExchange();
  }

  protected async returnToLogin(): Promise<void> {
    this.auth.clearStorageValues();
    await this.router.navigate(['/login'], { queryParams: { showEmailInput: true }, replaceUrl: true });
  }

  /**
   * Opens the browser, where the person signs in to the org. The session goes along only if a second factor
   * is all that is missing.
   */
  protected openBrowserToLogin(): void {
    const { browserExchangeSessionBase, electronProtocol, prNumber } = this.location;
    if (!browserExchangeSessionBase) {
      return;
    }
    const address = withQuery(browserExchangeSessionBase, {
      is_electron: true,
      electron_protocol: electronProtocol,
      pr_number: prNumber,
      email: this.text('email'),
      org_name: this.orgName,
      session_token: this.hasMoved ? this.auth.sessionToken() : undefined,
      refresh_token: this.hasMoved ? this.auth.refreshToken() : undefined,
      primary_auth_transferred: this.hasMoved,
      new_stytch_org_id: this.text('stytchOrgId'),
      next_route: this.initialRoute,
    });
    this.desktop.expectSignIn();
    this.window.open(address, '_blank');
  }

  protected async cancelElectronAuth(): Promise<void> {
    await this.goOnTo('/');
  }

  private async initSessionExchange(): Promise<void> {
    if (!this.newOrgId) {
      this.logger.error('Cannot exchange session without an org id');
      return;
    }
    const answer = await this.exchange(this.newOrgId);
    if (this.destroyRef.destroyed) {
      return;
    }
    // Not earlier, so that the flags of the former org are still there for somebody who couldn't leave it.
    this.flags.close();
    this.bus.publish('ResetData');
    this.hasReset = true;
    this.hasMoved = answer !== undefined && !answer.needsPrimary;
    if (this.hasMoved && !answer?.needsMfa) {
      return;
    }
    if (this.desktop.isElectronApp) {
      this.canCancel.set(!this.hasMoved);
      this.needsBrowser.set(true);
    } else if (this.hasMoved) {
      await this.goOnTo('/mfa-auth');
    } else {
      await this.offerSignIn();
    }
  }

  /**
   * Exchanges the session. If its token was renewed in between, the first answer is useless, and the request
   * is repeated.
   */
  private async exchange(orgId: string): Promise<SessionExchangeResult | undefined> {
    try {
      const answer = await this.auth.exchangeSession(orgId);
      return answer || this.destroyRef.destroyed ? answer : await this.auth.exchangeSession(orgId);
    } catch (error) {
      if (isTransientFailure(error)) {
        this.feedback.showError('There was an error switching organizations.');
        await this.goOnTo('/');
      } else {
        this.logger.warn('[ExchangeSession] The session alone is not enough for the org', error);
      }
      return undefined;
    }
  }

  private async offerSignIn(): Promise<void> {
    const login = loginInOrg(
      await this.facade.getTrustedLogins(),
      this.text('stytchOrgId'),
      this.text('email'),
    );
    this.auth.registerAuthContext({
      isElectronAuth: false,
      nextRoute: this.initialRoute,
      electronProtocol: this.location.electronProtocol,
      prNumber: '',
    });
    this.trustedLogin.set(login);
    this.signsInHere.set(true);
  }

  private onTokenReceived(): void {
    const hasSignedIn =
      this.trustedLogin() !== undefined && this.auth.organization()?.organization_id === this.newOrgId;
    if (this.hasMoved || hasSignedIn || this.handedOver.isTaken()) {
      this.hasMoved = true;
      void this.goOnTo(this.initialRoute);
    }
  }

  /** Replaces the address, so that "back" doesn't switch orgs once more. */
  private async goOnTo(route: string): Promise<void> {
    await this.router.navigateByUrl(route, { replaceUrl: true });
  }

  /** Returns to the former org, and loads its data again if necessary. */
  private leave(): void {
    this.auth.cancelActiveExchange();
    if (this.hasReset && !this.hasMoved && this.auth.sessionToken()) {
      this.facade.forceRefreshOnNextToken();
      void this.auth.tryRefreshSession().catch(() => undefined);
    }
  }

  private text(key: string): string {
    return this.route.queryParamMap.get(key) ?? '';
  }
}
