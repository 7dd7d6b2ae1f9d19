import { Component, model } from '@angular/core';

import { SwitchComponent } from '@client/ui-kit/field/switch.component';
import { Brand_Google, Brand_Microsoft, Shield_Duotone } from '@client/ui-kit/icons';

import { CheckTileComponent } from './check-tile.component';

/** The ways to sign in that are open to somebody. */
@Component({
  selector: 'halvio-sign-in-options',
  imports: [CheckTileComponent, SwitchComponent],
  template: `
    <vyn-switch label="Sign in with email and password" [(checked)]="password" />
    <hr />
    <h4>Single Sign On (SSO) with either a Google or Microsoft account</h4>
    <p class="input-description">Choose the single method to log in for your organization.</p>
    <div class="tiles">
      <halvio-check-tile
        label="Allow SSO with Google"
        [icon]="icons.Brand_Google"
        [checked]="google()"
        (choose)="google.set(!google())"
      />
      <halvio-check-tile
        label="Allow SSO with Microsoft"
        [icon]="icons.Brand_Microsoft"
        [checked]="microsoft()"
        (choose)="microsoft.set(!microsoft())"
      />
      <halvio-check-tile
        label="Allow Custom SSO"
        [icon]="icons.Shield_Duotone"
        [isPurple]="true"
        [checked]="sso()"
        (choose)="sso.set(!sso())"
      />
    </div>
  `,
  styles: `
    :host {
      display: block;
      padding-top: 16px;
    }

    hr {
      margin: 16px 0;
    }

    .tiles {
      display: grid;
      grid-template-columns: repeat(auto-fit, minmax(160px, 1fr));
      gap: 8px;
    }
  `,
})
export class SignInOptionsComponent {
  readonly password = model.required<boolean>();
  readonly google = model.required<boolean>();
  readonly microsoft = model.required<boolean>();
  readonly sso = model.required<boolean>();

  protected readonly icons = { Brand_Google, Brand_Microsoft, Shield_Duotone };
}
