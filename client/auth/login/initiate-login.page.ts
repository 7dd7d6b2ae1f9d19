import { Component, ElementRef, computed, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormField, FormRoot, form, validate } from '@angular/forms/signals';
import { ActivatedRoute, Router, RouterLink } from '@angular/router';
import { fromEvent } from 'rxjs';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { WindowToken } from '@client/core/environment/window-token';
import { LocationConfigService } from '@client/core/location/location-config.service';
import { AuthLockedOutError } from '@client/core/session/auth-errors';
import { SessionStore } from '@client/core/session/session-store';
import { withQuery } from '@client/core/sign-in/return-addresses';
import { StytchAuthService } from '@client/core/sign-in/stytch-auth.service';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { TrustedLogin } from '@common/protocol/auth-records';

import { EmailFormComponent } from '../email-form/email-form.component';
import { AuthIntroComponent } from '../frame/auth-intro.component';
import { AuthSubmitComponent } from '../frame/auth-submit.component';
import { AuthWrapperComponent } from '../frame/auth-wrapper.component';
import { HandedOverSignIn } from '../handed-over-sign-in/handed-over-sign-in';
import { SignInQuestionComponent } from '../handed-over-sign-in/sign-in-question.component';
import { returnContext } from '../mailed-returns/return-context';
import { MemberLoginComponent } from '../member-login/member-login.component';
import { OrgSignInComponent } from '../member-login/org-sign-in.component';
import { OrgButtonComponent } from '../org-button/org-button.component';
import { OrgOffer, orgOffers } from './discovered-orgs';
import { LoginViewMode } from './login-view-mode';
import { OtherEmailComponent } from './other-email.component';
import { TrustedLoginCardComponent } from './trusted-login-card.component';

/**
 * The start of every sign-in: with an account that this device knows, or with an e-mail code that finds the
 * person's orgs. The desktop app sends people to the browser instead, and takes over the session from there.
 */
@Component({
  selector: 'halvio-initiate-login',
  imports: [
    AuthIntroComponent,
    AuthSubmitComponent,
    AuthWrapperComponent,
    ButtonComponent,
    EmailFormComponent,
    FocusOnShowDirective,
    FormField,
    FormRoot,
    InputFieldDirective,
    LoaderComponent,
    MemberLoginComponent,
    OrgButtonComponent,
    OrgSignInComponent,
    OtherEmailComponent,
    RouterLink,
    SignInQuestionComponent,
    TrustedLoginCardComponent,
  ],
  templateUrl: './initiate-login.page.html',
  styleUrls: ['../frame/auth-view.scss', './initiate-login.page.scss'],
})
export class InitiateLoginPage {
  private readonly auth = inject(StytchAuthService);
  private readonly facade = inject(AuthFacade);
  private readonly desktop = inject(ElectronServiceBus);
  private readonly location = inject(LocationConfigService);
  private readonly window = inject(WindowToken);
  private readonly router = inject(Router);
  private readonly query = inject(ActivatedRoute).snapshot.queryParamMap;

  protected readonly views = LoginViewMode;

  protected readonly viewMode = signal<LoginViewMode>(LoginViewMode.Loading);
  protected readonly error = signal('');
  protected readonly isWide = computed(() =>
    ([LoginViewMode.SelectTrustedEmail, LoginViewMode.EnterEmailCode] as string[]).includes(this.viewMode()),
  );

  private readonly accountsIntro = viewChild<string, ElementRef<HTMLElement>>('accountsIntro', {
    read: ElementRef,
  });
  protected readonly trustedLogins = signal<readonly TrustedLogin[]>([]);
  protected readonly selectedLogin = signal<TrustedLogin | undefined>(undefined);
  protected readonly orgs = signal<readonly OrgOffer[]>([]);
  protected readonly selectedOrg = signal<OrgOffer | undefined>(undefined);
  protected readonly handedOver = new HandedOverSignIn();

  protected readonly email = signal('');
  protected readonly codeForm = form(
    signal({ code: '' }),
    ({ code }) => validate(code, ({ value }) => (value().trim() ? null : { kind: 'required' })),
    { submission: { action: () => this.checkCode() } },
  );

