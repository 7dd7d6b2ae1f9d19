import { HttpContextToken, HttpRequest } from '@angular/common/http';
import { Service, inject, untracked } from '@angular/core';

import { Identity } from '../session/identity';
import { SessionStore } from '../session/session-store';

/** Who sends a request, and in which org. */
export interface Sender {
  readonly userId: string | undefined;
  readonly orgId: string | undefined;
  /** The token for requests of this sender, even after somebody else has signed in. */
  readonly token: string | undefined;
}

/** Runs `request` at once, with the sender who was fixed. */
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
    // Read without being followed: an effect that sends something must not run again when the sender changes.
    return (
      this.acting ??
      untracked(() => ({
        userId: this.identity.userId(),
        orgId: this.identity.orgId(),
        token: this.session.sessionToken(),
      }))
    );
  }

  /** Holds only for requests that `request` starts before it waits for anything. */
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

  /** The sender's token; the newest one while their session is still there. */
  tokenOf(sender: Sender): string | undefined {
    return this.isSignedIn(sender) ? untracked(this.session.sessionToken) : sender.token;
  }

  /**
   * The sender of a request. It stays the same when the request is repeated; only plain reads are repeated
   * for whoever is signed in then.
   */
  of({ method, context }: HttpRequest<unknown>): Sender {
    const sender = context.get(senderContext) ?? this.current();
    if (this.acting || method !== 'GET') {
      context.set(senderContext, sender);
    }
    return sender;
  }
}
