/*
 * Shows trending or searched GIFs in a dialog, lets the user mark one by keyboard, and completes
 * the dialog with the chosen one. The lists live in the facade; this component holds only the mark
 * and the typing timer. Typed text reaches the facade after a pause, or at once with Enter.
 * Scrolling and moving the mark both ask for further pages. Each new or cleared search puts the
 * mark back on the first GIF.
 */
import {
  Component,
  DestroyRef,
  ElementRef,
  afterNextRender,
  computed,
  inject,
  signal,
  viewChild,
} from '@angular/core';
import { MAT_DIALOG_DATA } from '@angular/material/dialog';

import { EventUtils } from '@client/core/utils/event-utils';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { Search } from '@client/ui-kit/icons';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';
import { ThemeService } from '@client/ui-kit/theme/theme.service';

import { GifTileComponent } from './gif-tile.component';
import { GiphyFacade } from './giphy.facade';

const TYPING_PAUSE_MS = 300;
/** The distance from the end of the grid at which the next page is asked for. */
const NEAR_END = 200;
const USUAL_COLUMNS = 3;
const ATTRIBUTION = 'assets/images/giphy/small/';

/** Searches GIFs, and closes with the one that was chosen. The arrow keys walk the grid from the search field. */
@Component({
  selector: 'halvio-giphy-dialog',
  imports: [DialogComponent, GifTileComponent, InputFieldDirective, LoadStateComponent],
  templateUrl: './giphy-dialog.component.html',
  styleUrl: './giphy-dialog.component.scss',
})
export class GiphyDialogComponent {
  protected readonly giphy = inject(GiphyFacade);
  protected readonly term = inject<{ readonly term: string }>(MAT_DIALOG_DATA).term;
  private readonly theme = inject(ThemeService);
  protected readonly icons = { Search };

  private readonly frame = viewChild.required(DialogComponent);
  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');
  private readonly grid = viewChild.required<ElementRef<HTMLElement>>('grid');

  /** The GIF that Enter chooses. */
  protected readonly marked = signal(0);
  protected readonly isEmpty = computed(() => this.giphy.gifs().length === 0);
  protected readonly attribution = computed(() =>
    this.theme.isDark()
      ? `${ATTRIBUTION}dark/PoweredBy_200px-Black_HorizText.png`
      : `${ATTRIBUTION}light/PoweredBy_200px-White_HorizText.png`,
  );
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    // Trending loads even when the dialog opens with a term, so that GIFs are there once the
    // search is cleared.
    void this.giphy.loadTrending();
    void this.giphy.search(this.term);
    // A required view query throws before the template has rendered, so the focus has to wait.
    afterNextRender(() => this.field().nativeElement.focus());
    inject(DestroyRef).onDestroy(() => {
      // A search still waiting for its pause would otherwise start after the dialog has closed and
      // set the shared term again.
      clearTimeout(this.timer);
      this.giphy.clearSearch();
    });
  }

  protected searchSoon(text: string): void {
    this.marked.set(0);
    clearTimeout(this.timer);
    this.timer = setTimeout(() => void this.giphy.search(text), TYPING_PAUSE_MS);
  }

  protected clear(): void {
    this.marked.set(0);
    // Without this, a waiting search would bring results back just after the field was cleared.
    clearTimeout(this.timer);
    this.giphy.clearSearch();
  }

  protected choose(index: number): void {
    this.frame().complete(this.giphy.gifs()[index]);
  }

  protected loadNearEnd({ scrollTop, clientHeight, scrollHeight }: HTMLElement): void {
    // With a view of 400px in a grid of 1000px, loading starts once scrollTop passes 400.
    if (scrollTop + clientHeight > scrollHeight - NEAR_END) {
      void this.giphy.loadMore();
    }
  }

  protected handleKey(event: KeyboardEvent): void {
    const last = this.giphy.gifs().length - 1;
    // While an input method composes text, Enter and the arrows belong to it and not to the grid.
    if (last < 0 || EventUtils.isComposing(event)) {
      return;
    }
    const columns = this.columns();
    if (event.key === 'Enter') {
      event.preventDefault();
      event.stopPropagation();
      const text = this.field().nativeElement.value;
      if (this.giphy.isSearchedFor(text)) {
        this.choose(this.marked());
      } else {
        // Whoever types this fast doesn't mean the GIFs that still show.
        clearTimeout(this.timer);
        void this.giphy.search(text);
      }
      return;
    }
    const step = {
      ArrowRight: 1,
      ArrowLeft: -1,
      ArrowDown: columns,
      ArrowUp: -columns,
      Tab: event.shiftKey ? -1 : 1,
    }[event.key];
    if (step !== undefined) {
      event.preventDefault();
      if (event.key === 'Tab') {
        event.stopPropagation();
      }
      // The mark stops at both ends: with 9 GIFs in 3 columns, ArrowDown from index 7 gives 10,
      // which becomes 8.
      this.mark(Math.min(last, Math.max(0, this.marked() + step)), last);
    }
    // With 9 GIFs in 3 columns, this asks for more from index 5 on.
    if (this.marked() >= last - columns) {
      void this.giphy.loadMore();
    }
  }

  private mark(index: number, last: number): void {
    // Must be worked out before the mark is set, as it compares the old position with the new.
    const isJump = Math.abs(index - this.marked()) > 1 && (index === 0 || index === last);
    this.marked.set(index);
    this.grid()
      .nativeElement.querySelectorAll('[role=option]')
      [index]?.scrollIntoView({ block: 'nearest', behavior: isJump ? 'instant' : 'smooth' });
  }

  private columns(): number {
    const { gridTemplateColumns } = getComputedStyle(this.grid().nativeElement);
    // The computed value lists the track widths, so "120px 120px 120px" gives 3. A value such as
    // "none" has no widths to count.
    return /^[\d.]+px/.test(gridTemplateColumns) ? gridTemplateColumns.split(' ').length : USUAL_COLUMNS;
  }
}
