import { Service, Signal, computed } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { BaseFacade } from '@client/core/facade/base-facade';

export interface PlaybackState {
  /** In seconds. */
  readonly currentTime: number;
  /** From 0 to 1. */
  readonly volume: number;
  readonly muted: boolean;
  readonly isPlaying: boolean;
}

interface SyncState {
  readonly playback: ReadonlyMap<string, PlaybackState>;
  /**
   * The ids of the players that have claimed each key, in the order of their claims. The last one owns the key.
   */
  readonly players: ReadonlyMap<string, readonly string[]>;
}

const AT_THE_START: PlaybackState = { currentTime: 0, volume: 1, muted: false, isPlaying: false };

/**
 * Lets several players of the same file continue each other. They share a key, and only the player that owns the
 * key plays.
 */
@Service()
export class SyncFacade extends BaseFacade<SyncState> {
  readonly state = this.initState({ playback: new Map(), players: new Map() });

  getState(key: string): Signal<PlaybackState> {
    return computed(() => this.state.playback().get(key) ?? AT_THE_START);
  }

  getActiveInstance(key: string): Signal<string | null> {
    return computed(() => this.state.players().get(key)?.at(-1) ?? null);
  }

  claimActive(key: string, instanceId: string): void {
    this.setPlayers(key, [...this.othersThan(key, instanceId), instanceId]);
  }

  /**
   * Adds a player that leaves the key to its owner, if there is one. A message that is drawn again behind the
   * previewer must not take the video away from it.
   */
  joinWaiting(key: string, instanceId: string): void {
    this.setPlayers(key, [instanceId, ...this.othersThan(key, instanceId)]);
  }

  /**
   * Removes a player. The one that owned the key before it takes over. If there is none, the playback is stored as
   * paused, so that it doesn't start by itself when a player for the file is created later.
   */
  releaseActive(key: string, instanceId: string): void {
    const others = this.othersThan(key, instanceId);
    this.setPlayers(key, others);
    if (others.length === 0) {
      this.patchPlayback(key, { isPlaying: false });
    }
  }

  patchPlayback(key: string, patch: Partial<PlaybackState>): void {
    patchState(this.state, ({ playback }) => ({
      playback: new Map(playback).set(key, { ...(playback.get(key) ?? AT_THE_START), ...patch }),
    }));
  }

  private othersThan(key: string, instanceId: string): readonly string[] {
    return (this.state.players().get(key) ?? []).filter((id) => id !== instanceId);
  }

  private setPlayers(key: string, ids: readonly string[]): void {
    patchState(this.state, ({ players }) => ({ players: new Map(players).set(key, ids) }));
  }
}
