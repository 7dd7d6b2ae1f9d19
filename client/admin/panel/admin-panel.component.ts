import {
  Component,
  ElementRef,
  afterRenderEffect,
  computed,
  effect,
  inject,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatDialogRef } from '@angular/material/dialog';
import { MatTooltip } from '@angular/material/tooltip';
import { fromEvent, merge, timer } from 'rxjs';

import { ServiceBus } from '@client/core/bus/service-bus';
import { Features } from '@client/core/features/features';
import { shownEntries } from '@client/core/features/shown-entries';
import { moveFocus } from '@client/core/utils/web/move-focus';
import { AdminNavigation, AdminPageInputs } from '@client/orgs/admin/admin-navigation';
import { AdminNavAliases } from '@client/orgs/admin/admin-pages';
import { AdminPanelRequest } from '@client/orgs/admin/admin-panel-request';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { OrgLogoComponent } from '@client/ui-kit/avatar/org-logo.component';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { LoadedComponentComponent } from '@client/ui-kit/commands/loaded-component.component';
import { Close_Large } from '@client/ui-kit/icons';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { CollapseComponent } from '@client/ui-kit/motion/collapse.component';
import { SwapAnimateComponent, SwapDirective } from '@client/ui-kit/motion/swap-animate.component';
import { ShowChosenDirective } from '@client/ui-kit/scroll/show-chosen.directive';

/** The time after which the panel has its place in the window. */
const FIRST_MEASUREMENT_MS = 200;

/** The sheet in which the people who run an org manage it, one page at a time. */
@Component({
  selector: 'halvio-admin-panel',
  imports: [
    ButtonComponent,
    CollapseComponent,
    ListItemComponent,
    LoadedComponentComponent,
    LoaderComponent,
    MatTooltip,
    OrgLogoComponent,
    ShowChosenDirective,
    SwapAnimateComponent,
    SwapDirective,
    TooltipIfClippedDirective,
  ],
  templateUrl: './admin-panel.component.html',
  styleUrl: './admin-panel.component.scss',
  providers: [AdminNavigation],
})
export class AdminPanelComponent {
  private readonly handle = inject<MatDialogRef<unknown>>(MatDialogRef);
  private readonly request = inject(AdminPanelRequest).page;
  protected readonly navigation = inject(AdminNavigation);
  protected readonly org = inject(OrgsFacade).currentOrg;
  protected readonly icons = { Close_Large };

  private readonly pages = shownEntries(inject(Features).at('adminPages'), () => undefined);
  protected readonly links = computed(() =>
    this.pages().flatMap(({ alias, link }) => (link ? [{ alias, ...link }] : [])),
  );

  /** The page that shows. If it has been switched off, or closed to this person, the first one takes its place. */
  protected readonly page = computed(() => {
    const aliases = [this.navigation.currentNavAlias(), this.links()[0]?.alias];
    return aliases.flatMap((alias) => this.pages().find((page) => page.alias === alias) ?? [])[0];
  });

  private readonly list = viewChild.required<ElementRef<HTMLElement>>('list');
  private readonly pageArea = viewChild.required<ElementRef<HTMLElement>>('pageArea');
  protected readonly rightSideBuffer = signal(0);

  constructor() {
    const first = this.links()[0];
    if (first) {
      this.navigation.goTo(first.alias);
    }
    // Called here too, so that the first page isn't drawn when another one is wanted.
    this.followRequest();
    effect(() => this.followRequest());

    afterRenderEffect(() => {
      // Moves the focus, which would disappear with the page that led here.
      if (this.page()?.link) {
        moveFocus(this.pageArea().nativeElement, this.list().nativeElement.querySelector('[aria-current]'));
      }
    });

    merge(timer(FIRST_MEASUREMENT_MS), fromEvent(window, 'resize'))
      .pipe(takeUntilDestroyed())
      .subscribe(() => {
        const { width, right } = this.pageArea().nativeElement.getBoundingClientRect();
        this.rightSideBuffer.set(width ? window.innerWidth - right : 0);
      });

    const bus = inject(ServiceBus);
    merge(bus.on('CloseAdminPanel'), bus.on('ResetData'))
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.close());
  }

  protected close(): void {
    this.handle.close();
  }

  private followRequest(): void {
    const wanted = this.request();
    untracked(() => {
      if (wanted && this.canShow(wanted.alias, wanted.inputs)) {
        this.navigation.goTo(wanted.alias, wanted.inputs);
      }
      this.request.set(undefined);
    });
  }

  /** Whether a page can be shown. One without a link shows a record, so it needs to know which. */
  private canShow(wanted: AdminNavAliases, inputs: AdminPageInputs | undefined): boolean {
    const page = this.pages().find(({ alias }) => alias === wanted);
    return Boolean(page && (page.link || inputs));
  }
}
