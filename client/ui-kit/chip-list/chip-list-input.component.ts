import {
  CdkConnectedOverlay,
  ConnectedPosition,
  FlexibleConnectedPositionStrategyOrigin,
} from '@angular/cdk/overlay';
import { CdkFixedSizeVirtualScroll, CdkVirtualForOf, CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import {
  Component,
  DestroyRef,
  ElementRef,
  ViewEncapsulation,
  afterNextRender,
  booleanAttribute,
  computed,
  effect,
  inject,
  input,
  model,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { EventUtils } from '@client/core/utils/event-utils';

import { AvatarComponent } from '../avatar/avatar.component';
import { IconComponent } from '../icons/icon.component';
import { TooltipIfClippedDirective } from '../list-item/tooltip-if-clipped.directive';
import type { MentionMatch } from '../mentions/mention-match';
import { scrollRowIntoView } from '../scroll/scroll-row-into-view';
import { sameChips } from './chip-document';
import { ChipEditor } from './chip-editor';
import { findSuggestions, toCandidates } from './chip-suggestions';

const ROW_HEIGHT = 68;
/** The room above the first and below the last row, in pixels. */
const INSET = 16;
const MAXIMUM_HEIGHT = 350;
const WIDTH = 300;
/** The distance between the suggestions and the edges of the window, in pixels. */
const EDGE = 8;
/** Pressing a suggestion takes the focus away for a moment, so the list closes only after this time. */
const BLUR_DELAY_MS = 100;

interface PanelPlace {
  readonly origin: FlexibleConnectedPositionStrategyOrigin;
  readonly positions: ConnectedPosition[];
  /** How high the panel can be there. */
  readonly room: number;
}

/**
 * Picks people, groups and the like by typing; each choice becomes a chip in the text. Its text editor isn't
 * loaded on demand, because keys would get lost meanwhile: load the screens that use it on demand instead.
 */
@Component({
  selector: 'vyn-tiptap-chip-list-input',
  imports: [
    AvatarComponent,
    CdkConnectedOverlay,
    CdkFixedSizeVirtualScroll,
    CdkVirtualForOf,
    CdkVirtualScrollViewport,
    IconComponent,
    MatTooltip,
    TooltipIfClippedDirective,
  ],
  templateUrl: './chip-list-input.component.html',
  styleUrl: './chip-list-input.component.scss',
  // The editor creates the chips itself, which scoped styles wouldn't reach.
  encapsulation: ViewEncapsulation.None,
})
export class ChipListInputComponent<Item> {
  readonly items = input.required<readonly Item[]>();
  readonly selectedItems = model.required<readonly Item[]>();
  readonly toMentionMatch = input.required<(item: Item) => MentionMatch>();
  /** The item for a chip; nothing if the chip has to be removed. */
  readonly fromMentionMatch = input.required<(match: MentionMatch) => Item | null | undefined>();
  readonly placeholder = input('Search items');
  readonly shouldAutoFocus = input(false, { transform: booleanAttribute });
  readonly readOnly = input(false, { transform: booleanAttribute });
  /** The limit is only reported by an error line; more items can still be chosen. */
  readonly maxItems = input<number>();
  readonly maxItemsErrorMessage = input('Too many items selected');
  readonly searchProperties = input<readonly string[]>([]);
  readonly sortBy = input<string>();

  /** Emitted when Enter is pressed with chips chosen and no search text. */
  readonly submitChips = output();

  protected readonly rowHeight = ROW_HEIGHT;
  protected readonly isFocused = signal(false);
  protected readonly suggestions = signal<readonly MentionMatch[]>([]);
  protected readonly highlighted = signal(-1);
  protected readonly place = signal<PanelPlace | undefined>(undefined);
  protected readonly editor = signal<ChipEditor | undefined>(undefined);

  protected readonly panelHeight = computed(() =>
    Math.min(
      this.suggestions().length * ROW_HEIGHT + 2 * INSET,
      MAXIMUM_HEIGHT,
      this.place()?.room ?? Infinity,
    ),
  );
  protected readonly hasTooMany = computed(() => this.selectedItems().length > (this.maxItems() ?? Infinity));

  private readonly chosen = computed(() => this.selectedItems().map(this.toMentionMatch()));
  private readonly candidates = computed(() =>
    toCandidates(this.items(), this.toMentionMatch(), this.searchProperties(), this.sortBy()),
  );

  private readonly box = viewChild.required<ElementRef<HTMLElement>>('box');
  private readonly viewport = viewChild(CdkVirtualScrollViewport);

  protected readonly trackById = (_: number, match: MentionMatch): unknown => match.id;
  private ignoresNextUpdate = false;
  /** Which suggestions show: those that were found, or all. Undefined once the person has closed them. */
  private wanted: 'found' | 'all' | undefined;
  /** True while the suggestions still belong to the previous search text. */
  private isOutdated = false;
  private isDestroyed = false;

  constructor() {
    afterNextRender(() => this.createEditor());
    inject(DestroyRef).onDestroy(() => {
      this.isDestroyed = true;
      this.editor()?.destroy();
    });

    effect(() => this.editor()?.show(this.chosen()));
    effect(() => {
      this.editor()?.setEditable(!this.readOnly());
      if (this.readOnly()) {
        this.closeSuggestions();
      }
    });
    effect(() => {
      const editor = this.editor();
      if (this.shouldAutoFocus() && editor) {
        // At once, since the next key may be meant for the field already.
        untracked(() => editor.focus());
      }
    });
    effect(() => {
      this.candidates();
      untracked(() => this.followItems());
    });
    effect(() => this.describeToScreenReaders());
  }

  private createEditor(): void {
    this.editor.set(
      new ChipEditor(this.box().nativeElement, {
        placeholder: () => this.placeholder(),
        findById: (id) => this.candidates().find(({ match }) => match.id === id)?.match,
        keyPressed: (event) => this.handleKey(event),
        updated: () => this.readChips(),
        focused: () => this.isFocused.set(true),
        blurred: () => {
          this.isFocused.set(false);
          setTimeout(() => {
            if (!this.isFocused()) {
              this.closeSuggestions();
            }
          }, BLUR_DELAY_MS);
        },
      }),
    );
  }

  /** Reads the selection from the chips in the text after a change. */
  private readChips(): void {
    const editor = this.editor();
    if (this.ignoresNextUpdate || !editor) {
      this.ignoresNextUpdate = false;
      return;
    }
    const chips = editor.chips();
    if (!sameChips(chips, this.chosen())) {
      const unique = [...new Map(chips.map((chip) => [chip.id, chip])).values()];
      this.selectedItems.set(
        unique.map(this.fromMentionMatch()).filter((item) => item !== null && item !== undefined),
      );
    }
    this.isOutdated = true;
    this.nextTurn(() => {
      // A key that came first has updated them already, and may have closed them since.
      if (this.isOutdated) {
        this.updateSuggestions();
      }
    });
  }

  private updateSuggestions(wanted: 'found' | 'all' = 'found'): void {
    this.isOutdated = false;
    this.wanted = wanted;
    this.offer(this.findWanted());
    this.viewport()?.scrollToOffset(0);
  }

  /**
   * Keeps the active row when the items change, as they do all the time, for instance when colleagues set their status.
   */
  private followItems(): void {
    if (!this.wanted) {
      return;
    }
    const before = this.highlighted();
    const id = this.suggestions()[before]?.id;
    const found = this.findWanted();
    const place = found.findIndex((match) => match.id === id);
    this.offer(found, place < 0 ? before : place);
  }

  private findWanted(): readonly MentionMatch[] {
    const editor = this.editor();
    if (!editor || this.isDestroyed || editor.caret <= 1) {
      return [];
    }
    const search = this.wanted === 'all' ? '' : editor.search();
    return search || this.wanted === 'all' ? findSuggestions(this.candidates(), this.chosen(), search) : [];
  }

  private offer(found: readonly MentionMatch[], highlighted = 0): void {
    const editor = this.editor();
    if (editor && found.length && !this.suggestions().length) {
      this.place.set(placeAtCaret(editor));
    }
    this.suggestions.set(found);
    this.highlighted.set(Math.min(Math.max(highlighted, 0), found.length - 1));
  }

  protected closeSuggestions(): void {
    this.wanted = undefined;
    this.suggestions.set([]);
    this.highlighted.set(-1);
  }

  protected choose(match: MentionMatch): void {
    this.editor()?.insert(match);
    this.closeSuggestions();
  }

  private handleKey(event: KeyboardEvent): boolean {
    if (EventUtils.isComposing(event)) {
      return false;
    }
    const { key, code } = event;
    // The suggestions would be updated in the next turn, but this key has come earlier.
    if (this.isOutdated) {
      this.updateSuggestions();
    }
    const count = this.suggestions().length;
    if (key === ' ' || code === 'Space') {
      this.offerAllAfterSpace();
      return false;
    }
    if (!count) {
      if (key !== 'Enter' || !this.selectedItems().length) {
        return false;
      }
      event.preventDefault();
      // With a search text left, the person is still looking for somebody who would be missing.
      if (!this.editor()?.search()) {
        this.submitChips.emit();
      }
      return true;
    }
    const match = this.suggestions()[this.highlighted()];
    if (key === 'ArrowDown') {
      this.highlight((this.highlighted() + 1) % count);
    } else if (key === 'ArrowUp') {
      this.highlight((this.highlighted() - 1 + count) % count);
    } else if (key === 'Escape') {
      this.closeSuggestions();
    } else if (key !== 'Enter' && key !== 'Tab') {
      return false;
    } else if (match) {
      this.choose(match);
    }
    event.preventDefault();
    return true;
  }

  /** A space without a search text offers everything that can still be chosen. */
  private offerAllAfterSpace(): void {
    if (this.readOnly() || this.editor()?.search()) {
      return;
    }
    this.ignoresNextUpdate = true;
    this.nextTurn(() => {
      this.ignoresNextUpdate = false;
      this.updateSuggestions('all');
    });
  }

  private highlight(index: number): void {
    this.highlighted.set(index);
    const viewport = this.viewport();
    if (viewport) {
      scrollRowIntoView(viewport, index, ROW_HEIGHT, INSET);
    }
  }

  private describeToScreenReaders(): void {
    const dom = this.editor()?.dom;
    const isOpen = this.suggestions().length > 0;
    dom?.setAttribute('role', 'combobox');
    dom?.setAttribute('aria-label', this.placeholder());
    dom?.setAttribute('aria-expanded', String(isOpen));
    dom?.setAttribute('aria-controls', 'chip-list-suggestions');
    if (isOpen) {
      dom?.setAttribute('aria-activedescendant', `suggestion-${this.highlighted()}`);
    } else {
      dom?.removeAttribute('aria-activedescendant');
    }
  }

  private nextTurn(run: () => void): void {
    setTimeout(() => {
      if (!this.isDestroyed) {
        run();
      }
    });
  }
}

/** Just under the caret, or above it where there is more room; further left near the window's right edge. */
function placeAtCaret(editor: ChipEditor): PanelPlace {
  const { left, top, bottom } = editor.caretRectangle();
  const x = Math.max(EDGE, Math.min(left, innerWidth - WIDTH - EDGE));
  const [above, below] = [top - 2 * EDGE, innerHeight - bottom - EDGE];
  const isBelow = below >= Math.min(above, MAXIMUM_HEIGHT);
  return {
    origin: { x, y: top, height: bottom - top },
    positions: [
      isBelow
        ? { originX: 'start', originY: 'bottom', overlayX: 'start', overlayY: 'top' }
        : { originX: 'start', originY: 'top', overlayX: 'start', overlayY: 'bottom', offsetY: -EDGE },
    ],
    room: isBelow ? below : above,
  };
}
