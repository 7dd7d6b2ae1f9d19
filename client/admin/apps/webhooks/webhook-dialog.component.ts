/*
 * Holds the form for one webhook, filled from the dialog data when editing. `save` is the way in
 * for both cases: it checks `canSave`, marks the form as busy and then creates or updates through
 * `WebhooksFacade`. After a creation the dialog stays open to show the new address, while an
 * update closes it. A failure leaves the dialog open with its fields as they were.
 */
import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';

import { ChannelIconComponent } from '@client/chat/icons/channel-icon.component';
import { SpaceIconComponent } from '@client/chat/icons/space-icon.component';
import { Copies } from '@client/core/feedback/copies';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { CopyBoxComponent } from '@client/ui-kit/copy-box/copy-box.component';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { SelectComponent } from '@client/ui-kit/select/select.component';
import { Webhook, WebhookChanges } from '@common/protocol/integration-records';

import { WebhooksFacade } from '../state/webhooks.facade';
import { webhookTargets } from './webhook-targets';
import { webhookUrls } from './webhook-url';

/**
 * `mode` decides the texts and the check for an unseen chat, but `save` goes by whether `webhook`
 * is present. Callers have to pass the two in agreement: 'edit' with a webhook, 'create' without.
 */
export interface WebhookDialogData {
  readonly integrationId: string;
  readonly mode: 'create' | 'edit';
  readonly webhook?: Webhook;
}

/** Creates a webhook and shows its address, or changes one. */
@Component({
  selector: 'halvio-webhook-dialog',
  imports: [
    ButtonComponent,
    ChannelIconComponent,
    CopyBoxComponent,
    DialogComponent,
    FocusOnShowDirective,
    FormsModule,
    InputFieldDirective,
    SelectComponent,
    SpaceIconComponent,
  ],
  templateUrl: './webhook-dialog.component.html',
  styleUrl: './webhook-dialog.component.scss',
})
export class WebhookDialogComponent {
  protected readonly data = inject<WebhookDialogData>(MAT_DIALOG_DATA);
  protected readonly dialog = inject<MatDialogRef<unknown>>(MatDialogRef);
  private readonly webhooks = inject(WebhooksFacade);
  private readonly urlOf = webhookUrls();
  private readonly targets = webhookTargets();
  protected readonly copies = new Copies();

  /**
   * Looked up once, when the dialog opens. It is undefined for a new webhook and for a chat
   * missing from `chats`.
   */
  private readonly target = this.targets.chats().get(this.data.webhook?.targetId ?? '');
  protected readonly name = signal(this.data.webhook?.name ?? '');
  protected readonly description = signal(this.data.webhook?.description ?? '');
  protected readonly spaceId = signal(this.target?.spaceId ?? null);
  /** The chosen chat. It is dropped with another space, which has other chats. */
  protected readonly channelId = linkedSignal<string | null, string | null>({
    source: this.spaceId,
    // There is no previous value on the first run, so the webhook's own chat is chosen. After that
    // each change of space gives null: going from s1 to s2 and back to s1 doesn't bring the first
    // chat back.
    computation: (_, previous) => (previous ? null : (this.target?.id ?? null)),
  });
  /** Whether the webhook posts into a chat that this admin can't see. It stays there unless they choose another. */
  protected readonly isOutOfReach = signal(this.data.mode === 'edit' && !this.target);

  protected readonly spaces = this.targets.spaces;
  protected readonly channels = computed(() => this.targets.chatsIn(this.spaceId()));
  protected readonly isSaving = signal(false);
  protected readonly newUrl = signal<string | undefined>(undefined);
  /**
   * An unseen chat needs no choice, since the webhook can stay where it is. Otherwise a chat must
   * be chosen.
   */
  protected readonly canSave = computed(
    () => this.name() !== '' && (this.isOutOfReach() || this.channelId() !== null) && !this.isSaving(),
  );

  /**
   * `newUrl` comes first, as the mode is still 'create' once the address is shown.
   */
  protected readonly title = computed(() =>
    this.newUrl() ? 'Webhook Created' : this.data.mode === 'edit' ? 'Edit Webhook' : 'Add Webhook',
  );
  protected readonly button = computed(() => {
    const [idle, busy] = this.data.mode === 'edit' ? ['Save', 'Saving...'] : ['Create', 'Creating...'];
    return this.isSaving() ? busy : idle;
  });

  protected async save(): Promise<void> {
    if (!this.canSave()) {
      return;
    }
    // Makes `canSave` false, so a second call during the request returns early and can't create a
    // second webhook.
    this.isSaving.set(true);
    try {
      await (this.data.webhook ? this.update(this.data.webhook) : this.create());
    } catch {
      // A toast has told why. What was typed is still there.
    } finally {
      // Also needed after a failure, or the form could not be sent again.
      this.isSaving.set(false);
    }
  }

  private async create(): Promise<void> {
    // With `isOutOfReach` false, `canSave` has already required a chat, and the empty fallback
    // merely satisfies the type.
    const id = await this.webhooks.createWebhook(this.data.integrationId, {
      ...this.texts(),
      targetType: 'Channel',
      targetId: this.channelId() ?? '',
      action: 'PostMessage',
    });
    // The address is built from the id. Without an id there is none to show, so the dialog closes.
    if (id) {
      this.newUrl.set(this.urlOf(id));
    } else {
      this.dialog.close();
    }
  }

  private async update(webhook: Webhook): Promise<void> {
    // Undefined means that the target isn't sent at all, so a webhook in an unseen chat isn't
    // moved by a change of its name.
    const targetId = this.isOutOfReach() ? undefined : (this.channelId() ?? undefined);
    const changes: WebhookChanges = {
      ...this.texts(),
      ...(targetId && { targetType: 'Channel', targetId }),
    };
    // A missing description is compared as an empty text, as the field started with one. Otherwise
    // an untouched form would count as changed.
    const isChanged =
      this.name() !== webhook.name ||
      this.description() !== (webhook.description ?? '') ||
      (targetId !== undefined && targetId !== webhook.targetId);
    if (isChanged) {
      await this.webhooks.updateWebhook(this.data.integrationId, webhook.id, changes);
    }
    // Reached without a request if nothing has changed. If the update is rejected, this line is
    // skipped and the dialog stays.
    this.dialog.close();
  }

  private texts() {
    const description = this.description();
    return { name: this.name(), ...(description && { description }) };
  }
}
