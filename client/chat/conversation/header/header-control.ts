import { FeatureEntry } from '@client/core/features/features';
import { LoadComponent } from '@client/ui-kit/commands/loaded-component.component';
import { InternalChat } from '@common/protocol/chat-records';

/** Something that people use above a conversation. Its component gets the conversation's record as `channel`. */
export interface HeaderControl extends FeatureEntry {
  readonly isShown?: (channel: InternalChat) => boolean;
  readonly load: LoadComponent;
}

declare module '@client/core/features/features' {
  interface Feature {
    /** The controls above a conversation, before the buttons of its panels. */
    readonly headerControls?: readonly HeaderControl[];
  }
}
