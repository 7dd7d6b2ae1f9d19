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
  /** Missing when the call is in the current org. */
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
  /** The same for a call to which the person was invited. */
  joinInvitedCall(callId: string): Promise<unknown>;
}

declare module '@client/core/features/features' {
  interface Feature {
    /** What leads to the calls. The first one is used. */
    readonly calls?: readonly (FeatureEntry & { readonly ofWindow: () => WindowCalls })[];
  }
}

/** Leads from the chat to the calls, which lie above it; to nothing while they are switched off. */
@Service()
export class ChatCalls {
  private readonly injector = inject(Injector);
  private readonly entries = inject(Features).at('calls');
  readonly ofWindow = computed(() =>
    runInInjectionContext(this.injector, () => this.entries()[0]?.ofWindow()),
  );
}
