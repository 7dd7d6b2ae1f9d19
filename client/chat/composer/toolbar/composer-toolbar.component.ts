import { CdkMenu, CdkMenuItem, CdkMenuItemRadio, CdkMenuTrigger } from '@angular/cdk/menu';
import { ConnectedPosition } from '@angular/cdk/overlay';
import {
  Component,
  DestroyRef,
  ElementRef,
  afterNextRender,
  computed,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
  viewChild,
  viewChildren,
} from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { ShownCommand } from '@client/ui-kit/commands/command-entry';
import {
  TableCommand,
  TableContextItemsComponent,
} from '@client/ui-kit/context-menu/table-context-items.component';
import { VynEmojiService } from '@client/ui-kit/emoji/panel/vyn-emoji.service';
import { H1, H2, H3, H4, Icon, Overflow, Text } from '@client/ui-kit/icons';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';
import { MenuAimDirective } from '@client/ui-kit/menu/menu-aim.directive';

import type { SelectionFormats } from '../editor/formats';
import {
  MENU_GROUPS,
  TOOLBAR_GROUPS,
  ToolbarButton,
  ToolbarMetrics,
  computeOverflowButtons,
  observeToolbarResize,
} from './toolbar-layout';
import { TOOLS, Tool } from './tools';

export interface ToolUse {
  readonly tool: Tool;
  /** As wide as the button and as high as the composer, so that what opens there doesn't cover the text. */
  readonly rectangle: DOMRect;
}

/** Headings below this level are shown as this one. */
const DEEPEST_HEADING = 4;
const HEADING_ICONS: readonly Icon[] = [Text, H1, H2, H3, H4];

/** Between a menu and what it stands at. */
const GAP = 8;
const ABOVE_START: ConnectedPosition[] = [
  { originX: 'start', originY: 'top', overlayX: 'start', overlayY: 'bottom', offsetY: -GAP },
  { originX: 'start', originY: 'bottom', overlayX: 'start', overlayY: 'top', offsetY: GAP },
];

/** The composer's row of tools; those that find no room in it move into a menu. */
@Component({
  selector: 'halvio-composer-toolbar',
  imports: [
    ButtonComponent,
    CdkMenu,
    CdkMenuItem,
    CdkMenuItemRadio,
    CdkMenuTrigger,
    ListItemComponent,
    MatTooltip,
    MenuAimDirective,
    TableContextItemsComponent,
  ],
  templateUrl: './composer-toolbar.component.html',
  styleUrl: './composer-toolbar.component.scss',
  host: {
    role: 'toolbar',
    'aria-label': 'Formatting',
    '(keydown)': 'moveFocus($event)',
    // The text keeps its focus and selection while the mouse works here.
    '(mousedown)': '$event.preventDefault()',
  },
})
export class ComposerToolbarComponent {
  readonly buttons = input.required<readonly ToolbarButton[]>();
  readonly disabledButtons = input<readonly ToolbarButton[]>([]);
  readonly selection = input.required<SelectionFormats>();
  /** What can be attached. With one command the button runs it; with several it opens a menu. */
  readonly attachCommands = input<readonly ShownCommand[]>([]);
  /** Why nothing more can be attached. Undefined as long as something can. */
  readonly whyNoAttachment = input<string>();
  /** The whole composer. Menus open outside of it, because they act on its text. */
  readonly box = input.required<HTMLElement>();

  readonly used = output<ToolUse>();
  readonly headingChosen = output<number>();
  readonly tableCommand = output<TableCommand>();

  protected readonly icons = { Overflow };
  /** While the emoji panel is open there are no tooltips: they would look out from under it. */
  protected readonly emojiPanelIsShown = inject(VynEmojiService).panelIsShown;
  protected readonly aboveItem = ABOVE_START;
  protected readonly aboveStart = this.besideBox('start');
  protected readonly aboveEnd = this.besideBox('end');
  protected readonly headings = ['Normal text', 'Heading 1', 'Heading 2', 'Heading 3', 'Heading 4'];

  private readonly metrics = signal<ToolbarMetrics | undefined>(undefined);
  protected readonly overflowed = computed(() => computeOverflowButtons(this.metrics(), this.buttons()));
  protected readonly groups = computed(() => toolsIn(TOOLBAR_GROUPS, this.buttons()));
  protected readonly menuGroups = computed(() => toolsIn(MENU_GROUPS, this.overflowed()));
  protected readonly headingLevel = computed(() => Math.min(this.selection().headingLevel, DEEPEST_HEADING));

  /** One tool of the row is in the tab order; the arrow keys lead to the others. */
  private readonly lastFocused = signal<ToolbarButton | 'more'>('emoji');
  protected readonly tabStop = computed(() => {
    const last = this.lastFocused();
    const isShown = last === 'more' ? this.overflowed().length > 0 : this.isInRow(last);
    return isShown ? last : (this.buttons().find((key) => this.isInRow(key)) ?? 'more');
  });

  private readonly strip = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly tooltips = viewChildren(MatTooltip);
  private readonly moreButton = viewChild('more', { read: ElementRef<HTMLElement> });

