import { CdkConnectedOverlay, CdkOverlayOrigin, ConnectedPosition } from '@angular/cdk/overlay';
import { CdkFixedSizeVirtualScroll, CdkVirtualForOf, CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import { NgTemplateOutlet } from '@angular/common';
import {
  AfterContentInit,
  Component,
  ElementRef,
  Injector,
  TemplateRef,
  afterNextRender,
  booleanAttribute,
  computed,
  inject,
  input,
  linkedSignal,
  model,
  signal,
  viewChild,
} from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { EventUtils } from '@client/core/utils/event-utils';

import { ButtonComponent } from '../button/button.component';
import { ChipComponent } from '../chip/chip.component';
import { BoundControl } from '../field/bound-control';
import { ErrorMessages, choiceErrorMessages } from '../field/error-messages';
import { InputFieldDirective } from '../field/input-field.directive';
import { DropdownArrow } from '../icons/generated/DropdownArrow';
import { isInside } from '../geometry';
import { IconComponent } from '../icons/icon.component';
import { ListItemComponent } from '../list-item/list-item.component';
import { TooltipIfClippedDirective } from '../list-item/tooltip-if-clipped.directive';
import { scrollRowIntoView } from '../scroll/scroll-row-into-view';
import { badgeNumberIcon } from '../icons/badge-number-icon';
import { OptionRow, filterRows, sortOptions, toRow } from './select-options';

const GAP = 4;
const MINIMUM_WIDTH = 300;
/** In a low window the list shrinks to this height; after that the panel may cover its field. */
const MINIMUM_HEIGHT = 160;
/** The distance of 8 px between panel and window, plus the gap to the field. */
const EDGE = 8 + GAP;

const POSITIONS: ConnectedPosition[] = (['start', 'end'] as const).flatMap((x) => [
  { originX: x, overlayX: x, originY: 'bottom', overlayY: 'top', offsetY: GAP },
  { originX: x, overlayX: x, originY: 'top', overlayY: 'bottom', offsetY: -GAP },
]);

const IGNORED_KEYS = ['ArrowLeft', 'ArrowRight', 'Control', 'Shift', 'Alt', 'Meta', 'CapsLock'];

let count = 0;

/**
 * The drop-down choice of forms: one value or several, with a search field or type-ahead, for lists
 * of any length. It takes its form control from the element that it sits on.
 */
@Component({
  selector: 'vyn-select',
  imports: [
    ButtonComponent,
    CdkConnectedOverlay,
    CdkFixedSizeVirtualScroll,
    CdkOverlayOrigin,
    CdkVirtualForOf,
    CdkVirtualScrollViewport,
    ChipComponent,
    IconComponent,
    InputFieldDirective,
    ListItemComponent,
    MatTooltip,
    NgTemplateOutlet,
    TooltipIfClippedDirective,
  ],
  templateUrl: './select.component.html',
  styleUrl: './select.component.scss',
  // The name is set on the button inside.
  host: { '[attr.aria-label]': 'null' },
})
export class SelectComponent<Option> implements AfterContentInit {
  readonly options = input<readonly Option[]>([]);
  readonly placeholder = input('');
  readonly label = input('');
  /** The name for screen readers where no label shows. */
  readonly ariaLabel = input('', { alias: 'aria-label' });
  readonly description = input('');
  readonly multiSelect = input(false, { transform: booleanAttribute });
  readonly enableSearch = input(false, { transform: booleanAttribute });
  readonly searchPlaceholder = input('');
  /** "Select All" and choices made by key also clear the search text. */
  readonly clearSearchOnSelect = input(true, { transform: booleanAttribute });
  readonly searchProperties = input<readonly string[]>([]);
  readonly labelProperty = input<string>();
  readonly valueProperty = input<string>();
  readonly sortProperty = input<string>();
  /** "default" looks like a field, anything else like the compact button of filter bars. */
  readonly triggerMode = input<string>('default');
  readonly filterTriggerSize = input<string>('small');
  readonly templateRef = input<TemplateRef<{ $implicit: Option }>>();
  /** The template for chips; without it the field shows the choice as text. */
  readonly selectedItemTemplateRef = input<TemplateRef<{ $implicit: Option }>>();
  readonly maxSelectedItemTemplateSize = input(192);
  readonly customErrorMessages = input<ErrorMessages>({});
  readonly menuWidth = input<number>();
  readonly menuMaxHeight = input(256);
  readonly virtualItemSize = input(36);
  readonly search = model('');

  protected readonly id = `vyn-select-${count++}`;
  protected readonly icons = { DropdownArrow };
  protected readonly positions = POSITIONS;
  protected readonly minimumHeight = MINIMUM_HEIGHT;
  protected readonly edge = EDGE;

  protected readonly control = new BoundControl<unknown>();
  protected readonly isOpen = signal(false);
  /** The panel is never narrower than the field that it belongs to. */
  protected readonly minimumWidth = signal(MINIMUM_WIDTH);
  /** The chosen values, in the order in which they were chosen. */
  private readonly selection = computed<readonly unknown[]>(() => {
    const value = this.control.value();
    if (this.multiSelect()) {
      return Array.isArray(value) ? value : [];
    }
    return value === null || value === undefined || value === '' ? [] : [value];
  });
  private readonly selected = computed(() => new Set(this.selection()));

  private readonly rows = computed(() => {
    const sortProperty = this.sortProperty();
    const options = sortProperty ? sortOptions(this.options(), sortProperty) : this.options();
    return options.map((option) => toRow(option, this.labelProperty(), this.valueProperty()));
  });
  protected readonly filteredRows = computed(() =>
    filterRows(this.rows(), this.search(), this.searchProperties()),
  );
  protected readonly selectedRows = computed(() => this.rows().filter((row) => this.isSelected(row)));
  protected readonly displayText = computed(() =>
    this.selectedRows()
      .map((row) => row.label)
      .join(', '),
  );
  protected readonly countIcon = computed(() => badgeNumberIcon(this.selectedRows().length));

  /** Opening the panel or changing the search text makes no row active. */
  protected readonly activeIndex = linkedSignal({
    source: () => [this.isOpen(), this.search()],
    computation: () => -1,
  });
  /** Whether a key has chosen the active row, which then shows the focus. */
  protected readonly isByKeyboard = signal(false);
  protected readonly activeDescendant = computed(() =>
    this.activeIndex() < 0 ? null : `${this.id}-option-${this.activeIndex()}`,
  );
  protected readonly listHeight = computed(() =>
    Math.min(this.filteredRows().length * this.virtualItemSize() + 8, this.menuMaxHeight()),
  );
  protected readonly hasNoItems = computed(() => this.search() !== '' && !this.filteredRows().length);
  protected readonly hasChips = computed(
    () => !!this.selectedItemTemplateRef() && this.selectedRows().length > 0,
  );

  private readonly trigger = viewChild.required<string, ElementRef<HTMLButtonElement>>('trigger', {
    read: ElementRef,
  });
  private readonly panel = viewChild<ElementRef<HTMLElement>>('panel');
  private readonly listbox = viewChild<unknown, ElementRef<HTMLElement>>('listbox', { read: ElementRef });
  private readonly searchField = viewChild<ElementRef<HTMLInputElement>>('searchField');
  private readonly viewport = viewChild(CdkVirtualScrollViewport);

  private readonly injector = inject(Injector);

  ngAfterContentInit(): void {
    this.control.follow();
  }

  protected errorText(): string {
    if (!this.control.touched()) {
      return '';
    }
    return choiceErrorMessages(this.control.errors(), this.customErrorMessages()).join(', ');
  }

  protected isSelected(row: OptionRow<Option>): boolean {
    return this.selected().has(row.value);
  }

  protected readonly trackByValue = (_: number, row: OptionRow<Option>): unknown => row.value;

  toggle(): void {
    if (this.isOpen()) {
      this.close();
    } else {
      this.open();
    }
  }

  open(): void {
    if (this.control.isDisabled() || this.isOpen()) {
      return;
    }
    this.minimumWidth.set(Math.max(MINIMUM_WIDTH, this.trigger().nativeElement.offsetWidth));
    this.isOpen.set(true);
    // Screen readers announce the active row only if the element that names it has the focus.
    afterNextRender(() => (this.searchField() ?? this.listbox())?.nativeElement.focus(), {
      injector: this.injector,
    });
    // Long lists open where the choice is. They have their height only after the first rendering.
    setTimeout(() => this.scrollTo(this.chosenIndex()));
  }

  close(): void {
    if (!this.isOpen()) {
      return;
    }
    if (this.panel()?.nativeElement.contains(document.activeElement)) {
      this.trigger().nativeElement.focus();
    }
    this.isOpen.set(false);
    this.search.set('');
    this.control.markAsTouched();
  }

  protected closeOnOutsideClick(event: MouseEvent): void {
    const { target } = event;
    // The browser follows a click on the label with one on the trigger, which closes the panel.
    if (target instanceof HTMLLabelElement && target.control === this.trigger().nativeElement) {
      return;
    }
    // The clicked element may have been removed by now, so the place of the click decides.
    const places = [this.panel()?.nativeElement, this.trigger().nativeElement];
    if (!places.some((element) => element && isInside(event, element.getBoundingClientRect()))) {
      this.close();
    }
  }

  protected choose(row: OptionRow<Option>): void {
    const { value } = row;
    if (this.multiSelect()) {
      this.report(this.selected().has(value) ? this.without([value]) : [...this.selection(), value]);
      this.activeIndex.set(this.filteredRows().findIndex((other) => other.value === value));
    } else {
      this.close();
      this.report([value]);
    }
  }

  protected dismiss(row: OptionRow<Option>, event: Event): void {
    EventUtils.preventBubble(event);
    this.report(this.without([row.value]));
  }

  /** Chooses all rows that the search shows, or none of them if they are all chosen already. */
  protected selectAll(): void {
    const visible = this.filteredRows().map((row) => row.value);
    const missing = visible.filter((value) => !this.selected().has(value));
    this.report(missing.length ? [...this.selection(), ...missing] : this.without(visible));
    if (this.clearSearchOnSelect()) {
      this.search.set('');
    }
  }

  private without(values: readonly unknown[]): unknown[] {
    const removed = new Set(values);
    return this.selection().filter((value) => !removed.has(value));
  }

  private report(selection: readonly unknown[]): void {
    this.control.change(this.multiSelect() ? selection : (selection[0] ?? null));
  }

  /** Handles keys while the panel is open. Without a search field, typed letters filter the list. */
  protected handlePageKey(event: KeyboardEvent): void {
    if (EventUtils.isComposing(event)) {
      return;
    }
    const { key } = event;
    const isShortcut = event.ctrlKey || event.metaKey || event.altKey;
    if (key === 'Escape') {
      this.handleKey(event);
    }
    if (this.enableSearch() || document.activeElement instanceof HTMLInputElement) {
      return;
    }
    if (IGNORED_KEYS.includes(key) || isShortcut || this.handleKey(event)) {
      return;
    }
    if (key === 'Backspace') {
      this.search.update((search) => search.slice(0, -1));
    } else if (key.length === 1) {
      event.preventDefault();
      this.search.update((search) => search + key);
    }
  }

  /** Returns nothing, since a listener that returns `false` keeps the letter from being typed. */
  protected handleSearchKey(event: KeyboardEvent): void {
    this.handleKey(event);
  }

  /** Handles keys that mean the same with and without a search field. Returns whether the key was one. */
  private handleKey(event: KeyboardEvent): boolean {
    const last = this.filteredRows().length - 1;
    const active = this.activeIndex();
    const actions: Partial<Record<string, () => void>> = {
      ArrowDown: () => this.activate(active >= last ? 0 : active + 1),
      ArrowUp: () => this.activate(active <= 0 ? last : active - 1),
      Home: () => this.activate(0),
      End: () => this.activate(last),
      Enter: () => (this.multiSelect() && active < 0 ? this.selectAll() : this.chooseActive()),
      Escape: () => this.close(),
      Tab: () => this.chooseActive(),
      ' ': () => this.chooseActive(),
    };
    const action = actions[event.key];
    if (!action || EventUtils.isComposing(event)) {
      return false;
    }
    if (event.key === ' ') {
      const isTyped = this.enableSearch() && this.multiSelect();
      if (isTyped || this.search() !== '' || active < 0) {
        return false;
      }
    }
    if (event.key === 'Tab' && !this.multiSelect() && active < 0) {
      // Closing returns the focus to the trigger, from which the Tab key then moves on.
      this.close();
      return true;
    }
    EventUtils.preventBubble(event);
    action();
    return true;
  }

  /** Ignores events without movement: rows that scroll under a resting pointer aren't pointed at. */
  protected point(index: number, { movementX, movementY }: MouseEvent): void {
    if (movementX || movementY) {
      this.activeIndex.set(index);
      this.isByKeyboard.set(false);
    }
  }

  private activate(index: number): void {
    if (!this.filteredRows()[index]) {
      return;
    }
    this.activeIndex.set(index);
    this.isByKeyboard.set(true);
    this.scrollTo(index);
  }

  /** The row of a single choice, which shows as the list opens. */
  private chosenIndex(): number {
    return this.multiSelect() ? -1 : this.filteredRows().findIndex((row) => this.isSelected(row));
  }

  private scrollTo(index: number): void {
    const viewport = this.viewport();
    if (viewport && index >= 0) {
      scrollRowIntoView(viewport, index, this.virtualItemSize());
    }
  }

  private chooseActive(): void {
    const row = this.filteredRows()[this.activeIndex()];
    if (!row) {
      return;
    }
    this.choose(row);
    if (this.clearSearchOnSelect()) {
      this.search.set('');
    }
  }
}
