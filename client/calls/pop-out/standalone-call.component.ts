import { Component, inject } from '@angular/core';

import { EmojiPanelHostComponent } from '@client/ui-kit/emoji/panel/emoji-panel-host.component';

import { CallShellComponent } from '../dock/call-shell.component';
import { STEERED_CALL } from '../state/steered-call';
import { RemoteCall } from './remote-call';

/** The page of a call's own window. */
@Component({
  selector: 'halvio-standalone-call',
  imports: [CallShellComponent, EmojiPanelHostComponent],
  template: `
    <halvio-call-shell />
    <vyn-emoji-panel-host [customEmojis]="calls.customEmojis()" />
  `,
  styles: `
    :host {
      display: block;
      height: 100%;
      background: var(--color-surface-flat-inverse);
    }
  `,
  // Dark in both modes, as the call is.
  host: { class: 'theme-dark' },
  providers: [RemoteCall, { provide: STEERED_CALL, useExisting: RemoteCall }],
})
export class StandaloneCallComponent {
  protected readonly calls = inject(STEERED_CALL);
}
