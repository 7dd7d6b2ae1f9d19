import { inject } from '@angular/core';

import type { EnclosureKind } from '@client/chat/composer/enclosures/enclosure-kind';
import { ChatDraft } from '@client/chat/screen-state/drafts/chat-draft';
import { importAgain } from '@client/core/utils/async/import-again';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { LoadedDialogs } from '@client/ui-kit/dialog/loaded-dialogs';

import { GiphyGif, GiphyMessageBlock, toBlock } from './gif';

const GIF_KIND = 'gif';

/** Opens the GIF search. What is picked goes into the given draft, whichever chat is shown by then. */
function pickGif(draft: ChatDraft, term: string): void {
  const dialogs = inject(DialogService);
  inject(LoadedDialogs).open(
    () => importAgain(() => import('./giphy-dialog.component')).then((m) => m.GiphyDialogComponent),
    (dialog) =>
      dialogs.open<unknown, GiphyGif>(dialog, { data: { term } }, (gif) =>
        draft.enclose({ kind: GIF_KIND, content: toBlock(gif), isKept: true }),
      ),
  );
}

/** GIFs that go out with a text. */
export const gifEnclosure: EnclosureKind<GiphyMessageBlock> = {
  order: 30,
  kind: GIF_KIND,
  command: { name: '/giphy', run: pickGif },
  load: () => importAgain(() => import('./picked-gif.component')).then((m) => m.PickedGifComponent),
  nameOf: ({ altText }) => altText || 'GIF',
  partsOf: (gifs) => ({ body: gifs }),
};
