import { ApplicationRef, DestroyRef, computed, effect, inject, signal, untracked } from '@angular/core';

import { Senders } from '@client/core/http/senders';
import { takesLong } from '@client/core/utils/async/takes-long';
import { LeaveGuard } from '@client/core/window/leave-guard';

import { ChannelContext } from '../../screen-state/conversation/channel-context';
import { ChatDraft, DraftContent } from '../../screen-state/drafts/chat-draft';
import { OutgoingText } from '../../screen-state/drafts/draft-archive';
import { MessageDraftService } from '../../screen-state/drafts/message-draft.service';
import { ReplyContext } from '../../screen-state/drafts/reply-context';
import { HalvioDataState, ThreadStart } from '../../screen-state/halvio-data-state';
import { missingOf } from '../../store/messages/posting/arrivals';
import { OutgoingMessages, textBody } from './outgoing-messages';
import { ShownConversation } from './shown-conversation';

export interface SendingOptions {
  /** Whether to notify people who have snoozed as well. */
  readonly isForced?: boolean;
  /** The draft's content when the person sent it. Needed if they were asked something since. */
  readonly meant?: DraftContent;
}

/**
 * Sends what was written. Everything leaves the draft when the request starts. When that fails, it returns to the same
 * draft, whoever is signed in by then, and so to every composer that shows it. Create it in a field: it uses `inject`.
 */
export class Sending {
  private readonly chats = inject(HalvioDataState);
  private readonly drafts = inject(MessageDraftService);
  private readonly senders = inject(Senders);
  private readonly context = inject(ChannelContext);
  private readonly shown = inject(ShownConversation);
  private readonly app = inject(ApplicationRef);
  private readonly lifetime = inject(DestroyRef);
  private readonly leaving = inject(LeaveGuard);
  private readonly messages = new OutgoingMessages();
  /**
   * Texts that have returned to a draft although they may still arrive: their answer was lost, say, or the page was
   * loaded anew.
   */
  private readonly returned = signal<
    readonly { readonly draft: ChatDraft; readonly outgoing: OutgoingText }[]
  >([]);

  private readonly dropped = new WeakSet<OutgoingText>();

  /** The draft of the conversation on screen; nothing while none is shown. */
  readonly draft = computed(() => {
    const draftKey = this.shown.draftKey();
    return draftKey ? this.drafts.of(draftKey) : undefined;
  });
  /** The message that the next one answers. */
  readonly reply = computed(() => this.draft()?.content().reply);
  /** The threads that are being started, by the id of the message that each is about. */
  private readonly starts = new Map<string, Promise<string | undefined>>();
  /** The answer takes so long that the composer shows that it is still sending. */
  readonly takesLong = takesLong(computed(() => this.draft()?.isWaiting ?? false));

  constructor() {
    effect(() => {
      const draftKey = this.shown.draftKey();
      if (draftKey) {
        untracked(() => this.recover(draftKey));
      }
    });
    effect(() => this.dropArrived());
    effect(() => {
      const [draft, parentChatId] = [this.draft(), this.shown.parentChannelId()];
      if (draft?.chatId === this.shown.parentMessageId()) {
        untracked(() => draft.change({ parentChatId }));
      }
    });
  }

  private dropArrived(): void {
    const [draft, messages, userId] = [this.draft(), this.shown.messages(), this.senders.current().userId];
    const awaited = this.returned().flatMap(({ draft: its, outgoing }) =>
      its === draft && outgoing.after !== undefined
        ? [{ userId, body: textBody(outgoing.text), after: outgoing.after, outgoing }]
        : [],
    );
    const missing = missingOf(awaited, messages);
    const arrived = awaited.filter((one) => !missing.includes(one) && !this.dropped.has(one.outgoing));
    untracked(() => {
      arrived.forEach(({ outgoing }) => {
        this.dropped.add(outgoing);
        draft?.dropReturned(outgoing);
      });
      // The texts are forgotten only together: until then each accounts for one of several equal messages.
      if (awaited.length > 0 && missing.length === 0) {
        this.returned.update((all) => all.filter((one) => one.draft !== draft));
      }
    });
  }

  answer(reply: ReplyContext | undefined): void {
    this.chats.saveReplyDraft(this.shown.draftKey(), reply);
  }

