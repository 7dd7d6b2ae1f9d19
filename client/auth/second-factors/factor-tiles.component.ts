import { Component, computed, input, output } from '@angular/core';

import { Chat_Fill } from '@client/ui-kit/icons/generated/Chat_Fill';
import { Mobile_Fill } from '@client/ui-kit/icons/generated/Mobile_Fill';
import { Passkey_Fill } from '@client/ui-kit/icons/generated/Passkey_Fill';
import { IconComponent } from '@client/ui-kit/icons/icon.component';

import { FactorView } from './factor-choice';

const TILES = [
  { view: 'SMS', name: 'Send code via SMS', icon: Chat_Fill },
  { view: 'TOTP', name: 'Use authenticator app', icon: Mobile_Fill },
  { view: 'FIDO2', name: 'Use security key', icon: Passkey_Fill },
] as const;

/** A button for each second factor that can be chosen. */
@Component({
  selector: 'halvio-factor-tiles',
  imports: [IconComponent],
  template: `
    @for (tile of tiles(); track tile.view) {
      <button type="button" (click)="choose.emit(tile.view)">
        <vyn-icon [icon]="tile.icon" />
        {{ tile.name }}
      </button>
    }
  `,
  styleUrl: './factor-tiles.component.scss',
})
export class FactorTilesComponent {
  readonly views = input.required<readonly FactorView[]>();
  readonly choose = output<FactorView>();

  protected readonly tiles = computed(() => TILES.filter(({ view }) => this.views().includes(view)));
}