  constructor() {
    this.auth.registerAuthContext(returnContext(this.query));
    if (this.desktop.isElectronApp) {
      this.viewMode.set(LoginViewMode.ElectronLogin);
    } else if (this.location.prNumber) {
      this.leaveToMainBuild(this.location.prNumber);
    } else {
      void this.offerTrustedLogins();
    }
    const session = inject(SessionStore);
    fromEvent(this.window, 'focus')
      .pipe(takeUntilDestroyed())
      .subscribe(() => {
        // Somebody has signed in in another tab meanwhile, which a new start takes over.
        if (session.isEmpty() && session.isOtherStored()) {
          this.window.location.reload();
        }
      });
  }

  protected readonly sendCode = async (email: string) => {
    const answer = await this.facade.sendEmailOTP(email).catch(() => undefined);
    if (answer?.status_code !== 200) {
      return 'There was an error sending your code. Please try again.';
    }
    this.email.set(email);
    this.viewMode.set(LoginViewMode.EnterEmailCode);
    return undefined;
  };

  protected pickLogin(login: TrustedLogin): void {
    this.auth.clearStorageValues();
    this.selectedLogin.set(login);
    this.viewMode.set(LoginViewMode.LoggingIn);
  }

  protected async removeLogin(login: TrustedLogin): Promise<void> {
    try {
      this.trustedLogins.set(await this.auth.deleteTrustedLogin(login));
      this.accountsIntro()?.nativeElement.focus();
    } catch {
      this.error.set('There was an error removing your trusted login. Please try again.');
    }
  }

  protected pickOrg(org: OrgOffer): void {
    if (org.needsRegistration) {
      const queryParams = { from_discovery: true, org_id: org.stytchOrgId };
      void this.router.navigate(['/registration-authenticate'], { queryParams });
      return;
    }
    this.selectedOrg.set(org);
    this.viewMode.set(LoginViewMode.OrgLogin);
  }

  protected startAgain(): void {
    this.email.set('');
    this.codeForm().reset({ code: '' });
    this.error.set('');
    this.handedOver.error.set('');
    this.viewMode.set(this.desktop.isElectronApp ? LoginViewMode.ElectronLogin : LoginViewMode.EnterEmail);
  }

  protected openBrowser(): void {
    const { browserLoginBase, electronProtocol } = this.location;
    if (browserLoginBase) {
      this.desktop.expectSignIn();
      const query = { is_electron: true, electron_protocol: electronProtocol };
      this.window.open(withQuery(browserLoginBase, query), '_blank');
    }
  }

  /**
   * Leaves a preview build for the main one. The vendor knows only the return addresses of that, because
   * preview builds come and go.
   */
  private leaveToMainBuild(prNumber: string): void {
    const { electronProtocol, nextRoute } = this.auth.authContext();
    const query = { pr_number: prNumber, electron_protocol: electronProtocol, next_route: nextRoute };
    this.window.location.assign(withQuery(`${this.location.baseApiUrl}s/login`, query));
  }

  private async offerTrustedLogins(): Promise<void> {
    const logins = await this.facade.getTrustedLogins();
    this.trustedLogins.set(logins);
    const asksForEmail = !logins.length || this.query.get('showEmailInput') === 'true';
    this.viewMode.set(asksForEmail ? LoginViewMode.EnterEmail : LoginViewMode.SelectTrustedEmail);
  }

  private async checkCode(): Promise<void> {
    const code = this.codeForm.code().value().trim();
    try {
      const { discovered_organizations } = await this.auth.authenticateEmailOtp(this.email(), code);
      this.orgs.set(orgOffers(discovered_organizations));
      this.viewMode.set(this.orgs().length ? LoginViewMode.SelectOrg : LoginViewMode.NoOrgs);
    } catch (error) {
      this.error.set(
        error instanceof AuthLockedOutError
          ? error.message
          : 'There was an error verifying your code. Please try again.',
      );
    }
  }
}