  constructor() {
    const destroyRef = inject(DestroyRef);
    // Hides the name of the tool that was used last. The pointer still rests there, and it would cover what is written.
    effect(() => {
      this.selection();
      untracked(this.tooltips).forEach((tooltip) => tooltip.hide());
    });
    afterNextRender(() => {
      const sample = this.strip.querySelector<HTMLElement>('[data-tool]');
      if (sample) {
        const observer = observeToolbarResize(this.strip, sample, this.metrics);
        destroyRef.onDestroy(() => observer.disconnect());
      }
    });
  }

  /** Above the composer, or below where there is no room. Measured at each opening, since the text grows. */
  private besideBox(side: 'start' | 'end'): ConnectedPosition[] {
    const distance = (edge: 'top' | 'bottom') => {
      const row = this.strip.querySelector('.group:not(.empty)') ?? this.strip;
      return this.box().getBoundingClientRect()[edge] - row.getBoundingClientRect()[edge];
    };
    return [
      {
        originX: side,
        originY: 'top',
        overlayX: side,
        overlayY: 'bottom',
        get offsetY() {
          return distance('top') - GAP;
        },
      },
      {
        originX: side,
        originY: 'bottom',
        overlayX: side,
        overlayY: 'top',
        get offsetY() {
          return distance('bottom') + GAP;
        },
      },
      // Over the composer, in a window that has no room above or below.
      { originX: side, originY: 'top', overlayX: side, overlayY: 'bottom', offsetY: -GAP },
    ];
  }

  protected isInRow(key: ToolbarButton): boolean {
    return this.buttons().includes(key) && !this.overflowed().includes(key);
  }

  protected hasShown(group: readonly Tool[]): boolean {
    return group.some(({ key }) => this.isInRow(key));
  }

  protected isDisabled(key: ToolbarButton): boolean {
    return this.disabledButtons().includes(key) || (key === 'attach' && this.whyNoAttachment() !== undefined);
  }

  protected hasMenu(key: ToolbarButton): boolean {
    return (
      key === 'heading' ||
      (key === 'table' && this.selection().table !== undefined) ||
      (key === 'attach' && this.attachCommands().length > 1 && this.whyNoAttachment() === undefined)
    );
  }

  protected labelOf({ key, label }: Tool): string {
    if (key === 'table') {
      return this.hasMenu(key) ? 'Table actions' : label;
    }
    if (key !== 'attach') {
      return label;
    }
    return this.whyNoAttachment() ?? (this.attachCommands().length > 1 ? label : 'Upload File');
  }

  protected isPressed({ key, format }: Tool): boolean {
    switch (key) {
      case 'heading':
        return this.headingLevel() > 0;
      case 'table':
        return this.hasMenu(key);
      default:
        return format !== undefined && this.selection().formats.includes(format);
    }
  }

  protected iconOf({ key, icon }: Tool): Icon {
    return key === 'heading' ? (HEADING_ICONS[this.headingLevel()] ?? icon) : icon;
  }

  protected use(tool: Tool, event: Event): void {
    if (!this.isDisabled(tool.key)) {
      this.run(tool, event.currentTarget as HTMLElement);
    }
  }

  protected useFromMenu(tool: Tool): void {
    const button = this.moreButton()?.nativeElement as HTMLElement;
    afterMenu(() => this.run(tool, button));
  }

  protected attach(command: ShownCommand): void {
    afterMenu(() => command.run());
  }

  protected chooseHeading(level: number): void {
    afterMenu(() => this.headingChosen.emit(level));
  }

  protected changeTable(command: TableCommand): void {
    afterMenu(() => this.tableCommand.emit(command));
  }

  private run(tool: Tool, button: HTMLElement): void {
    if (tool.key === 'attach') {
      this.attachCommands()[0]?.run();
    } else {
      const { left, width } = button.getBoundingClientRect();
      const { top, height } = this.box().getBoundingClientRect();
      this.used.emit({ tool, rectangle: new DOMRect(left, top, width, height) });
    }
  }

  protected focused(event: FocusEvent): void {
    const key = (event.target as HTMLElement).dataset['tool'] as ToolbarButton | 'more' | undefined;
    if (key) {
      this.lastFocused.set(key);
    }
  }

  protected moveFocus(event: KeyboardEvent): void {
    const tools = [...this.strip.querySelectorAll<HTMLButtonElement>('[data-tool]:not(.hidden)')];
    const current = tools.findIndex((tool) => tool === event.target);
    const next = {
      ArrowRight: (current + 1) % tools.length,
      ArrowLeft: (current - 1 + tools.length) % tools.length,
      Home: 0,
      End: tools.length - 1,
    }[event.key];
    if (current >= 0 && next !== undefined) {
      event.preventDefault();
      tools[next]?.focus();
    }
  }
}

/** A closing menu gives the focus back to its button, so that what was chosen has to wait for that. */
const afterMenu = (run: () => void) => setTimeout(run);

function toolsIn(groups: readonly (readonly ToolbarButton[])[], keys: readonly ToolbarButton[]): Tool[][] {
  return groups
    .map((group) => group.filter((key) => keys.includes(key)).flatMap((key) => TOOLS.get(key) ?? []))
    .filter((tools) => tools.length > 0);
}
