import { ComponentPortal, Portal } from '@angular/cdk/portal';
import { Injector, Signal, inputBinding } from '@angular/core';

import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { ChatMessage } from '@common/protocol/chat-records';

import { MessageFormatConverter } from '../../../format/message-format-converter';
import { fullTime } from '../time/full-time';
import { GroupCardComponent } from './group-card.component';
import { HoverCard } from './hover-card';
import { PersonCardComponent } from './person-card.component';
import { TooltipComponent } from './tooltip.component';

/** The message around the names that cards open on. */
export interface NamingMessage {
  readonly message: Signal<ChatMessage>;
  /** Missing for messages without a person behind them. */
  readonly authorId: Signal<string | undefined>;
  readonly dmUserCount: Signal<number | undefined>;
}

const CARDS = 'halvio-user-details-flyout, halvio-user-group-details-flyout';
const NAMES = 'span.mention:not(.mention-channel), .author, .face';

/**
 * Opens the card of whoever the pointer or the keyboard rests on in a message: its author, or a person or group that
 * it mentions. Its time tells the day and the second the same way, and in the desktop app a link its address. The
 * listeners are plain ones, since a pointer on its way crosses hundreds of messages.
 */
export class MessageHoverCards {
  private card: HoverCard | undefined;

  constructor(
    private readonly element: HTMLElement,
    private readonly injector: Injector,
    private readonly source: NamingMessage,
  ) {
    const follow = (event: 'pointerover' | 'focusin', show: 'showAtPointer' | 'show') =>
      element.addEventListener(event, ({ target }) => this.enter(target as Element, show));
    follow('pointerover', 'showAtPointer');
    follow('focusin', 'show');
    element.addEventListener('keydown', (event) => {
      if (event.key === 'Enter' || event.key === ' ') {
        this.press(event);
      }
    });
    // Screen readers press a button by a click without a pointer.
    element.addEventListener('click', (event) => event.detail === 0 && this.press(event));
  }

  /** Leads the keyboard into the card of the name that has the focus. */
  private press(event: Event): void {
    const name = event.target;
    const content = name instanceof HTMLElement && name.matches(NAMES) && this.contentFor(name);
    if (content) {
      event.preventDefault();
      event.stopPropagation();
      this.open().enter(name, content);
    }
  }

  private enter(target: Element, show: 'showAtPointer' | 'show'): void {
    const tip = target.closest<HTMLElement>('time, a');
    const name = target.closest(NAMES);
    const text = tip && this.tipFor(tip);
    const content = name && this.contentFor(name);
    if (text) {
      this.open()[show](tip, () => portal(TooltipComponent, { text }), 'tooltip');
    } else if (content) {
      this.open()[show](name, content);
    }
  }

  private open(): HoverCard {
    this.card ??= this.createCard();
    return this.card;
  }

  private createCard(): HoverCard {
    const card = new HoverCard(this.injector, CARDS);
    const leave = () => card.hide();
    const close = (event: Event) => {
      if (!(event instanceof KeyboardEvent) || event.key === 'Escape') {
        card.close();
      }
    };
    this.element.addEventListener('pointerout', leave);
    this.element.addEventListener('focusout', leave);
    this.element.addEventListener('contextmenu', close);
    this.element.addEventListener('keydown', close);
    return card;
  }

  /** Links have a tooltip only in the desktop app: browsers show by themselves where one leads. */
  private tipFor(element: HTMLElement): string | undefined {
    if (element instanceof HTMLTimeElement) {
      return fullTime(element.dateTime);
    }
    if (!this.injector.get(ElectronServiceBus).isElectronApp || !(element instanceof HTMLAnchorElement)) {
      return undefined;
    }
    return element.classList.contains('mention-channel') ? (element.ariaLabel ?? undefined) : element.href;
  }

  private contentFor(name: Element): (() => Portal<unknown>) | undefined {
    const { message, authorId, dmUserCount } = this.source;
    const { chatId } = message();
    const mentioned = MessageFormatConverter.parseMentionIdFromClassList(name);
    if (mentioned?.kind === 'Group') {
      const label = name.textContent.replace(/^@/, '');
      return () => portal(GroupCardComponent, { groupId: mentioned.id, label, chatId });
    }
    if (name.classList.contains('mention')) {
      return mentioned && (() => portal(PersonCardComponent, { userId: mentioned.id, chatId }));
    }
    const userId = authorId();
    return userId
      ? () => portal(PersonCardComponent, { userId, chatId, dmUserCount: dmUserCount() })
      : undefined;
  }
}

function portal<Component>(
  component: new (...dependencies: never[]) => Component,
  inputs: Readonly<Record<string, unknown>>,
): Portal<unknown> {
  const bindings = Object.entries(inputs).map(([name, value]) => inputBinding(name, () => value));
  return new ComponentPortal(component as new () => Component, null, null, null, bindings);
}
