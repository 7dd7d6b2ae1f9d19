import { MessageBlockType } from '@client/core/records/chat-enums';
import { ChatMessage, MessageBlock } from '@client/core/records/chat-records';

/** What an app reports: a build that failed, a ticket that was closed. */
export interface AppCard extends MessageBlock {
  readonly title?: string;
  readonly status?: {
    readonly type: 'success' | 'failure' | 'warning' | 'info' | 'neutral';
    readonly label: string;
  };
  readonly subtitle?: string;
  readonly fields?: readonly { readonly label: string; readonly value: string }[];
  readonly text?: string;
  readonly url?: string;
}

export const appCardsOf = ({ body }: Pick<ChatMessage, 'body'>): readonly AppCard[] =>
  body.filter(({ type }) => type === MessageBlockType.IntegrationCardBlock);
