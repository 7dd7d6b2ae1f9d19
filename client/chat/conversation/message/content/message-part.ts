import { FeatureEntry } from '@client/core/features/features';
import { LoadComponent } from '@client/ui-kit/commands/loaded-component.component';
import { Icon } from '@client/ui-kit/icons';
import { ChatMessage } from '@common/protocol/chat-records';

/** What stands in the place of an author. */
export interface MessageHeading {
  readonly icon: Icon;
  readonly title: string | undefined;
  /** Whether that which the message tells of, such as a call, is still going on. */
  readonly isActive: boolean;
}

/** Something that a message holds besides its text. Its component gets the message as `message`. */
export interface MessagePart extends FeatureEntry {
  readonly isIn: (message: ChatMessage) => boolean;
  readonly load: LoadComponent;
  /**
   * The height in pixels before the part has been drawn, for the scroll bar. `width` is the width of the
   * message's text.
   */
  readonly height: (message: ChatMessage, width: number) => number;
  /** Changes whenever the height does. Needed only if that can happen while the message stays the same. */
  readonly heightKey?: (message: ChatMessage) => string;
  /** The text of the message says the same and shows only where there is no room for the part. */
  readonly standsForText?: boolean;
  /** The heading of messages that the service itself writes, since they have no author. */
  readonly heading?: (message: ChatMessage) => MessageHeading;
  /** The text that stands for the part wherever a message is one line. */
  readonly text: (message: ChatMessage) => string;
}

declare module '@client/core/features/features' {
  interface Feature {
    readonly messageParts?: readonly MessagePart[];
  }
}
