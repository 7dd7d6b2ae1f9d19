import { Component, computed, inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { LocationConfigService } from '@client/core/location/location-config.service';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { Add_Fill, Delete_Fill } from '@client/ui-kit/icons';
import { Fido2Credential } from '@common/protocol/auth-records';

import { AddSecurityKeyDialogComponent } from './add-security-key-dialog.component';
import { OwnFactors } from './own-factors';

/** The person's security keys. Only browsers can register one. */
@Component({
  selector: 'halvio-key-factors',
  imports: [ButtonComponent],
  template: `
    @if (keys().length) {
      <ul>
        @for (key of keys(); track key.id) {
          <li>
            <span>{{ key.nickName }}</span>
            <button
              class="vyn-button vyn-tertiary small-button"
              [attr.aria-label]="'Delete ' + key.nickName"
              [icon]="icons.Delete_Fill"
              (click)="remove(key)"
            ></button>
          </li>
        }
      </ul>
    }
    <button class="vyn-button vyn-secondary" [disabled]="isDesktop" [icon]="icons.Add_Fill" (click)="add()">
      Add security key
    </button>
    @if (isDesktop) {
      <p>
        Security Keys can only be added in the browser. Please log into
        <a target="_blank" rel="noopener noreferrer" [href]="appHome">Halvio</a> to add a new Security Key
      </p>
    }
  `,
  styles: `
    ul {
      margin: 0 0 12px;
      padding: 0;
      border: 1px solid var(--color-border-primary);
      border-radius: var(--radius-100);
      list-style: none;
    }

    li {
      display: flex;
      gap: 8px;
      align-items: center;
      justify-content: space-between;
      padding: 8px 8px 8px 12px;
      overflow-wrap: anywhere;

      + li {
        border-top: 1px solid var(--color-border-primary);
      }
    }

    p {
      margin-top: 8px;
      color: var(--color-text-secondary);
    }
  `,
})
export class KeyFactorsComponent {
  private readonly auth = inject(AuthFacade);
  private readonly factors = inject(OwnFactors);
  private readonly dialogs = inject(DialogService);

  protected readonly icons = { Add_Fill, Delete_Fill };
  protected readonly isDesktop = inject(ElectronServiceBus).isElectronApp;
  protected readonly appHome = inject(LocationConfigService).appHome;
  protected readonly keys = computed(() => this.factors.record()?.fido2Credentials ?? []);

  protected async add(): Promise<void> {
    if (await this.factors.prove()) {
      void this.dialogs.open(AddSecurityKeyDialogComponent, {});
    }
  }

  protected remove(key: Fido2Credential): void {
    void this.dialogs.confirm(
      {
        title: 'Delete Security Key',
        message: 'Are you sure you want to delete this security key?',
        dangerButton: 'Delete',
      },
      () => void this.delete(key),
    );
  }

  private async delete(key: Fido2Credential): Promise<void> {
    if (await this.factors.prove()) {
      // A toast tells of a failure.
      await this.auth.deleteFido2Credential(key).catch(() => undefined);
    }
  }
}
