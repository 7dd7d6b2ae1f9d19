import { HttpContextToken, HttpRequest } from '@angular/common/http';
import { Service, inject, untracked } from '@angular/core';

import { Identity } from '../session/identity';
import { SessionStore } from '../session/session-store';

/** Who sends a request, and in which org. */
export interface Sender {
  readonly userId: string | undefined;
  readonly orgId: string | undefined;
  /** Good for what they have begun, also when somebody else is signed in by now. */
  readonly token: string | undefined;
}

/** Makes requests at once, as the person who was there when they acted. */
export type AsSender = <Result>(request: () => Result) => Result;

const senderContext = new HttpContextToken<Sender | undefined>(() => undefined);

/**
 * Fixes who acts at the moment they do. Most requests go out in that moment. Whatever sends one later, after
 * another answer or when its turn comes, takes `fixed()` first:
 *
 *     const asSender = this.senders.fixed();
 *     await something;
 *     await asSender(() => this.api.write());
 */
@Service()
export class Senders {
  private readonly session = inject(SessionStore);
  private readonly identity = inject(Identity);

  private acting: Sender | undefined;

  current(): Sender {
    // An effect that sends something isn't about who sends it.
    return (
      this.acting ??
      untracked(() => ({
        userId: this.identity.userId(),
        orgId: this.identity.orgId(),
        token: this.session.sessionToken(),
      }))
    );
  }

  /** Only for requests that `request` makes before it waits for anything. */
  fixed(sender = this.current()): AsSender {
    return (request) => {
      const outer = this.acting;
      this.acting = sender;
      try {
        return request();
      } finally {
        this.acting = outer;
      }
    };
  }

  isSignedIn({ userId, orgId }: Sender): boolean {
    return untracked(() => userId === this.identity.userId() && orgId === this.identity.orgId());
  }

  /** A newer one of the same session, where there is one. */
  tokenOf(sender: Sender): string | undefined {
    return this.isSignedIn(sender) ? untracked(this.session.sessionToken) : sender.token;
  }

  /** Whose request this is. When it is repeated it is still theirs; only a mere read asks for whoever is there. */
  of({ method, context }: HttpRequest<unknown>): Sender {
    const sender = context.get(senderContext) ?? this.current();
    if (this.acting || method !== 'GET') {
      context.set(senderContext, sender);
    }
    return sender;
  }
}
