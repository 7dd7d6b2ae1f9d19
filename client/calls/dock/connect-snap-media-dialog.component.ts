/*
 * Shows the two commands that connect camera and microphone by hand. The dialog runs nothing
 * itself; the person copies the text into a terminal.
 */
import { Component } from '@angular/core';

import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';

/** Tells how to let a snap package use camera and microphone. */
@Component({
  selector: 'halvio-connect-snap-media-dialog',
  imports: [DialogComponent],
  template: `
    <vyn-dialog mainTitle="Connect your camera and microphone" secondaryButtonName="Close">
      <p>
        While we wait for the snap store to approve auto-connecting your camera and audio, please manually
        connect them:
      </p>
      <pre tabindex="0">{{ commands }}</pre>
    </vyn-dialog>
  `,
  styles: `
    p {
      margin: 0 0 12px;
    }

    pre {
      margin: 0;
      padding: 12px;
      overflow-x: auto;
      border: 1px solid var(--color-border-secondary);
      border-radius: var(--radius-100);
      font: var(--type-code);
      user-select: text;
    }
  `,
})
export class ConnectSnapMediaDialogComponent {
  /**
   * The line break puts each command on its own line, which `pre` keeps. Long lines scroll inside
   * the box, which `tabindex` makes reachable by keyboard.
   */
  protected readonly commands = 'snap connect halvio:camera\nsnap connect halvio:audio-record';
}
