import { inject } from '@angular/core';
import { Router } from '@angular/router';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ServiceBus } from '@client/core/bus/service-bus';
import { Generation } from '@client/core/facade/generation';
import { Feedback } from '@client/core/feedback/feedback';

import './org-bus-events';

/** The time that the admin panel needs to close. */
const LOGOUT_DELAY_MS = 400;

/** Asks the person to sign in again when their session doesn't satisfy the org's new security policy. */
export class SecurityPolicyCheck {
  private readonly auth = inject(AuthFacade);
  private readonly feedback = inject(Feedback);
  private readonly bus = inject(ServiceBus);
  private readonly router = inject(Router);

  private isRunning = false;
  /** True if the policy has changed again during a check. */
  private isOutdated = false;

  constructor(private readonly generation: Generation) {}

  async run(): Promise<void> {
    if (this.isRunning) {
      this.isOutdated = true;
      return;
    }
    const belongs = this.generation.ofCommand();
    this.isRunning = true;
    let mustSignIn: boolean | undefined;
    do {
      this.isOutdated = false;
      mustSignIn = await this.auth.verifyToken().catch(() => true);
    } while (!mustSignIn && this.isOutdated);
    if (mustSignIn && belongs()) {
      // Admins save each setting separately, so there is one question for several changes.
      await this.askToSignIn();
    } else if (mustSignIn && !this.auth.sessionToken()) {
      // The org no longer takes the way in which the person had signed in, so the service has ended the session.
      this.feedback.alert(
        "Your organization's security policy has changed. Please log in again to continue.",
        'Security Policy Changed',
      );
    }
    this.isRunning = false;
  }

  private askToSignIn(): Promise<void> {
    return this.feedback.confirm(
      {
        title: 'Security Policy Changed',
        message:
          "Your organization's security policy has changed. Please log out and log back in to continue.",
      },
      () => {
        this.bus.publish('CloseAdminPanel');
        setTimeout(() => void this.auth.logout(), LOGOUT_DELAY_MS);
      },
      () => this.stay(),
    );
  }

  /** The service refuses everything to a session without its second factor, so the person is asked for that. */
  private stay(): void {
    if (this.auth.lacksSecondFactor()) {
      this.bus.publish('CloseAdminPanel');
      void this.router.navigateByUrl('/mfa-auth');
    }
  }
}
