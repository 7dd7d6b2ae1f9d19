import { Component, inject } from '@angular/core';
import { MAT_DIALOG_DATA } from '@angular/material/dialog';

import { AuthFacade } from '@client/core/auth/auth.facade';

import { TextDialogComponent } from './text-dialog.component';

export interface CreateTotpData {
  /** The address of the image with the QR code. */
  readonly qrCode: string;
  readonly secret: string;
}

/** Sets up an authenticator app, and asks for its first code as a proof that it works. */
@Component({
  selector: 'halvio-create-totp-dialog',
  imports: [TextDialogComponent],
  template: `
    <halvio-text-dialog heading="Scan the QR code" placeholder="XXXXXX" button="Verify" [action]="confirm">
      <p>Using your authenticator app, scan the QR code or enter the key</p>
      <h3>1. Scan the QR code or enter codes in your authentication app</h3>
      <div class="ways">
        <img alt="totp qr code" width="148" height="148" [src]="data.qrCode" />
        <span class="or">or</span>
        <code>{{ data.secret }}</code>
      </div>
      <h3>2. Enter the code from your authenticator app</h3>
      <p class="field">
        Once you have scanned the QR code or entered the key, your authentication app will provide you with a
        unique code to be entered below.
      </p>
    </halvio-text-dialog>
  `,
  styles: `
    p {
      color: var(--color-text-secondary);
    }

    h3 {
      margin: 16px 0 4px;
      font-size: 14px;
      font-weight: 600;
    }

    .ways {
      display: flex;
      flex-wrap: wrap;
      gap: 16px;
      align-items: center;
      margin-top: 12px;
    }

    img {
      box-sizing: content-box;
      padding: 12px;
      border: 1px solid var(--color-border-primary);
      border-radius: var(--radius-125);
      background: #fff;
    }

    .or {
      color: var(--color-text-secondary);
    }

    code {
      flex: 1 1 160px;
      font-size: 13px;
      overflow-wrap: anywhere;
      user-select: all;
    }

    .field {
      margin-bottom: 12px;
    }
  `,
})
export class CreateTotpDialogComponent {
  private readonly auth = inject(AuthFacade);
  protected readonly data = inject<CreateTotpData>(MAT_DIALOG_DATA);
  protected readonly confirm = (code: string) => this.auth.authenticateTotp(code);
}