  async send(chatId: string, text: string, { isForced, meant }: SendingOptions = {}): Promise<void> {
    const draft = this.drafts.of(chatId);
    const outgoing = { ...draft.takeOut(text, meant), after: this.chats.newestKnownTime(chatId) };
    await this.leaving.during(this.orGiveBack(draft, outgoing, () => this.post(draft, outgoing, isForced)));
  }

  /** Starts a thread with its first message. What is sent before it exists follows into it. */
  createThread(
    thread: Omit<ThreadStart, 'initialMessage'>,
    text: string,
    options?: SendingOptions,
  ): Promise<void> {
    return this.leaving.during(this.startThread(thread, text, options));
  }

  private async startThread(
    { parentChannelId, parentMessageId, name }: Omit<ThreadStart, 'initialMessage'>,
    text: string,
    { isForced, meant }: SendingOptions = {},
  ): Promise<void> {
    if (!parentChannelId) {
      return;
    }
    const asSender = this.senders.fixed();
    const draft = this.drafts.of(parentMessageId);
    const outgoing = draft.takeOut(text, meant);
    const running = this.starts.get(parentMessageId);
    // A reply and enclosures need the thread to exist, so only plain text can go out with its creation.
    const followsLater = running ?? outgoing.reply ?? outgoing.enclosures;
    const thread = {
      parentChannelId,
      parentMessageId,
      name,
      ...(!followsLater && {
        initialMessage: { body: textBody(text) },
        ...(isForced && { forceMessageNotification: true }),
      }),
    };
    const start = running ?? this.chats.createThread(thread, outgoing.isSentAgain);
    this.starts.set(parentMessageId, start);
    const threadId = await this.orGiveBack(draft, outgoing, () => start);
    if (threadId && followsLater) {
      const inThread = this.drafts.besides(draft, threadId);
      await this.orGiveBack(inThread, outgoing, () =>
        asSender(() => this.post(inThread, outgoing, isForced)),
      );
    }
    if (!running) {
      if (threadId) {
        await this.goToThread(threadId, parentMessageId, draft);
      }
      this.starts.delete(parentMessageId);
    }
  }

  /**
   * Moves what was written for the new thread into its draft and opens the thread, unless the person has
   * left.
   */
  async goToThread(
    threadId: string,
    parentMessageId = this.shown.parentMessageId(),
    draft = this.drafts.of(parentMessageId),
  ): Promise<void> {
    if (!this.lifetime.destroyed && this.shown.draftKey() === parentMessageId) {
      await this.context.openThread(threadId);
      // The former view has taken its composer along. Rendering now puts the next one in place before another
      // key comes.
      this.app.tick();
    }
    if (!draft.isEmpty) {
      draft.moveTo(this.drafts.besides(draft, threadId));
      this.app.tick();
    }
  }

  private async post(draft: ChatDraft, outgoing: OutgoingText, forceNotification = false): Promise<void> {
    const { chatId } = draft;
    const { isSentAgain } = outgoing;
    const asSender = this.senders.fixed();
    const { answer } = await draft.inTurn(async (former) => {
      const [message] = await Promise.all([this.messages.of(outgoing, chatId), former]);
      // Not awaited here: the next message may leave before this one is answered.
      return {
        answer: asSender(() => this.chats.postMessage({ chatId, isSentAgain, message, forceNotification })),
      };
    });
    await answer;
  }

  private async orGiveBack<Result>(
    draft: ChatDraft,
    outgoing: OutgoingText,
    request: () => Promise<Result>,
  ): Promise<Result | undefined> {
    const answered = draft.sends(outgoing);
    try {
      return await request();
    } catch {
      // A toast has reported the failure. Rendering now puts the text back before another key could replace
      // it.
      draft.giveBack(outgoing);
      this.returned.update((all) => [...all, { draft, outgoing }]);
      this.app.tick();
      return undefined;
    } finally {
      answered();
    }
  }

  /** Gives back texts that an earlier page had sent without an answer, as far as they haven't arrived. */
  private recover(chatId: string): void {
    const draft = this.drafts.of(chatId);
    const asSender = this.senders.fixed();
    let last: Promise<unknown> = Promise.resolve();
    for (const outgoing of draft.takeLeftBehind()) {
      const { after } = outgoing;
      const former = last;
      last = this.orGiveBack(draft, outgoing, async () => {
        await former;
        const { body } = await this.messages.of(outgoing, chatId);
        if (after === undefined || !(await asSender(() => this.chats.hasArrived(chatId, body, after)))) {
          throw new Error('It never arrived.');
        }
      });
    }
  }
}
