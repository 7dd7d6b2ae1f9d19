import { shift, size } from '@floating-ui/dom';
import type { SuggestionOptions, SuggestionProps } from '@tiptap/suggestion';

import { EventUtils } from '@client/core/utils/event-utils';

export interface SuggestionRendererOptions<Item> {
  renderItem(item: Item): HTMLElement;
  onSelect(item: Item, props: SuggestionProps<Item, Item>): void;
  readonly maxItems?: number;
  readonly containerClass?: string;
}

/** Space between the popup and the line that is written, and between the popup and the window's edge. */
const GAP = 8;
const CONTAINER = 'halvio-quill-mention-container';
let count = 0;

/** How every popup stands to what is written: above it, below where there is no room, and never beyond the window. */
export const popupPlace = {
  placement: 'top-start',
  offset: { mainAxis: GAP },
  floatingUi: {
    strategy: 'fixed',
    middleware: [
      shift({ padding: GAP }),
      size({
        padding: GAP,
        apply: ({ availableHeight, elements }) => {
          elements.floating.style.maxHeight = `${availableHeight}px`;
        },
      }),
    ],
  },
} as const satisfies Partial<SuggestionOptions>;

/** The popup beside the caret, for the editor's suggestion plugin. */
export function createSuggestionRenderer<Item>(
  options: SuggestionRendererOptions<Item>,
): NonNullable<SuggestionOptions<Item, Item>['render']> {
  return () => {
    const popup = new SuggestionPopup(options);
    return {
      onStart: (props) => popup.show(props, 0),
      onUpdate: (props) => popup.show(props),
      onKeyDown: ({ event }) => popup.handleKey(event),
      onExit: () => popup.close(),
    };
  };
}

class SuggestionPopup<Item> {
  private readonly id = `halvio-suggestions-${count++}`;
  private props: SuggestionProps<Item, Item> | undefined;
  private items: readonly Item[] = [];
  private highlighted = 0;
  private list: HTMLElement | undefined;
  private unmount: (() => void) | undefined;

  constructor(private readonly options: SuggestionRendererOptions<Item>) {}

  show(props: SuggestionProps<Item, Item>, highlighted = this.highlighted): void {
    this.props = props;
    // While the next items are on their way the old ones stay: the popup would flicker otherwise.
    if (props.loading) {
      return;
    }
    this.items = props.items.slice(0, this.options.maxItems ?? 10);
    if (!this.items.length) {
      this.hide();
      return;
    }
    this.highlighted = Math.min(highlighted, this.items.length - 1);
    this.list ??= this.open(props);
    this.list.replaceChildren(...this.items.map((item, index) => this.row(item, index)));
    this.highlight(this.highlighted);
  }

  handleKey(event: KeyboardEvent): boolean {
    const { length } = this.items;
    if (!length || EventUtils.isComposing(event)) {
      return false;
    }
    switch (event.key) {
      case 'ArrowDown':
        this.highlight((this.highlighted + 1) % length);
        return true;
      case 'ArrowUp':
        this.highlight((this.highlighted - 1 + length) % length);
        return true;
      case 'Enter':
      case 'Tab':
        // The old items needn't have to do with what has been typed since.
        return !this.props?.loading && this.choose(this.items[this.highlighted]);
      default:
        return false;
    }
  }

  close(): void {
    this.hide();
    this.props = undefined;
    this.highlighted = 0;
  }

  private open({ mount, editor }: SuggestionProps<Item, Item>): HTMLElement {
    const container = document.createElement('div');
    container.className = this.options.containerClass ?? `${CONTAINER} surface-elevated scrollable`;
    container.popover = 'manual';
    // What scrolls has to be in reach of the keyboard, though the editor keeps the focus.
    container.tabIndex = 0;
    container.addEventListener('mousedown', (event) => event.preventDefault());
    const list = document.createElement('ul');
    list.className = 'halvio-quill-mention-list';
    list.id = this.id;
    list.role = 'listbox';
    list.ariaLabel = 'Suggestions';
    container.append(list);
    const unmount = mount(container);
    // The top layer is the only place above dialogs.
    container.showPopover?.();
    const editorElement = editor.view.dom;
    editorElement.setAttribute('aria-controls', this.id);
    this.unmount = () => {
      unmount();
      editorElement.removeAttribute('aria-controls');
      editorElement.removeAttribute('aria-activedescendant');
    };
    return list;
  }

  private hide(): void {
    this.unmount?.();
    this.unmount = undefined;
    this.list = undefined;
    this.items = [];
  }

  private row(item: Item, index: number): HTMLElement {
    const row = document.createElement('li');
    row.className = 'halvio-quill-mention-item';
    row.id = `${this.id}-${index}`;
    row.role = 'option';
    row.append(this.options.renderItem(item));
    row.addEventListener('mousedown', ({ button }) => {
      if (button === 0) {
        this.choose(item);
      }
    });
    row.addEventListener('mousemove', () => this.highlight(index));
    return row;
  }

  private highlight(index: number): void {
    this.highlighted = index;
    [...(this.list?.children ?? [])].forEach((row, position) => {
      row.classList.toggle('selected', position === index);
      row.ariaSelected = String(position === index);
    });
    const row = this.list?.children[index];
    row?.scrollIntoView?.({ block: 'nearest' });
    if (row) {
      this.props?.editor.view.dom.setAttribute('aria-activedescendant', row.id);
    }
  }

  private choose(item: Item | undefined): boolean {
    if (item === undefined || !this.props) {
      return false;
    }
    this.options.onSelect(item, this.props);
    return true;
  }
}
