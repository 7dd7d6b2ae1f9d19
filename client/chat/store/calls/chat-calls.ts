import {
  InputSignal,
  Injector,
  Service,
  Signal,
  Type,
  computed,
  inject,
  runInInjectionContext,
} from '@angular/core';

import { Features } from '@client/core/features/features';
import { AlertBaseDirective } from '@client/ui-kit/alerts/alert-base.directive';
import { InternalChat } from '@common/protocol/chat-records';

/** A call that rings: in a chat, or by invitation of somebody in it. */
export interface RingingCall {
  readonly callId: string;
  readonly channelId?: string;
  /** The org of the call, if that isn't the current one. */
  readonly crossOrgId?: string;
  readonly isInvite?: boolean;
  readonly invitedByUserId?: string;
}

export type CallRinger = AlertBaseDirective & {
  readonly [Name in keyof RingingCall]-?: InputSignal<RingingCall[Name]>;
};

/** The calls of this window, as far as the chat and the shell need them. */
export interface WindowCalls {
  /** The chat whose call this window is in. */
  readonly callChannelId: Signal<string | undefined>;
  /** Whether this window is in any call, or about to be. */
  readonly isThere: Signal<boolean>;
  /** Ends the tone that a caller hears until somebody answers. */
  stopOutgoingRingtone(): void;
  /** The corner alert for a call that rings. */
  loadRinger(): Promise<Type<CallRinger>>;
  /** Joins the running call of a chat. Never rejects: a toast tells of a failure. */
  joinCall(chat: InternalChat, callId: string): Promise<unknown>;
  /** Like `joinCall`, for a call to which the person was invited. */
  joinInvitedCall(callId: string): Promise<unknown>;
}

declare module '@client/core/features/features' {
  interface Feature {
    /** Gives the calls of this window. Only the first entry is used. */
    readonly calls?: readonly (FeatureEntry & { readonly ofWindow: () => WindowCalls })[];
  }
}

/**
 * Gives the chat access to the calls, which lie in a higher layer. `ofWindow` is undefined while calls are switched
 * off.
 */
@Service()
export class ChatCalls {
  private readonly injector = inject(Injector);
  private readonly entries = inject(Features).at('calls');
  readonly ofWindow = computed(() =>
    runInInjectionContext(this.injector, () => this.entries()[0]?.ofWindow()),
  );
}
