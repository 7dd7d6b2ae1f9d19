/*
 * Draws one button that adds or removes the authenticator app, depending on whether the record in
 * `OwnFactors` has a `totpRegistrationId`. A click has to pass `prove()` first. Then the
 * registration is deleted, or a new one is requested and its QR code and secret go to a dialog.
 */
import { Component, computed, inject, signal } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { Add_Fill } from '@client/ui-kit/icons';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';

import { CreateTotpData, CreateTotpDialogComponent } from './create-totp-dialog.component';
import { OwnFactors } from './own-factors';

/** The authenticator app of the person's account. */
@Component({
  selector: 'halvio-totp-factor',
  imports: [ButtonComponent, LoaderComponent],
  template: `
    <button
      class="vyn-button vyn-secondary"
      [icon]="isRegistered() ? '' : icons.Add_Fill"
      [attr.aria-busy]="isBusy() || null"
      (click)="toggle()"
    >
      @if (isBusy()) {
        <vyn-loader class="small-loader" />
      }
      {{ isRegistered() ? 'Remove authenticator app' : 'Add authenticator app' }}
    </button>
  `,
})
export class TotpFactorComponent {
  private readonly auth = inject(AuthFacade);
  private readonly factors = inject(OwnFactors);
  private readonly dialogs = inject(DialogService);

  protected readonly icons = { Add_Fill };
  protected readonly isRegistered = computed(() => Boolean(this.factors.record()?.totpRegistrationId));
  protected readonly isBusy = signal(false);

  /** A toast tells of a failure. */
  protected async toggle(): Promise<void> {
    // Checked and set before the first `await`, so the second click of a double click already
    // finds it set.
    if (this.isBusy()) {
      return;
    }
    this.isBusy.set(true);
    if (await this.factors.prove()) {
      // `isRegistered()` is read after the proof, so the record as it stands then decides. The
      // rejection is swallowed so that the button is freed below.
      await (this.isRegistered() ? this.auth.deleteTotpRegistration() : this.register()).catch(
        () => undefined,
      );
    }
    this.isBusy.set(false);
  }

  private async register(): Promise<void> {
    const registration = await this.auth.registerTotp();
    // Without a registration there is nothing to show, and no dialog opens.
    if (registration) {
      const data: CreateTotpData = { qrCode: registration.qr_code, secret: registration.secret };
      // Not awaited: the button is free again while the dialog is still open.
      void this.dialogs.open(CreateTotpDialogComponent, { data, altPanelClass: 'wide-dialog' });
    }
  }
}
