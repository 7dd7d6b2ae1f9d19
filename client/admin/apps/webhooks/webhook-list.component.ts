import {
  Component,
  TemplateRef,
  computed,
  effect,
  inject,
  input,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { ChannelIconComponent } from '@client/chat/icons/channel-icon.component';
import { Copies } from '@client/core/feedback/copies';
import { sortByText } from '@client/core/utils/sorting';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { Check_Small, Copy_Outline, Delete_Duotone, Link, Prohibit_Duotone } from '@client/ui-kit/icons';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { TableConfig, TableSort } from '@client/ui-kit/table/table-config';
import { TableComponent } from '@client/ui-kit/table/table.component';
import { Webhook } from '@common/protocol/integration-records';
import { Integration } from '@common/protocol/org-records';

import { WebhooksFacade } from '../state/webhooks.facade';
import { WebhookDialogComponent, WebhookDialogData } from './webhook-dialog.component';
import { webhookTargets } from './webhook-targets';
import { webhookUrls } from './webhook-url';

interface WebhookRow extends Webhook {
  readonly url: string;
  /** Empty for a chat that this admin can't see. */
  readonly channelName: string;
}

/** The webhooks of one app: where they post, and whether they are on. */
@Component({
  selector: 'halvio-webhook-list',
  imports: [
    ButtonComponent,
    ButtonNameDirective,
    ChannelIconComponent,
    MatTooltip,
    TableComponent,
    TooltipIfClippedDirective,
  ],
  templateUrl: './webhook-list.component.html',
  styleUrl: './webhook-list.component.scss',
})
export class WebhookListComponent {
  readonly integration = input.required<Integration>();
  readonly rightSideBuffer = input.required<number>();

  private readonly webhooks = inject(WebhooksFacade);
  private readonly dialogs = inject(DialogService);
  private readonly urlOf = webhookUrls();
  protected readonly targets = webhookTargets().chats;
  protected readonly copies = new Copies();
  protected readonly icons = { Check_Small, Copy_Outline };

  private readonly appId = computed(() => this.integration().id);
  protected readonly status = computed(() => this.webhooks.status(this.appId()));
  protected readonly sort = signal<TableSort>({ sortProperty: 'name', sortDirection: 'asc' });
  protected readonly rows = computed((): readonly WebhookRow[] => {
    const { sortProperty, sortDirection } = this.sort();
    const rows = this.webhooks.webhooksOf(this.appId()).map((webhook) => ({
      ...webhook,
      url: this.urlOf(webhook.id),
      channelName: this.targets().get(webhook.targetId)?.name ?? '',
    }));
    return sortByText(rows, sortProperty as keyof WebhookRow, sortDirection === 'desc', 'id');
  });

  private readonly chatCell = viewChild.required<TemplateRef<{ $implicit: WebhookRow }>>('chatCell');
  private readonly urlCell = viewChild.required<TemplateRef<{ $implicit: WebhookRow }>>('urlCell');

  protected readonly table = computed((): TableConfig<WebhookRow> => ({
    items: this.rows(),
    showHeader: true,
    trackBy: (_, { id }) => id,
    ...this.sort(),
    itemClick: (_, row) => this.edit(row),
    zeroState: {
      icon: Link,
      title: 'No webhooks',
      description: 'Add a webhook to start receiving messages from external systems.',
    },
    columns: [
      { name: 'name', label: 'Name', sortable: true },
      {
        name: 'channelName',
        label: 'Channel',
        sortable: true,
        width: '20%',
        customTemplate: this.chatCell(),
      },
      { name: 'url', label: 'Webhook URL', sortable: true, width: '30%', customTemplate: this.urlCell() },
      { name: 'status', label: 'Status', sortable: true, width: '10%' },
      {
        width: '44px',
        actions: [
          {
            name: 'toggleStatus',
            label: ({ status }) => (status === 'Enabled' ? 'Disable' : 'Enable'),
            icon: Prohibit_Duotone,
          },
          { name: 'delete', label: 'Delete', icon: Delete_Duotone },
        ],
      },
    ],
  }));

  constructor() {
    effect((onCleanup) => {
      const appId = this.appId();
      untracked(() => {
        this.webhooks.shownAppId.set(appId);
        void this.webhooks.loadWebhooks(appId);
      });
      onCleanup(() => this.webhooks.shownAppId.set(undefined));
    });
  }

  protected reload(): void {
    void this.webhooks.loadWebhooks(this.appId());
  }

  protected add(): void {
    this.open({ integrationId: this.appId(), mode: 'create' });
  }

  protected act(action: string, row: WebhookRow): void {
    if (action === 'delete') {
      void this.dialogs.confirm(
        {
          title: 'Delete Webhook',
          message: `Are you sure you want to delete "${row.name}"? This action cannot be undone.`,
          dangerButton: 'Delete',
        },
        () => ignoringFailure(this.webhooks.deleteWebhook(this.appId(), row.id)),
      );
    } else if (row.status === 'Enabled') {
      void this.dialogs.confirm(
        {
          title: 'Disable Webhook',
          message: `Are you sure you want to disable "${row.name}"? It will stop receiving messages.`,
          dangerButton: 'Disable',
        },
        () => this.switch(row, 'Disabled'),
      );
    } else {
      this.switch(row, 'Enabled');
    }
  }

  private edit(webhook: WebhookRow): void {
    this.open({ integrationId: this.appId(), mode: 'edit', webhook });
  }

  private open(data: WebhookDialogData): void {
    void this.dialogs.open(WebhookDialogComponent, { width: '500px', data });
  }

  private switch({ id }: WebhookRow, status: Webhook['status']): void {
    ignoringFailure(this.webhooks.updateWebhook(this.appId(), id, { status }));
  }
}

/** A toast has told of it. */
const ignoringFailure = (deed: Promise<void>): void => void deed.catch(() => undefined);
