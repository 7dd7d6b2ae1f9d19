import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  ElementRef,
  TemplateRef,
  afterNextRender,
  contentChild,
  input,
  model,
  output,
  viewChild,
} from '@angular/core';

import { LoadStatus } from '@client/core/facade/loader';
import { moveFocus } from '@client/core/utils/web/move-focus';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { Arrow_Left } from '@client/ui-kit/icons/generated/Arrow_Left';
import { Icon } from '@client/ui-kit/icons/icon';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';
import { CollapseComponent } from '@client/ui-kit/motion/collapse.component';
import { SwapAnimateComponent, SwapDirective } from '@client/ui-kit/motion/swap-animate.component';

import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';

export interface DetailSection {
  readonly alias: string;
  readonly label: string;
  readonly icon: Icon;
  readonly badge?: string | undefined;
}

/**
 * The frame of a page about one record: the way back, the record's name (content that is projected as `[about]`), and
 * its sections, which the template `#content` draws for the chosen alias.
 */
@Component({
  selector: 'halvio-detail-page',
  imports: [
    ButtonComponent,
    ButtonNameDirective,
    CollapseComponent,
    ListItemComponent,
    LoadStateComponent,
    NgTemplateOutlet,
    SwapAnimateComponent,
    SwapDirective,
  ],
  templateUrl: './detail-page.component.html',
  styleUrl: './detail-page.component.scss',
})
export class DetailPageComponent {
  /** What the page is about, such as "Group". */
  readonly name = input.required<string>();
  readonly backLabel = input.required<string>();
  readonly sections = input.required<readonly DetailSection[]>();
  readonly section = model.required<string>();
  readonly status = input<LoadStatus>('there');
  /** Leaves the whole page to the section that is shown, which brings a way back itself. */
  readonly isSectionAlone = input(false);
  readonly back = output();
  /** The person wants to load the record again. */
  readonly retry = output();

  protected readonly content = contentChild.required<TemplateRef<{ $implicit: string }>>('content');
  protected readonly icons = { Arrow_Left };

  private readonly backButton = viewChild.required<unknown, ElementRef<HTMLElement>>('backButton', {
    read: ElementRef,
  });

  constructor() {
    // The focus was lost with the page that led here.
    afterNextRender(() => moveFocus(this.backButton().nativeElement));
  }
}
