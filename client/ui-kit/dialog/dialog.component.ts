import {
  Component,
  ElementRef,
  TemplateRef,
  computed,
  effect,
  inject,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';

import { Icon } from '../icons/icon';
import { ClosingAction } from './closing-action';
import { DialogData, withDefaults } from './dialog-data';
import { DialogFooterComponent } from './dialog-footer.component';
import { DialogHeaderComponent } from './dialog-header.component';

/** The frame of every dialog: header, body and button row. Confirmations consist of it alone. */
@Component({
  selector: 'vyn-dialog',
  imports: [DialogFooterComponent, DialogHeaderComponent],
  templateUrl: './dialog.component.html',
  styleUrl: './dialog.component.scss',
})
export class DialogComponent {
  readonly mainTitle = input<string>();
  readonly subTitle = input<string>();
  readonly icon = input<Icon | TemplateRef<unknown>>();
  readonly rightHeaderConent = input<TemplateRef<unknown>>();
  readonly showCloseButton = input(false);
  /** Buttons emit their event instead of closing the dialog. */
  readonly customButtonHandlers = input(false);
  /** Runs when the main button is pressed, which shows that it runs. "Cancel" closes the dialog by itself. */
  readonly action = input<ClosingAction>();
  readonly primaryButtonName = input<string>();
  readonly secondaryButtonName = input<string>();
  readonly tertiaryButtonName = input<string>();
  readonly dangerButtonName = input<string>();
  readonly primaryButtonDisabled = input(false);
  readonly secondaryButtonDisabled = input(false);
  readonly tertiaryButtonDisabled = input(false);
  readonly dangerButtonDisabled = input(false);
  readonly primaryButtonLoading = input(false);
  readonly hideFooter = input(false);
  /** The greatest height of the content in pixels. */
  readonly contentMaxHeight = input<number>();
  readonly showHeaderBorder = input(false);
  /** Whether the content brings its own horizontal padding. */
  readonly customBodyPadding = input(false);

  readonly primaryButtonClicked = output();
  readonly secondaryButtonClicked = output();
  readonly tertiaryButtonClicked = output();
  readonly dangerButtonClicked = output();
  private readonly clicks = {
    primary: this.primaryButtonClicked,
    secondary: this.secondaryButtonClicked,
    tertiary: this.tertiaryButtonClicked,
    danger: this.dangerButtonClicked,
  };

  private readonly handle = inject<MatDialogRef<unknown>>(MatDialogRef, { optional: true });
  readonly data = withDefaults(inject<DialogData>(MAT_DIALOG_DATA, { optional: true }));

  protected readonly isOrdinary = !(
    this.data.isSpotlight ||
    this.data.isBAM ||
    this.data.isFullPage ||
    this.data.isPreview
  );
  private readonly alwaysDismisses = !!(this.data.allowDismiss || this.data.isBAM || this.data.isFullPage);

  protected readonly title = computed(() => this.data.title || this.mainTitle());
  protected readonly showsHeader = computed(() => !!this.title() || this.alwaysDismisses);
  protected readonly showsClose = computed(() => this.alwaysDismisses || this.showCloseButton());
  protected readonly showsFooter = computed(
    () =>
      !(this.data.isFullPage || this.data.isBAM || this.data.isPreview || this.hideFooter()) &&
      !!(
        this.data.primaryButton ||
        this.data.dangerButton ||
        this.data.secondaryButton ||
        this.data.tertiaryButton
      ),
  );

  /** True while the end of the content is out of sight, which a line above the buttons shows. */
  protected readonly hasMoreBelow = signal(false);
  private readonly end = viewChild<ElementRef<HTMLElement>>('end');

  constructor() {
    effect((onCleanup) => {
      const end = this.end()?.nativeElement;
      if (end) {
        const observer = new IntersectionObserver(
          ([entry]) => this.hasMoreBelow.set(entry?.isIntersecting === false),
          { root: end.parentElement },
        );
        observer.observe(end);
        onCleanup(() => observer.disconnect());
      }
    });
  }

  /** Closes the dialog around the frame. */
  complete(result?: unknown): void {
    this.handle?.close(result);
  }

  protected press(kind: keyof typeof this.clicks): void {
    if (this.action() ? kind !== 'secondary' : this.customButtonHandlers()) {
      this.clicks[kind].emit();
    } else {
      this.complete(kind === 'primary' || kind === 'danger');
    }
  }
}
