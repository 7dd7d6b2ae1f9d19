/** Which message the next one answers, and whose it is. */
export interface ReplyContext {
  readonly channelId: string;
  readonly messageId: string;
  readonly userId: string | undefined;
}
