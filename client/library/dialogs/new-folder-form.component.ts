import {
  Component,
  ElementRef,
  afterRenderEffect,
  computed,
  inject,
  input,
  output,
  signal,
} from '@angular/core';

import { EventUtils } from '@client/core/utils/event-utils';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { LIBRARY_NAME_MAX_LENGTH } from '@common/library/library-rules';

import { FolderChoice } from '../folder-choice/folder-choice';
import { libraryNameErrorText, refusedNameText, validateLibraryName } from '../names/library-names';
import { OrgLibraryFacade } from '../state/org-library.facade';

/** Creates a folder inside the one that is chosen in a tree. */
@Component({
  selector: 'halvio-new-folder-form',
  imports: [ButtonComponent, FocusOnShowDirective, InputFieldDirective],
  template: `
    <form autocomplete="off" (submit)="$event.preventDefault(); create()">
      <label for="library-new-folder">New folder in {{ parent()?.name }}</label>
      <input
        #field
        id="library-new-folder"
        type="text"
        vynFocusOnShow
        [class.error]="!!error()"
        [attr.aria-describedby]="error() ? 'library-new-folder-error' : null"
        [attr.aria-invalid]="!!error()"
        [attr.maxlength]="longest"
        [readOnly]="isSaving()"
        [value]="name()"
        (input)="change(field.value)"
        (keydown.escape)="cancel($event)"
      />
      @if (error(); as text) {
        <p id="library-new-folder-error" class="input-error" role="alert">{{ text }}</p>
      }
      <div class="buttons">
        <button class="vyn-button vyn-secondary small-button" (click)="cancelled.emit()">Cancel</button>
        <button class="vyn-button vyn-primary small-button" type="submit" [disabled]="isSaving()">
          Create
        </button>
      </div>
    </form>
  `,
  styles: `
    :host {
      display: block;
    }

    input {
      margin-top: 4px;
    }

    p {
      margin-bottom: 0;
    }

    .buttons {
      display: flex;
      gap: 8px;
      justify-content: flex-end;
      margin-top: 8px;
    }
  `,
})
export class NewFolderFormComponent {
  readonly choice = input.required<FolderChoice>();
  /** The id of the new folder, if the service has told it. */
  readonly created = output<string | undefined>();
  readonly cancelled = output();

  private readonly library = inject(OrgLibraryFacade);
  protected readonly longest = LIBRARY_NAME_MAX_LENGTH;
  protected readonly parent = computed(() => this.choice().selected());
  protected readonly name = signal('');
  protected readonly error = signal<string | undefined>(undefined);
  protected readonly isSaving = signal(false);

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // Scrolls to the end of the form and the reason for a refusal, which a dialog in a low window would hide.
    afterRenderEffect(() => {
      this.error();
      host.scrollIntoView({ block: 'nearest' });
    });
  }

  protected change(name: string): void {
    this.name.set(name);
    this.error.set(undefined);
  }

  /** Closes only the form, and not the dialog around it. */
  protected cancel(event: Event): void {
    if (!EventUtils.isComposing(event as KeyboardEvent)) {
      EventUtils.preventBubble(event);
      this.cancelled.emit();
    }
  }

  protected async create(): Promise<void> {
    const name = this.name().trim();
    const parentId = this.parent()?.id ?? null;
    const siblings = (this.choice().folders() ?? []).filter(
      ({ parentFolderId }) => (parentFolderId ?? null) === parentId,
    );
    const problem = validateLibraryName(name, { folders: siblings, files: [] });
    if (problem) {
      this.error.set(libraryNameErrorText(problem, name));
    }
    if (problem || this.isSaving()) {
      return;
    }
    this.isSaving.set(true);
    try {
      this.created.emit(await this.library.createFolder(name, parentId));
    } catch (error) {
      this.error.set(refusedNameText(error, name));
    } finally {
      this.isSaving.set(false);
    }
  }
}
