import {
  Component,
  ElementRef,
  Injector,
  afterNextRender,
  computed,
  inject,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { EventUtils } from '@client/core/utils/event-utils';

import { InputFieldDirective } from '../../field/input-field.directive';
import { emojiCategories, findEmojis } from '../emoji-catalog';
import { EmojiDataAdapter } from '../emoji-data-adapter';
import { useNativeEmoji } from '../emoji-index';
import { addFrequentlyUsed, frequentlyUsedIds, seedFrequentlyUsed } from '../emoji-preferences';
import { CustomEmoji, EmojiRecord, customEmojiRecord, inTone } from '../emoji-record';
import { EmojiSearchService } from '../emoji-search.service';
import { EmojiComponent } from '../emoji.component';
import categoryIcons from '../generated/category-icons.json';
import {
  ArrowKey,
  EMOJIS_PER_ROW,
  EmojiSection,
  GridPosition,
  LABEL_HEIGHT,
  ROW_HEIGHT,
  isArrow,
  moveInGrid,
  placeSections,
  rowsInSight,
} from './emoji-grid';
import { SkinTonePickerComponent } from './skin-tone-picker.component';

const LABELS = {
  frequent: 'Frequently used',
  people: 'Smileys & people',
  nature: 'Animals & nature',
  foods: 'Food & drink',
  activity: 'Activities',
  places: 'Travel & places',
  objects: 'Objects',
  symbols: 'Symbols',
  flags: 'Flags',
  custom: 'Custom',
} as const;
type CategoryId = keyof typeof LABELS;

const MAX_FREQUENT = 2 * EMOJIS_PER_ROW;
/** The height of the list, for deciding which rows are drawn. The panel is never higher. */
const VIEWPORT_HEIGHT = 400;

/** Finds and picks an emoji, by pointer or by keys from the search field. */
@Component({
  selector: 'vyn-emoji-panel',
  imports: [EmojiComponent, InputFieldDirective, MatTooltip, SkinTonePickerComponent],
  templateUrl: './emoji-panel.component.html',
  styleUrl: './emoji-panel.component.scss',
  host: { '[class.native-emojis]': 'isNative' },
})
export class EmojiPanelComponent {
  private readonly adapter = inject(EmojiDataAdapter);
  private readonly skinTone = inject(EmojiSearchService).skinTone;
  private readonly injector = inject(Injector);

  readonly customEmojis = input<readonly CustomEmoji[]>([]);
  readonly emojiSelect = output<EmojiRecord>();

  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');
  private readonly list = viewChild.required<ElementRef<HTMLElement>>('list');

  protected readonly isNative = useNativeEmoji;
  protected readonly query = signal('');
  private readonly frequentIds = signal<readonly string[]>([]);
  /** Rounded to whole rows, so that the list is drawn again only when another row comes into view. */
  private readonly scrollTop = signal(0);
  private readonly active = signal<GridPosition | undefined>(undefined);

  private readonly drawableCustomEmojis = computed(() =>
    this.customEmojis().filter(({ imageUrl }) => imageUrl),
  );
  private readonly categories = computed<EmojiSection[]>(() => {
    const custom = this.drawableCustomEmojis().map(customEmojiRecord);
    return [
      { id: 'frequent', emojis: this.frequentEmojis(custom) },
      ...emojiCategories,
      { id: 'custom', emojis: custom },
    ]
      .filter(({ emojis }) => emojis.length)
      .map((category) => ({ ...category, label: LABELS[category.id as CategoryId] }));
  });
  private readonly found = computed(() => {
    const query = this.query().trim();
    return query ? findEmojis(query, this.drawableCustomEmojis()) : undefined;
  });

  protected readonly sections = computed(() => {
    const found = this.found();
    const results = found?.length ? [{ id: 'found', label: 'Search results', emojis: found }] : [];
    const sections = found ? results : this.categories();
    const tone = this.skinTone();
    return placeSections(
      tone > 1
        ? sections.map((section) => ({
            ...section,
            emojis: section.emojis.map((emoji) => inTone(emoji, tone)),
          }))
        : sections,
    );
  });

  protected readonly shownSections = computed(() =>
    this.sections().map((section, sectionIndex) => {
      const { first, end } = rowsInSight(section, this.scrollTop(), VIEWPORT_HEIGHT);
      const firstIndex = first * EMOJIS_PER_ROW;
      return {
        ...section,
        sectionIndex,
        firstIndex,
        top: first * ROW_HEIGHT,
        shown: section.emojis.slice(firstIndex, end * EMOJIS_PER_ROW),
      };
    }),
  );
  protected readonly currentCategory = computed(() =>
    this.found() ? undefined : this.sections().findLast(({ top }) => top < this.scrollTop() + ROW_HEIGHT)?.id,
  );
  protected readonly categoryButtons = computed(() =>
    this.categories().map(({ id, label }) => ({ id, label, icon: categoryIcons[id as CategoryId] })),
  );

  protected readonly activeEmoji = computed(() => {
    const active = this.active();
    return active && this.sections()[active.section]?.emojis[active.index];
  });
  protected readonly activeId = computed(() => {
    const active = this.active();
    return active && this.activeEmoji() ? this.optionId(active.section, active.index) : null;
  });

  constructor() {
    seedFrequentlyUsed();
    this.frequentIds.set(frequentlyUsedIds());
  }

  /** Resets the panel and focuses its search field. */
  open(): void {
    this.frequentIds.set(frequentlyUsedIds());
    this.setQuery('');
    this.setFocus();
  }

  setFocus(): void {
    // Waits for the next rendering, because a hidden panel can't take the focus.
    afterNextRender(() => this.field().nativeElement.focus({ preventScroll: true }), {
      injector: this.injector,
    });
  }

  protected setQuery(query: string): void {
    this.field().nativeElement.value = query;
    this.query.set(query);
    this.activateFirstResult();
    this.scrollTo(0);
  }

  protected goToCategory(id: string, event: MouseEvent): void {
    this.setQuery('');
    const section = this.sections().findIndex((one) => one.id === id);
    this.scrollTo(this.sections()[section]?.top ?? 0);
    // A click without a pointer was made by key, so the keyboard goes on from that section.
    if (event.detail === 0) {
      this.active.set({ section, index: 0 });
      this.setFocus();
    }
  }

  protected onCategoryKey(event: KeyboardEvent): void {
    const button = event.target as HTMLElement;
    const next = {
      ArrowDown: button.nextElementSibling,
      ArrowUp: button.previousElementSibling,
      Home: button.parentElement?.firstElementChild,
      End: button.parentElement?.lastElementChild,
    }[event.key];
    if (next instanceof HTMLElement) {
      take(event);
      next.focus();
    }
  }

  protected onSearchKey(event: KeyboardEvent): void {
    if (EventUtils.isComposing(event) || event.altKey || event.ctrlKey || event.metaKey) {
      return;
    }
    const emoji = this.activeEmoji();
    if (event.key === 'Enter') {
      take(event);
      if (emoji) {
        this.pick(emoji);
      }
    } else if (isArrow(event.key) && !this.movesCaret(event.key)) {
      take(event);
      const from = this.active();
      this.activate(from ? moveInGrid(this.sections(), from, event.key) : { section: 0, index: 0 });
    }
  }

  /** Ignores events without movement: rows that scroll under a resting pointer aren't pointed at. */
  protected onPoint({ movementX, movementY }: MouseEvent, section: number, index: number): void {
    if (movementX || movementY) {
      this.active.set({ section, index });
    }
  }

  protected activateFirstResult(): void {
    this.active.set(this.query().trim() ? { section: 0, index: 0 } : undefined);
  }

  protected pick(emoji: EmojiRecord): void {
    addFrequentlyUsed(emoji.id);
    this.emojiSelect.emit(emoji);
  }

  protected onScroll(): void {
    this.scrollTop.set(wholeRows(this.list().nativeElement.scrollTop));
  }

  protected optionId(section: number, index: number): string {
    return `emoji-option-${section}-${index}`;
  }

  /** Left and right move the caret until the arrow keys have reached an emoji. */
  private movesCaret(key: ArrowKey): boolean {
    const { selectionStart, value } = this.field().nativeElement;
    const active = this.active();
    const isAtFirst = !active || (active.section === 0 && active.index === 0);
    switch (key) {
      case 'ArrowLeft':
        return isAtFirst;
      case 'ArrowRight':
        return !active || (isAtFirst && selectionStart !== value.length);
      default:
        return false;
    }
  }

  private activate(position: GridPosition): void {
    this.active.set(position);
    const section = this.sections()[position.section];
    if (!section) {
      return;
    }
    const rowTop = section.top + LABEL_HEIGHT + Math.floor(position.index / EMOJIS_PER_ROW) * ROW_HEIGHT;
    const { scrollTop, clientHeight } = this.list().nativeElement;
    // The section's label covers the first row in view.
    if (rowTop - LABEL_HEIGHT < scrollTop) {
      this.scrollTo(rowTop - LABEL_HEIGHT);
    } else if (rowTop + ROW_HEIGHT > scrollTop + clientHeight) {
      this.scrollTo(rowTop + ROW_HEIGHT - clientHeight);
    }
  }

  private scrollTo(top: number): void {
    this.scrollTop.set(wholeRows(top));
    // The list may get its full height only with the next rendering.
    afterNextRender(() => (this.list().nativeElement.scrollTop = top), { injector: this.injector });
  }

  /** The most used emoji, without those that the org has deleted. */
  private frequentEmojis(customEmojis: readonly EmojiRecord[]): EmojiRecord[] {
    const customById = new Map(customEmojis.map((emoji) => [emoji.id, emoji]));
    return this.frequentIds()
      .flatMap((id) => customById.get(id) ?? this.adapter.getEmojiByColons(`:${id}:`) ?? [])
      .slice(0, MAX_FREQUENT);
  }
}

const wholeRows = (top: number) => Math.floor(top / ROW_HEIGHT) * ROW_HEIGHT;

/** Keeps a key of the panel from reaching what lies under it. */
function take(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}
