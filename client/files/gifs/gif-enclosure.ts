import { inject } from '@angular/core';

import type { EnclosureKind } from '@client/chat/composer/enclosures/enclosure-kind';
import { ChatDraft } from '@client/chat/screen-state/drafts/chat-draft';
import { importAgain } from '@client/core/utils/async/import-again';
import { LoadedDialogs } from '@client/ui-kit/dialog/loaded-dialogs';

import { GiphyGif, GiphyMessageBlock, toBlock } from './gif';

const GIF_KIND = 'gif';

/** Opens the GIF search. What is picked goes into the given draft, whichever chat is shown by then. */
async function pickGif(draft: ChatDraft, term: string): Promise<void> {
  const gif = await inject(LoadedDialogs).ask<GiphyGif>(
    () => importAgain(() => import('./giphy-dialog.component')).then((m) => m.GiphyDialogComponent),
    { data: { term } },
  );
  if (gif) {
    draft.enclose({ kind: GIF_KIND, content: toBlock(gif), isKept: true });
  }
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
