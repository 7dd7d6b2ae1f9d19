/** The message that the next one answers, and who wrote it. */
export interface ReplyContext {
  readonly channelId: string;
  readonly messageId: string;
  readonly userId: string | undefined;
}
