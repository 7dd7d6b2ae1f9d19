import { badRequest } from '../core/http-error';
import { Pace } from '../core/pace';

/** A message that the hosted service would send by e-mail or text message. */
export interface OutgoingMail {
  readonly to: string;
  readonly subject: string;
  readonly text: string;
  readonly code?: string;
  readonly link?: string;
}

declare module '../core/context' {
  interface ServiceContext {
    readonly outbox: Outbox;
  }
}

const KEPT = 200;
const MOST_AGAIN = 5;
/** The time in which no more mails of one kind go out. Every code or link is good for longer. */
const AGAIN_WITHIN_MS = 9 * 60_000;

/** Keeps mails and text messages instead of sending them. People and tests can read them at `/outbox`. */
export class Outbox {
  private mails: OutgoingMail[] = [];
  private readonly pace = new Pace(MOST_AGAIN, AGAIN_WITHIN_MS);

  send(mail: OutgoingMail): void {
    this.mails = [mail, ...this.mails].slice(0, KEPT);
  }

  /**
   * For mails that anybody can cause. After several of the same kind no more go out for a while: what the earlier ones
   * hold is still good.
   */
  sendAgain(kind: string, mail: () => OutgoingMail): void {
    if (this.pace.allows(kind)) {
      this.send(mail());
    }
  }

  /** For a number or address that the sender has chosen: nobody may fill somebody else's mailbox or phone. */
  sendToAnybody(mail: OutgoingMail): void {
    if (!this.pace.allows(`anybody ${mail.to.toLowerCase()}`)) {
      throw badRequest(`Too many messages have been sent to ${mail.to}. Please wait a few minutes.`);
    }
    this.send(mail);
  }

  /** Newest first. */
  list(): readonly OutgoingMail[] {
    return this.mails;
  }
}
