import { Component, ElementRef, inject, viewChild } from '@angular/core';

import { moveFocus } from '@client/core/utils/web/move-focus';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { Brand_OIDC, Brand_SAML, Delete_Duotone, Edit_Duotone, IconComponent } from '@client/ui-kit/icons';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';
import { IdentityProvider } from '@common/protocol/org-records';

import { OrgIdentityProviderDialogComponent } from './org-identity-provider-dialog.component';
import { OrgSecurityFacade } from './org-security.facade';

/** The outside services with which the people of the org can sign in. */
@Component({
  selector: 'halvio-identity-providers',
  imports: [ButtonComponent, ButtonNameDirective, IconComponent, LoadStateComponent],
  template: `
    <h3>External identity provider</h3>
    <p class="input-description">
      Enable user authentication and enhance security with trusted external identity management
    </p>
    <button #add class="vyn-button vyn-primary" (click)="edit()">Add identity provider</button>
    @if (providers().length) {
      <ul aria-label="Identity providers">
        @for (provider of providers(); track provider.id) {
          <li>
            <span class="icon"><vyn-icon [icon]="iconOf(provider)" /></span>
            <div class="texts">
              <strong>{{ provider.displayName }}</strong>
              @if (provider.config.type === 'OidcConfig') {
                <p><b>Application Login URI:</b> {{ provider.config.applicationLoginUri }}</p>
              } @else {
                <p><b>Audience URI:</b> {{ provider.config.audienceUri }}</p>
              }
              <p><b>Callback URL:</b> {{ provider.config.callbackUrl }}</p>
            </div>
            <button
              class="vyn-button vyn-tertiary"
              vynName="Delete"
              [icon]="icons.Delete_Duotone"
              (click)="delete(provider)"
            ></button>
            <button
              class="vyn-button vyn-tertiary"
              vynName="Edit"
              [icon]="icons.Edit_Duotone"
              (click)="edit(provider)"
            ></button>
          </li>
        }
      </ul>
    } @else if (status() !== 'there') {
      <vyn-load-state
        failure="Couldn't load the identity providers."
        [status]="status()"
        (retry)="security.getIdentityProviders()"
      />
    }
  `,
  styles: `
    h3 {
      font: var(--type-name);
    }

    ul {
      margin: 16px 0 0;
      padding: 0;
      list-style: none;
    }

    li {
      display: flex;
      gap: 8px;
      align-items: center;
      padding: 12px 0;
      border-top: 1px solid var(--color-border-primary);
    }

    .icon {
      display: grid;
      flex: none;
      place-items: center;
      width: 40px;
      height: 40px;
      margin-right: 4px;
      border: 1px solid var(--color-border-secondary);
      border-radius: var(--radius-100);
    }

    .texts {
      flex: 1;
      min-width: 0;
      overflow-wrap: anywhere;
    }

    strong {
      font: var(--type-strong);
    }

    .texts p {
      margin: 0;
      color: var(--color-text-secondary);
      font: var(--type-second-line);
    }

    b {
      font-weight: 600;
    }
  `,
})
export class IdentityProvidersComponent {
  protected readonly security = inject(OrgSecurityFacade);
  private readonly dialogs = inject(DialogService);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly add = viewChild.required<string, ElementRef<HTMLElement>>('add', { read: ElementRef });
  protected readonly icons = { Delete_Duotone, Edit_Duotone };

  protected readonly providers = this.security.identityProviders;
  protected readonly status = this.security.identityProvidersStatus;
  protected readonly iconOf = ({ config }: IdentityProvider) =>
    config.type === 'OidcConfig' ? Brand_OIDC : Brand_SAML;

  protected edit(providerToEdit?: IdentityProvider): void {
    const data = { providerToEdit, existingProviders: this.providers() };
    void this.dialogs.open(OrgIdentityProviderDialogComponent, { width: '480px', data });
  }

  protected delete({ id, displayName }: IdentityProvider): void {
    void this.dialogs.confirm(
      {
        title: 'Delete Identity Provider',
        message: `Are you sure you want to delete ${displayName}?`,
        dangerButton: 'Delete',
      },
      () =>
        void this.security.deleteIdentityProvider(id).then(
          // The button that had the focus is gone with its provider.
          () => moveFocus(this.host, this.add().nativeElement),
          // A toast has told of the failure.
          () => undefined,
        ),
    );
  }
}
