/*
 * Takes the token of an invitation link, has it exchanged for the orgs of the person and lets them
 * choose one to connect. The constructor registers the context of the sign-in and then starts the
 * one pass through authenticate(). That pass moves viewMode from 'Loading' to 'NoOrg' or
 * 'SelectOrg', sets error and leaves the view as it is, or goes to the login when the token is
 * gone. After that goOn() reads the selected org and leads on to its registration or to 'OrgLogin'
 * on this page.
 */
import { Location } from '@angular/common';
import { Component, inject, signal } from '@angular/core';
import { ActivatedRoute, Router, RouterLink } from '@angular/router';

import { StytchAuthService } from '@client/core/sign-in/stytch-auth.service';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { OrgChoiceComponent } from '@client/ui-kit/org-choice/org-choice.component';

import { AUTHENTICATION_FAILED } from '../authentication-failed';
import { AuthIntroComponent } from '../frame/auth-intro.component';
import { AuthWrapperComponent } from '../frame/auth-wrapper.component';
import { SignInByLinkComponent } from '../handed-over-sign-in/sign-in-by-link.component';
import { SignInByLink, hideFromAddress } from '../handed-over-sign-in/sign-in-by-link';
import { OrgOffer, orgOffers } from '../login/discovered-orgs';
import { MemberLoginComponent } from '../member-login/member-login.component';

/** The views of the page. */
type ExternalConnectionLoginViewMode = 'Loading' | 'NoOrg' | 'SelectOrg' | 'OrgLogin';

/**
 * The page behind an invitation to connect two orgs. The person chooses which of their orgs takes it up, and signs in
 * there.
 */
@Component({
  selector: 'halvio-external-connection-authentication',
  imports: [
    AuthIntroComponent,
    AuthWrapperComponent,
    ButtonComponent,
    FocusOnShowDirective,
    LoaderComponent,
    MemberLoginComponent,
    OrgChoiceComponent,
    RouterLink,
    SignInByLinkComponent,
  ],
  templateUrl: './external-connection-authentication.page.html',
  styleUrl: '../frame/auth-view.scss',
})
export class ExternalConnectionAuthenticationPage {
  private readonly auth = inject(StytchAuthService);
  private readonly router = inject(Router);
  /**
   * A snapshot, so the token can still be read here after it has left the address bar.
   */
  private readonly query = inject(ActivatedRoute).snapshot.queryParamMap;

  protected readonly signIn = new SignInByLink();
  protected readonly viewMode = signal<ExternalConnectionLoginViewMode>('Loading');
  protected readonly error = signal('');
  protected readonly email = signal('');
  protected readonly orgs = signal<readonly OrgOffer[]>([]);
  protected readonly selected = signal<OrgOffer | undefined>(undefined);
  protected readonly orgName = this.text('orgName');
  protected readonly recipientOrgName = this.text('recipientOrgName');

  constructor() {
    this.auth.registerAuthContext({
      isElectronAuth: false,
      nextRoute: '/',
      prNumber: this.text('pr_number'),
      electronProtocol: '',
      externalConnectionId: this.text('externalConnectionId') || undefined,
    });
    hideFromAddress(inject(Location), 'token');
    void this.authenticate(this.text('token'), this.text('stytch_token_type'));
  }

  /**
   * Does nothing while no org is selected. An org that still needs a registration gets it on
   * another page; for the others only the view changes, and the address stays.
   */
  protected async goOn(): Promise<void> {
    const org = this.selected();
    if (org?.needsRegistration) {
      const queryParams = { from_discovery: true, org_id: org.stytchOrgId };
      await this.router.navigate(['/registration-authenticate'], { queryParams });
    } else if (org) {
      this.viewMode.set('OrgLogin');
    }
  }

  private async authenticate(token: string, tokenType: string): Promise<void> {
    const invitationId = this.text('externalConnectionId');
    if (!token && invitationId) {
      // The page was loaded anew after it had used its link. The invitation is still there after a login.
      const queryParams = { external_connection_id: invitationId };
      // Replaces the entry in the history, so that "back" from the login doesn't lead here and
      // straight on to the login again.
      await this.router.navigate(['/login'], { queryParams, replaceUrl: true });
      return;
    }
    try {
      const { signedInAs } = this.signIn;
      // For somebody who is already signed in, the token stays unused until agreed() resolves.
      // isOwn can be true only for a 'discovery' token that turns out to be an invitation to that
      // same person; for other types the request isn't even made.
      if (token && signedInAs) {
        const isOwn = tokenType === 'discovery' && (await this.auth.isInvitationTo(signedInAs, token));
        await this.signIn.agreed(isOwn);
      }
      const answer = await this.auth.authenticate(token, tokenType);
      if (!answer) {
        this.error.set('This invitation link is invalid.');
        return;
      }
      const { email_address, discovered_organizations = [] } = answer;
      // An org can't be connected with itself.
      const others = discovered_organizations.filter(
        ({ organization }) => organization.trusted_metadata.org_id !== this.text('orgId'),
      );
      // Set before the orgs are counted, so that both views have the address.
      this.email.set(email_address);
      if (!others.length) {
        this.viewMode.set('NoOrg');
        return;
      }
      this.orgs.set(orgOffers(others));
      this.viewMode.set('SelectOrg');
    } catch (error) {
      // An error with an empty message would leave the page without an explanation, hence the
      // general text.
      this.error.set((error as Error).message || AUTHENTICATION_FAILED);
    }
  }

  /**
   * A missing parameter reads as '', which is why externalConnectionId needs "|| undefined" to be
   * registered as absent.
   */
  private text(key: string): string {
    return this.query.get(key) ?? '';
  }
}
