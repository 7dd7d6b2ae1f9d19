import { Component, inject } from '@angular/core';

import { CustomEmojisFacade } from '@client/orgs/custom-emoji/custom-emojis.facade';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';

import { CurrentCall } from '../current-call';
import { CallFacade } from '../state/call.facade';
import { CallLayoutMode } from '../view/call-layout-mode';
import { CallComponent } from '../view/call.component';
import { CallLayout } from './call-layout';

/** Shows the call of this window, and passes on what is done there. It keeps nothing of the call itself. */
@Component({
  selector: 'halvio-call-shell',
  imports: [CallComponent, LoaderComponent],
  templateUrl: './call-shell.component.html',
  styles: `
    :host {
      display: block;
      height: 100%;
    }

    .loading {
      display: flex;
      flex-direction: column;
      gap: 12px;
      align-items: center;
      justify-content: center;
      height: 100%;
      color: var(--color-text-secondary);
      font: var(--type-text);
    }
  `,
})
export class CallShellComponent {
  protected readonly calls = inject(CallFacade);
  protected readonly currentCall = inject(CurrentCall);
  protected readonly layout = inject(CallLayout);
  protected readonly customEmojiMap = inject(CustomEmojisFacade).customEmojiMap;
  protected readonly modes = CallLayoutMode;
}
