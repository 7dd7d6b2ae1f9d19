import { ForeignRecord } from '@client/core/utils/foreign-record';
import { UrlUtils } from '@client/core/utils/web/url-utils';
import { MessageBlockType } from '@common/protocol/chat-enums';
import { ChatMessage, MessageBlock } from '@common/protocol/chat-records';

/** What an app reports: a build that failed, a ticket that was closed. */
export interface AppCard {
  readonly title?: string;
  /** The type is "success", "failure", "warning", "info" or "neutral". */
  readonly status?: { readonly type?: string; readonly label: string };
  readonly subtitle?: string;
  readonly fields: readonly { readonly label: string; readonly value: string }[];
  readonly text?: string;
  /** Left out unless it leads to the web. */
  readonly url?: string;
}

/** A card in which nothing can be read isn't shown. */
export const appCardsOf = ({ body }: Pick<ChatMessage, 'body'>): readonly AppCard[] =>
  body
    .filter(({ type }) => type === MessageBlockType.IntegrationCardBlock)
    .map(readCard)
    .filter(({ title, status, subtitle, fields, text, url }) =>
      Boolean(title || status || subtitle || fields.length || text || url),
    );

function readCard(block: MessageBlock): AppCard {
  const card = new ForeignRecord(block);
  const status = card.record('status');
  const statusLabel = status.text('label');
  return {
    title: card.text('title'),
    ...(statusLabel && { status: { type: status.text('type'), label: statusLabel } }),
    subtitle: card.text('subtitle'),
    fields: card
      .records('fields')
      .map((field) => ({ label: field.text('label') ?? '', value: field.text('value') ?? '' })),
    text: card.text('text'),
    url: UrlUtils.toSafeExternalUrl(card.text('url')),
  };
}
