/*
 * Renders the notice that a mail has been sent, with the support address behind the given message,
 * links to two webmail sites and a way to enter the address again. The message comes from the
 * parent, the addresses from the injected environment. `staysOnPage` chooses how a person goes
 * back: by an event to the parent or by a link to the login route.
 */
import { Component, inject, input, output } from '@angular/core';
import { RouterLink } from '@angular/router';

import { environment } from '@client/core/environment/environment';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { Brand_Gmail } from '@client/ui-kit/icons/generated/Brand_Gmail';
import { Brand_Outlook } from '@client/ui-kit/icons/generated/Brand_Outlook';
import { Mail_Duotone } from '@client/ui-kit/icons/generated/Mail_Duotone';

import { AuthIntroComponent } from './auth-intro.component';

/** Sends a person to their mailbox, where a link waits for them. */
@Component({
  selector: 'halvio-email-sent-view',
  imports: [AuthIntroComponent, ButtonComponent, FocusOnShowDirective, RouterLink],
  template: `
    <halvio-auth-intro
      heading="Email is on the way!"
      tabindex="-1"
      vynFocusOnShow
      [sideIcon]="icons.Mail_Duotone"
    >
      {{ message() }} <a [href]="'mailto:' + settings.supportEmail">{{ settings.supportEmail }}</a>
    </halvio-auth-intro>
    <div class="mailboxes">
      @for (mailbox of mailboxes; track mailbox.name) {
        <a
          class="vyn-button vyn-secondary large-button"
          target="_blank"
          rel="noopener"
          [icon]="mailbox.icon"
          [href]="mailbox.url"
          >Open {{ mailbox.name }}</a
        >
      }
    </div>
    <p>
      Don't see the email? Check your spam folder.<br />
      Wrong email address?
      @if (staysOnPage()) {
        <button type="button" class="vyn-link" (click)="reEnter.emit()">Re-enter your address</button>
      } @else {
        <a class="vyn-link" routerLink="/login">Re-enter your address</a>
      }
    </p>
  `,
  styleUrl: './email-sent-view.component.scss',
})
export class EmailSentViewComponent {
  /**
   * The template puts the support address right behind this text, so it has to end in words that
   * an address can follow, such as "please contact".
   */
  readonly message = input.required<string>();
  /** True if the page itself asks for the address again. */
  readonly staysOnPage = input(false);
  /**
   * Emitted only while `staysOnPage` is true; otherwise a router link leads to `/login` and the
   * parent hears nothing.
   */
  readonly reEnter = output();

  protected readonly settings = inject(environment);
  protected readonly icons = { Mail_Duotone };
  /**
   * Has to stay below `settings`, because field initializers run in order and this one reads it.
   * The template tracks the entries by `name`, so names must differ.
   */
  protected readonly mailboxes = [
    { name: 'Gmail', icon: Brand_Gmail, url: this.settings.uri.gmail },
    { name: 'Outlook', icon: Brand_Outlook, url: this.settings.uri.outlook },
  ];
}
