import { inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { InternalChatV1Api } from '@client/core/api/chat/internal-chat-v1-api';

import { ChatStore } from '../chat-store';
import { Commands } from '../commands';

/** The pictures that people gave their spaces. */
export class SpaceIcons {
  private readonly api = inject(InternalChatV1Api);
  private readonly commands: Commands;

  constructor(private readonly store: ChatStore) {
    this.commands = new Commands(store);
  }

  /** Loads each version once. */
  readonly getSpaceIcon = async (spaceId: string, version: number): Promise<void> => {
    const { requestedSpaceIcons } = this.store.state;
    if (!this.store.space(spaceId)?.hasIconImage || requestedSpaceIcons()[spaceId] === version) {
      return;
    }
    this.setRequested(spaceId, version);
    const isNewest = () => requestedSpaceIcons()[spaceId] === version;
    try {
      const url = await this.commands.run({
        request: () => this.api.getSpaceIcon(spaceId, version),
        error: 'There was an error getting the space icon.',
      });
      if (isNewest()) {
        this.show(spaceId, url);
      } else {
        URL.revokeObjectURL(url);
      }
    } catch (error) {
      if (isNewest()) {
        this.setRequested(spaceId, undefined);
      }
      throw error;
    }
  };

  /** `imageData`: the cropped image in base64. */
  readonly updateSpaceIcon = async (spaceId: string, imageData: string): Promise<void> => {
    await this.commands.run({
      request: () => this.api.updateSpaceIcon(spaceId, imageData),
      success: 'Space icon updated successfully.',
      error: 'There was an error updating the space icon.',
    });
  };

  readonly deleteSpaceIcon = async (spaceId: string): Promise<void> => {
    await this.commands.run({
      request: () => this.api.deleteSpaceIcon(spaceId),
      success: 'Space icon updated successfully.',
      error: 'There was an error deleting the space icon.',
    });
  };

  /** Gives back the memory of all pictures. */
  release(): void {
    Object.values(this.store.state.spaceIcons()).forEach((url) => URL.revokeObjectURL(url));
  }

  private show(spaceId: string, url: string): void {
    const former = this.store.state.spaceIcons()[spaceId];
    patchState(this.store.state, ({ spaceIcons }) => ({ spaceIcons: { ...spaceIcons, [spaceId]: url } }));
    if (former) {
      URL.revokeObjectURL(former);
    }
  }

  private setRequested(spaceId: string, version: number | undefined): void {
    patchState(this.store.state, ({ requestedSpaceIcons }) => ({
      requestedSpaceIcons: { ...requestedSpaceIcons, [spaceId]: version },
    }));
  }
}
