import { inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { SpacesApi } from '@client/core/api/chat/spaces-api';
import { Loader } from '@client/core/facade/loader';

import { ChatStore } from '../chat-store';
import { StoreCommands } from '../store-commands';

/** The pictures that people gave their spaces. */
export class SpaceIcons {
  private readonly api = inject(SpacesApi);
  private readonly commands: StoreCommands;

  private readonly pictures: Loader<string>;
  /** The version of each picture that was asked for last. */
  private readonly versions = new Map<string, number>();

  constructor(private readonly store: ChatStore) {
    this.commands = new StoreCommands(store);
    this.pictures = store.loader({
      read: ([spaceId = '']) => this.read(spaceId),
      // `read` puts the pictures into the store itself, since it has to release those that are outdated.
      write: () => undefined,
      failure: 'There was an error getting the space icon.',
      mostKeys: 1,
    });
  }

  /** Loads a picture unless this version is there already. */
  readonly getSpaceIcon = async (spaceId: string, version: number): Promise<void> => {
    const isKnown =
      this.versions.get(spaceId) === version && ['loading', 'there'].includes(this.pictures.status(spaceId));
    if (this.store.space(spaceId)?.hasIconImage && !isKnown) {
      this.versions.set(spaceId, version);
      await this.pictures.refresh(spaceId);
    }
  };

  /** `imageData`: the cropped image in base64. */
  readonly updateSpaceIcon = async (spaceId: string, imageData: string): Promise<void> => {
    await this.commands.run({
      send: () => this.api.updateSpaceIcon(spaceId, imageData),
      success: 'Space icon updated successfully.',
      failure: 'There was an error updating the space icon.',
    });
  };

  readonly deleteSpaceIcon = async (spaceId: string): Promise<void> => {
    await this.commands.run({
      send: () => this.api.deleteSpaceIcon(spaceId),
      success: 'Space icon updated successfully.',
      failure: 'There was an error deleting the space icon.',
    });
  };

  /** Releases the memory of all pictures. */
  release(): void {
    Object.values(this.store.state.spaceIcons()).forEach((url) => URL.revokeObjectURL(url));
  }

  private async read(spaceId: string): Promise<void> {
    const belongs = this.store.generation.ofCommand();
    const version = this.versions.get(spaceId) ?? 0;
    const url = await this.api.getSpaceIcon(spaceId, version);
    if (belongs() && this.versions.get(spaceId) === version) {
      this.show(spaceId, url);
    } else {
      URL.revokeObjectURL(url);
    }
  }

  private show(spaceId: string, url: string): void {
    const former = this.store.state.spaceIcons()[spaceId];
    patchState(this.store.state, ({ spaceIcons }) => ({ spaceIcons: { ...spaceIcons, [spaceId]: url } }));
    if (former) {
      URL.revokeObjectURL(former);
    }
  }
}
