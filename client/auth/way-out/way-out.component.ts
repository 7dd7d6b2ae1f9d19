import { Component, computed, inject } from '@angular/core';
import { Router, RouterLink } from '@angular/router';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';

import { OrgButtonComponent } from '../org-button/org-button.component';

/** Offers another org or another account to people who can't go on in their org. */
@Component({
  selector: 'halvio-way-out',
  imports: [ButtonComponent, OrgButtonComponent, RouterLink],
  template: `
    @if (isSignedIn()) {
      @if (otherOrgs().length) {
        <h2 id="other-orgs">Switch to another organization</h2>
        <ul aria-labelledby="other-orgs">
          @for (org of otherOrgs(); track org.id) {
            <li><halvio-org-button [org]="org" (choose)="orgs?.switchOrgs(org.id)" /></li>
          }
        </ul>
      }
      <button class="vyn-button vyn-secondary large-button" (click)="logOut()">Log out</button>
    } @else {
      <a class="vyn-button vyn-primary large-button" routerLink="/login">Return to login</a>
    }
  `,
  styleUrls: ['../frame/auth-view.scss', './way-out.component.scss'],
})
export class WayOutComponent {
  private readonly auth = inject(AuthFacade);
  private readonly router = inject(Router);

  protected readonly isSignedIn = computed(() => Boolean(this.auth.sessionToken()));
  /** Missing without a session, since it begins to load at once. */
  protected readonly orgs = this.isSignedIn() ? inject(OrgsFacade) : undefined;
  protected readonly otherOrgs = computed(() =>
    (this.orgs?.orgs() ?? []).filter(({ id }) => id !== this.auth.currentOrgId()),
  );

  constructor() {
    // If the orgs can't be loaded, the other account is still offered.
    this.orgs?.loadOrgs().catch(() => undefined);
  }

  protected async logOut(): Promise<void> {
    await this.auth.logoutForGood();
    void this.router.navigateByUrl('/login');
  }
}
