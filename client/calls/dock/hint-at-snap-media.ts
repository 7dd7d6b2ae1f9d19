/*
 * Watches what the desktop bridge reports about the snap, and opens the dialog with the commands
 * when a device isn't connected.
 */
import { computed, effect, inject } from '@angular/core';

import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { importAgain } from '@client/core/utils/async/import-again';
import { LoadedDialogs } from '@client/ui-kit/dialog/loaded-dialogs';

const loadDialog = () =>
  importAgain(() => import('./connect-snap-media-dialog.component')).then(
    (m) => m.ConnectSnapMediaDialogComponent,
  );

/** Tells whoever has the desktop app as a snap how to connect camera and microphone, as long as they aren't. */
export function hintAtSnapMedia(): void {
  // `inject` and `effect` need an injection context, so call this from a constructor, for example.
  const dialogs = inject(LoadedDialogs);
  const { snapMediaStatus } = inject(ElectronServiceBus);
  // The effect runs again only when this boolean flips, so connecting just one of two missing
  // devices doesn't ask a second time.
  const isMissing = computed(() => {
    const status = snapMediaStatus();
    return !!status?.isSnapEnvironment && !(status.cameraConnected && status.audioConnected);
  });
  effect(() => {
    if (isMissing()) {
      const data = {
        title: 'Connect your media to the app',
        primaryButton: undefined,
        secondaryButton: 'Close',
      };
      void dialogs.ask(loadDialog, { data, isUrgent: true });
    }
  });
}
