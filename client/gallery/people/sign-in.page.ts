/*
 * Puts the sign-in frame into one of four states at the press of a button. The buttons set
 * `state`, and the template derives each input of the frame from it, so one state replaces another
 * and they never add up.
 */
import { Component, signal } from '@angular/core';

import { AuthIntroComponent } from '@client/auth/frame/auth-intro.component';
import { AuthWrapperComponent } from '@client/auth/frame/auth-wrapper.component';
import { ButtonComponent } from '@client/ui-kit/button/button.component';

/**
 * `as const` turns the names into a union of literals that types the signal. The template compares
 * with the same words, so a new name has to be changed there too.
 */
const STATES = ['Wizard', 'Link sent', 'Reset link sent', 'Error'] as const;

/** The frame of the sign-in pages, in the states that a walk through them doesn't show. */
@Component({
  selector: 'gallery-sign-in',
  imports: [AuthIntroComponent, AuthWrapperComponent, ButtonComponent],
  template: `
    <div class="row">
      @for (name of states; track name) {
        <button class="vyn-button vyn-secondary small-button" (click)="state.set(name)">{{ name }}</button>
      }
    </div>
    <halvio-auth-wrapper
      [error]="state() === 'Error' ? 'Something went wrong, please try again.' : ''"
      [magicLinkEmailSent]="state() === 'Link sent'"
      [resetPasswordEmailSent]="state() === 'Reset link sent'"
      [wizardStepCount]="state() === 'Wizard' ? 3 : undefined"
      [wizardStep]="1"
    >
      <halvio-auth-intro heading="Choose a theme">You can change it at any time</halvio-auth-intro>
    </halvio-auth-wrapper>
  `,
  styleUrl: '../gallery-page.scss',
  styles: `
    halvio-auth-wrapper {
      height: 640px;
    }
  `,
})
export class SignInPage {
  protected readonly states = STATES;
  protected readonly state = signal<(typeof STATES)[number]>('Wizard');
}
