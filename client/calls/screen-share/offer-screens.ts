import { computed, effect, inject } from '@angular/core';

import { importAgain } from '@client/core/utils/async/import-again';
import { LoadedDialogs } from '@client/ui-kit/dialog/loaded-dialogs';

import { SteeredCall } from '../state/steered-call';

const loadDialog = () =>
  importAgain(() => import('./screen-share-select-dialog.component')).then(
    (m) => m.ScreenShareSelectDialogComponent,
  );

/** Lets the person choose what to share, whenever the desktop app asks for that. */
export function offerScreens({
  screenShareSources: sources,
  selectScreenShareSource,
}: Pick<SteeredCall, 'screenShareSources' | 'selectScreenShareSource'>): void {
  const dialogs = inject(LoadedDialogs);
  // A newer list shows in the dialog that is open already.
  const isAsked = computed(() => sources() !== undefined);
  effect(() => {
    if (isAsked()) {
      void dialogs
        .ask<string>(loadDialog, { data: { sources }, isUrgent: true })
        .then(selectScreenShareSource);
    }
  });
}
