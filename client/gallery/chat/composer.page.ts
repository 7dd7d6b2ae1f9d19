import { Component, computed, inject, signal, viewChild } from '@angular/core';

import { ComposerEmojiService } from '@client/chat/composer/composer-emoji.service';
import { COMPOSER_DIRECTORY } from '@client/chat/composer/org-composer-directory';
import { TiptapMessageInputComponent } from '@client/chat/composer/tiptap-message-input.component';
import { MessageFormatConverter } from '@client/chat/format/message-format-converter';
import { ChatDraft } from '@client/chat/screen-state/drafts/chat-draft';
import { ServiceBus } from '@client/core/bus/service-bus';
import { Features } from '@client/core/features/features';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { EmojiPanelHostComponent } from '@client/ui-kit/emoji/panel/emoji-panel-host.component';

import { CHANNELS, SampleDirectory } from './composer-people';
import { PEOPLE } from '../people';
import { areDry, stamps } from './stamps';

/** The composer in a small conversation with oneself: what is sent appears above and can be edited. */
@Component({
  selector: 'gallery-composer',
  imports: [ButtonComponent, EmojiPanelHostComponent, TiptapMessageInputComponent],
  providers: [{ provide: COMPOSER_DIRECTORY, useClass: SampleDirectory }, ComposerEmojiService],
  templateUrl: './composer.page.html',
  styleUrl: './composer.page.scss',
})
export class ComposerPage {
  private readonly directory = inject(COMPOSER_DIRECTORY);
  private readonly emoji = inject(ComposerEmojiService);
  private readonly composer = viewChild.required<TiptapMessageInputComponent>('composer');

  protected readonly userIds = PEOPLE.map(({ id }) => id);
  protected readonly channels = CHANNELS;
  protected readonly channel = signal(CHANNELS[0]);
  protected readonly drafts = signal<Readonly<Record<string, string>>>({});
  protected readonly messages = signal<readonly string[]>([]);
  protected readonly edited = signal<number | undefined>(undefined);
  protected readonly repliesTo = signal<string | undefined>(undefined);
  protected readonly guests = signal(0);
  protected readonly keys = signal<readonly string[]>([]);
  protected readonly images = signal<readonly string[]>([]);

  /** Without a draft the composer takes only text. */
  protected readonly draft = signal<ChatDraft | undefined>(undefined);
  protected readonly areDry = areDry;

  protected readonly shown = computed(() =>
    this.messages().map((text) => ({
      text,
      html: MessageFormatConverter.toHtml(text, {
        usersMap: this.directory.people(),
        channelResolutions: this.directory.channelResolutions(),
        emojiLookup: this.emoji.lookup,
      }),
    })),
  );

  constructor() {
    // Has to exist before the event, to get the flags.
    inject(LaunchDarklyFacade);
    inject(Features).use([stamps]);
    inject(ServiceBus).publish('FlagsLoaded', {
      [FeatureFlag.EnableBotIntegrations]: true,
      [FeatureFlag.EnableUserGroups]: true,
      [FeatureFlag.EnableMarkdownTablesAndHeadings]: true,
    });
  }

  protected replyTo(userId: string): void {
    this.repliesTo.set(userId);
    this.composer().setFocus();
  }

  protected takeStamps(): void {
    this.draft.set(new ChatDraft('gallery', undefined, () => undefined));
  }

  protected keepDraft(text: string): void {
    this.drafts.update((drafts) => ({ ...drafts, [this.channel()?.id ?? '']: text }));
  }

  protected send(text: string): void {
    const enclosed = this.draft()?.takeOut().enclosures ?? [];
    this.messages.update((messages) => [
      ...messages,
      [text, ...enclosed.map(({ content }) => content)].join(''),
    ]);
    this.composer().clearText();
    this.repliesTo.set(undefined);
  }

  protected save(index: number, text: string): void {
    this.messages.update((messages) => messages.map((old, position) => (position === index ? text : old)));
    this.edited.set(undefined);
  }

  protected tellKey(key: string): void {
    this.keys.update((keys) => [...keys, key]);
  }

  protected tellImages(files: readonly File[]): void {
    this.images.update((images) => [...images, ...files.map(({ name }) => name)]);
  }
}
