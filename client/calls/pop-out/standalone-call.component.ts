import { Component, inject } from '@angular/core';

import { WindowToken } from '@client/core/environment/window-token';
import { EmojiPanelHostComponent } from '@client/ui-kit/emoji/panel/emoji-panel-host.component';

import { CallShellComponent } from '../dock/call-shell.component';
import { STEERED_CALL } from '../state/steered-call';
import { RemoteCall } from './remote-call';

/** The page of a call's own window. */
@Component({
  selector: 'halvio-standalone-call',
  imports: [CallShellComponent, EmojiPanelHostComponent],
  template: `
    @if (hasMainWindow) {
      <halvio-call-shell />
    } @else {
      <p role="status">This call isn't open any more. You can close this window.</p>
    }
    <vyn-emoji-panel-host [customEmojis]="calls.customEmojis()" />
  `,
  styles: `
    :host {
      display: block;
      height: 100%;
      background: var(--color-surface-flat-inverse);
      color: var(--color-text-primary);
    }

    p {
      display: grid;
      place-items: center;
      height: 100%;
      margin: 0;
      padding: 0 16px;
      text-align: center;
    }
  `,
  // Dark in both modes, as the call is.
  host: { class: 'theme-dark' },
  providers: [RemoteCall, { provide: STEERED_CALL, useExisting: RemoteCall }],
})
export class StandaloneCallComponent {
  protected readonly calls = inject(STEERED_CALL);
  /** There is none when the browser restores the page, or somebody opens its address by hand. */
  protected readonly hasMainWindow = inject(WindowToken).opener !== null;
}
