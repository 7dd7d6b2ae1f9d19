import { Component, TemplateRef, computed, inject, input, signal, viewChild } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { BasePageComponent } from '@client/core/facade/base-page.component';
import { AdminNavigation } from '@client/orgs/admin/admin-navigation';
import { AdminNavAliases } from '@client/orgs/admin/admin-pages';
import { AvatarComponent } from '@client/ui-kit/avatar/avatar.component';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { Add_Fill, Bullhorn_Fill, Delete_Outline, IconComponent } from '@client/ui-kit/icons';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { TimeCellComponent } from '@client/ui-kit/table/cells/time-cell.component';
import { TableConfig, TableSort } from '@client/ui-kit/table/table-config';
import { TableComponent } from '@client/ui-kit/table/table.component';

import { AnnouncementEdits } from '../editor/announcement-edits';
import { AnnouncementRow, sortedRows } from './announcement-rows';

/** The page of the admin panel with all announcements, drafts included. */
@Component({
  selector: 'halvio-announcements-list',
  imports: [
    AvatarComponent,
    ButtonComponent,
    IconComponent,
    MatTooltip,
    TableComponent,
    TimeCellComponent,
    TooltipIfClippedDirective,
  ],
  templateUrl: './announcements-list.component.html',
  styleUrl: './announcements-list.component.scss',
})
export class AnnouncementsListComponent extends BasePageComponent {
  readonly rightSideBuffer = input.required<number>();

  private readonly store = inject(HalvioFacade);
  private readonly edits = inject(AnnouncementEdits);
  private readonly dialogs = inject(DialogService);
  private readonly navigation = inject(AdminNavigation);
  private readonly status = viewChild.required<TemplateRef<{ $implicit: AnnouncementRow }>>('status');
  private readonly author = viewChild.required<TemplateRef<{ $implicit: AnnouncementRow }>>('author');
  protected readonly icons = { Add_Fill, Bullhorn_Fill };

  protected readonly listStatus = this.store.announcementsStatus;
  protected readonly sort = signal<TableSort>({ sortProperty: 'publishedDateTime', sortDirection: 'desc' });
  protected readonly rows = computed(() => sortedRows(this.store.announcements(), this.sort()));
  private readonly columns = computed((): TableConfig<AnnouncementRow>['columns'] => [
    { name: 'name', label: 'Name', sortable: true },
    {
      name: 'publishedDateTime',
      label: 'Published',
      width: '25%',
      sortable: true,
      customTemplate: this.status(),
    },
    {
      name: 'createdByName',
      label: 'Created By',
      width: '25%',
      sortable: true,
      customTemplate: this.author(),
    },
    { width: '44px', actions: [{ name: 'delete', label: 'Delete Announcement', icon: Delete_Outline }] },
  ]);
  protected readonly tableConfig = computed((): TableConfig<AnnouncementRow> => ({
    ...this.sort(),
    items: this.rows(),
    columns: this.columns(),
    showHeader: true,
    trackBy: (_, { id }) => id,
    itemClick: (_, { id }) => this.open(id),
    zeroState: {
      icon: Bullhorn_Fill,
      title: 'No announcements yet',
      description: 'Create your first announcement to get started',
    },
  }));

  protected override initializePageData(): void {
    void this.store.loadAllAnnouncements();
  }

  protected open(announcementId?: string): void {
    this.navigation.goTo(AdminNavAliases.AnnouncementDetails, { announcementId });
  }

  protected confirmDeleteAnnouncement({ id, name }: AnnouncementRow): void {
    void this.dialogs.confirm(
      {
        title: 'Delete Announcement',
        message: `Are you sure you want to delete "${name}"?`,
        dangerButton: 'Delete',
      },
      () =>
        void this.store.deleteAnnouncement(id).then(
          () => this.edits.forget(id),
          // The store has told of the failure.
          () => undefined,
        ),
    );
  }
}
