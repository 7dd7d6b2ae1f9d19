import { DOCUMENT, DestroyRef, Signal, effect, inject, signal } from '@angular/core';

import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';

import { Call } from '../port/call-port';
import { TilePageEntry } from '../tiles/tiles-page';
import { GridFit } from './grid-fit';

const WIDEST = 640;
const HIGHEST = 360;
/** From this number of tiles on, small pictures are asked for. */
const FEWEST_TILES = 2;
const HIDDEN_MS = 3000;
const SETTLE_MS = 300;

/** The size in which the pictures of some sessions are wanted. */
export interface IncomingVideoCap {
  readonly width: number;
  readonly height: number;
  readonly sessionIds: readonly string[];
}

export function incomingVideoCap(
  { tileWidth, tileHeight }: GridFit,
  page: readonly TilePageEntry[],
): IncomingVideoCap | undefined {
  const sessionIds = page
    .flatMap((entry) =>
      entry.kind === 'participant' && entry.mode === 'main' && !entry.ref.isLocalParticipant
        ? entry.ref.sessionId
        : [],
    )
    .sort();
  if (sessionIds.length < FEWEST_TILES || (tileWidth <= WIDEST && tileHeight <= HIGHEST)) {
    return undefined;
  }
  return { width: Math.min(tileWidth, WIDEST), height: Math.min(tileHeight, HIGHEST), sessionIds };
}

const isSameCap = (a: IncomingVideoCap | undefined, b: IncomingVideoCap | undefined) =>
  a?.width === b?.width && a?.height === b?.height && a?.sessionIds.join() === b?.sessionIds.join();

/**
 * Asks a call for no more than its view can show: nothing while nobody sees the window, and small pictures for a grid.
 * Returns whether it is paused. Call it in a field: it uses `inject`.
 */
export function followIncomingVideo(
  call: Signal<Pick<Call, 'setIncomingVideoEnabled' | 'setPreferredIncomingVideoDimensions'> | undefined>,
  cap: Signal<IncomingVideoCap | undefined>,
): Signal<boolean> {
  const isVisible = windowVisibility();
  const isPaused = signal(false);
  effect((onCleanup) => {
    if (isVisible()) {
      isPaused.set(false);
      return;
    }
    const timer = setTimeout(() => isPaused.set(true), HIDDEN_MS);
    onCleanup(() => clearTimeout(timer));
  });

  const settledCap = signal<IncomingVideoCap | undefined>(undefined, { equal: isSameCap });
  effect((onCleanup) => {
    const newest = cap();
    const timer = setTimeout(() => settledCap.set(newest), SETTLE_MS);
    onCleanup(() => clearTimeout(timer));
  });

  effect(() => {
    const wanted = settledCap();
    // The call forgets all sizes when its pictures are switched on, so the sizes have to follow.
    call()?.setIncomingVideoEnabled(!isPaused());
    if (wanted && !isPaused()) {
      call()?.setPreferredIncomingVideoDimensions(wanted, wanted.sessionIds);
    }
  });
  inject(DestroyRef).onDestroy(() => call()?.setIncomingVideoEnabled(true));
  return isPaused.asReadonly();
}

/** Whether the person sees the window. The desktop app never calls a page hidden, so its window counts there. */
function windowVisibility(): Signal<boolean> {
  const desktop = inject(ElectronServiceBus);
  if (desktop.isElectronApp) {
    return desktop.isWindowVisible;
  }
  const document = inject(DOCUMENT);
  const isVisible = signal(!document.hidden);
  const update = () => isVisible.set(!document.hidden);
  document.addEventListener('visibilitychange', update);
  inject(DestroyRef).onDestroy(() => document.removeEventListener('visibilitychange', update));
  return isVisible.asReadonly();
}
