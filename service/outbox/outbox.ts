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

/** Keeps mails and text messages instead of sending them. People and tests can read them at `/outbox`. */
export class Outbox {
  private mails: OutgoingMail[] = [];

  send(mail: OutgoingMail): void {
    this.mails = [mail, ...this.mails].slice(0, KEPT);
  }

  /** Newest first. */
  list(): readonly OutgoingMail[] {
    return this.mails;
  }
}
