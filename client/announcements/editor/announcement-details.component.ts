import {
  Component,
  DOCUMENT,
  ElementRef,
  Injector,
  afterNextRender,
  computed,
  effect,
  inject,
  input,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { FormsModule } from '@angular/forms';
import { MatTooltip } from '@angular/material/tooltip';

import { TiptapMessageInputComponent } from '@client/chat/composer/tiptap-message-input.component';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { moveFocus } from '@client/core/utils/web/move-focus';
import { DragPath } from '@client/core/window/drag-path';
import { FileDropzoneComponent } from '@client/files/composer/file-dropzone.component';
import { filesIn } from '@client/files/composer/offered-files';
import { ProgressBarComponent } from '@client/files/composer/progress-bar.component';
import { ANNOUNCEMENT } from '@client/files/uploads/file-uploads';
import { AdminNavigation } from '@client/orgs/admin/admin-navigation';
import { AdminNavAliases } from '@client/orgs/admin/admin-pages';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { Arrow_Left, Delete_Outline, Send_Outline } from '@client/ui-kit/icons';

import { AnnouncementEdits } from './announcement-edits';
import { AnnouncementFiles } from './announcement-files';

/** The editor of an announcement, from its first word until it goes out to everybody, and after that. */
@Component({
  selector: 'halvio-announcement-details',
  imports: [
    ButtonComponent,
    ButtonNameDirective,
    FileDropzoneComponent,
    FocusOnShowDirective,
    FormsModule,
    InputFieldDirective,
    MatTooltip,
    ProgressBarComponent,
    TiptapMessageInputComponent,
  ],
  templateUrl: './announcement-details.component.html',
  styleUrl: './announcement-details.component.scss',
})
export class AnnouncementDetailsComponent {
  readonly rightSideBuffer = input.required<number>();
  /** None for a new announcement. */
  readonly announcementId = input<string>();

  private readonly store = inject(HalvioFacade);
  private readonly edits = inject(AnnouncementEdits);
  private readonly dialogs = inject(DialogService);
  private readonly navigation = inject(AdminNavigation);
  private readonly document = inject(DOCUMENT);
  private readonly injector = inject(Injector);
  private readonly dragPath = inject(DragPath);
  private readonly composer = viewChild.required(TiptapMessageInputComponent);
  private readonly backButton = viewChild.required<unknown, ElementRef<HTMLElement>>('back', {
    read: ElementRef,
  });
  protected readonly icons = { Arrow_Left, Delete_Outline, Send_Outline };
  protected readonly uploads = ANNOUNCEMENT;

  private readonly saved = computed(() => this.store.announcementMap().get(this.announcementId() ?? ''));
  protected readonly edit = computed(() => this.edits.of(this.announcementId(), untracked(this.saved)));
  protected readonly files = new AnnouncementFiles(this.edit);
  /** Read once by the composer. */
  protected readonly firstText = computed(() => untracked(this.edit().written).text);
  protected readonly status = computed(() => this.saved()?.status);
  protected readonly heading = computed(() =>
    this.announcementId() ? (this.saved()?.name ?? 'Edit Announcement') : 'New Announcement',
  );

  protected readonly isSaving = signal(false);
  protected readonly isDeleting = signal(false);
  protected readonly isHovered = signal(false);
  private readonly isReady = computed(
    () => !this.isSaving() && !this.isDeleting() && !this.files.isUploading() && this.edit().isComplete(),
  );
  protected readonly canSave = computed(
    () => this.isReady() && (!this.announcementId() || this.edit().hasChanged()),
  );
  protected readonly canPublish = computed(() => this.isReady() && Boolean(this.announcementId()));
  protected readonly saveLabel = computed(() => {
    if (this.isSaving()) {
      return 'Saving...';
    }
    const label = this.announcementId() ? 'Save Changes' : 'Save as Draft';
    return this.isDeleting() ? 'Deleting...' : label;
  });

  constructor() {
    effect(() => {
      const saved = this.saved();
      if (saved) {
        untracked(() => this.edit().follow(saved));
      }
    });
    effect(() => {
      const text = this.edit().newText();
      if (text !== undefined) {
        untracked(() => this.composer().setSerializedContent(text));
      }
    });
  }

  protected goBack(): void {
    this.navigation.goTo(AdminNavAliases.Announcements);
  }

  protected hover(event: DragEvent): void {
    if (event.dataTransfer?.types.includes('Files') && !this.files.whyDisabled()) {
      event.preventDefault();
      this.isHovered.set(true);
    }
  }

  protected leave(event: DragEvent): void {
    if (this.dragPath.hasLeft(event)) {
      this.isHovered.set(false);
    }
  }

  protected drop(event: DragEvent): void {
    if (this.isHovered() && event.dataTransfer) {
      event.preventDefault();
      this.isHovered.set(false);
      void this.files.add(filesIn(event.dataTransfer));
    }
  }

  protected async save(): Promise<void> {
    await this.busy(this.isSaving, () => this.write());
  }

  protected publish(): void {
    const message =
      'Are you sure you want to publish this announcement? It will be sent to all users and cannot be unpublished.';
    void this.dialogs.confirm(
      { title: 'Publish Announcement', message, primaryButton: 'Publish' },
      () =>
        void this.busy(this.isSaving, async () => {
          // Saves changes first, so that everybody gets what is on the screen, or nothing.
          if (this.edit().hasChanged()) {
            await this.write();
          }
          await this.store.publishAnnouncement(this.announcementId() ?? '');
        }),
    );
  }

  protected delete(): void {
    const id = this.announcementId() ?? '';
    const message = 'Are you sure you want to delete this announcement? This action cannot be undone.';
    void this.dialogs.confirm(
      { title: 'Delete Announcement', message, dangerButton: 'Delete' },
      () =>
        void this.busy(this.isDeleting, async () => {
          await this.store.deleteAnnouncement(id);
          this.edits.forget(id);
          this.goBack();
        }),
    );
  }

  private async write(): Promise<void> {
    const id = this.announcementId();
    const request = this.edit().toRequest();
    if (id) {
      await this.store.updateAnnouncement(id, request);
      return;
    }
    const announcementId = await this.store.createAnnouncement(request);
    this.edits.saveAs(announcementId);
    this.navigation.goTo(AdminNavAliases.AnnouncementDetails, { announcementId });
  }

  /** The store has told of a failure, and what was written stays. */
  private async busy(flag: typeof this.isSaving, work: () => Promise<void>): Promise<void> {
    const pressed = this.document.activeElement as HTMLElement;
    flag.set(true);
    await work().catch(() => undefined);
    flag.set(false);
    // The pressed button was disabled meanwhile. It may still be, or be gone.
    const places = [pressed, this.backButton().nativeElement];
    afterNextRender(() => places.forEach((place) => moveFocus(place)), { injector: this.injector });
  }
}
