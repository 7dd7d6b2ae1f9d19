import { Component, inject, signal } from '@angular/core';
import { FormField, form } from '@angular/forms/signals';
import { MAT_DIALOG_DATA } from '@angular/material/dialog';

import { ClosingAction } from '@client/ui-kit/dialog/closing-action';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { Brand_OIDC, Brand_SAML } from '@client/ui-kit/icons';
import { SwapAnimateComponent, SwapDirective } from '@client/ui-kit/motion/swap-animate.component';
import { IdentityProvider } from '@common/protocol/org-records';

import { CheckTileComponent } from './check-tile.component';
import { OrgSecurityFacade } from './org-security.facade';
import { PROVIDER_ERRORS, hasHiddenSecret, providerFormOf, providerOf, providerRules } from './provider-form';

interface IdentityProviderDialogData {
  readonly providerToEdit?: IdentityProvider;
  readonly existingProviders: readonly IdentityProvider[];
}

/** Adds an outside service with which people can sign in, or changes its settings. */
@Component({
  selector: 'halvio-org-identity-provider-dialog',
  imports: [
    CheckTileComponent,
    DialogComponent,
    FocusOnShowDirective,
    FormField,
    InputFieldDirective,
    SwapAnimateComponent,
    SwapDirective,
  ],
  templateUrl: './org-identity-provider-dialog.component.html',
  styleUrl: './org-identity-provider-dialog.component.scss',
})
export class OrgIdentityProviderDialogComponent {
  private readonly security = inject(OrgSecurityFacade);
  private readonly data = inject<IdentityProviderDialogData>(MAT_DIALOG_DATA);
  protected readonly action = new ClosingAction();
  protected readonly errors = PROVIDER_ERRORS;

  protected readonly edited = this.data.providerToEdit;
  protected readonly keepsSecret = hasHiddenSecret(this.edited);
  protected readonly types = [
    { type: 'SAML2P', icon: Brand_SAML },
    { type: 'OIDC', icon: Brand_OIDC },
  ] as const;
  protected readonly icon = this.types.find(({ type }) => type === this.edited?.type)?.icon;

  private readonly values = signal(providerFormOf(this.edited));
  protected readonly fields = form(this.values, (path) =>
    providerRules(
      path,
      this.data.existingProviders
        .filter(({ id }) => id !== this.edited?.id)
        .map(({ displayName }) => displayName),
      !this.keepsSecret,
    ),
  );

  protected save(): void {
    if (this.fields().valid()) {
      void this.action.run(async () => {
        const provider = providerOf(this.values(), this.edited?.id);
        await (this.edited
          ? this.security.updateIdentityProvider(provider)
          : this.security.createIdentityProvider(provider));
        return true;
      });
    }
  }
}
