import { CdkMenu, CdkMenuItem, CdkMenuTrigger } from '@angular/cdk/menu';
import { Component, computed, signal } from '@angular/core';

import { AvatarComponent } from '@client/ui-kit/avatar/avatar.component';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { ChipComponent } from '@client/ui-kit/chip/chip.component';
import { SelectionCheckComponent } from '@client/ui-kit/chip/selection-check.component';
import { Chat_Outline, Folder_Outline } from '@client/ui-kit/icons';
import { MenuAimDirective } from '@client/ui-kit/menu/menu-aim.directive';
import { CollapseComponent } from '@client/ui-kit/motion/collapse.component';
import { FadeComponent } from '@client/ui-kit/motion/fade.component';
import { SlideComponent } from '@client/ui-kit/motion/slide.component';
import { SwapAnimateComponent, SwapDirective } from '@client/ui-kit/motion/swap-animate.component';
import { Tab, TabGroupComponent } from '@client/ui-kit/tabs/tab-group.component';

/** What moves: motion wrappers, tabs, check marks, chips and menus. */
@Component({
  selector: 'gallery-motion',
  imports: [
    AvatarComponent,
    ButtonComponent,
    CdkMenu,
    CdkMenuItem,
    CdkMenuTrigger,
    ChipComponent,
    CollapseComponent,
    FadeComponent,
    MenuAimDirective,
    SelectionCheckComponent,
    SlideComponent,
    SwapAnimateComponent,
    SwapDirective,
    TabGroupComponent,
  ],
  templateUrl: './motion.page.html',
  styleUrl: '../gallery-page.scss',
})
export class MotionPage {
  protected readonly isOpen = signal(true);
  protected readonly page = signal(0);
  protected readonly isForward = signal(true);
  protected readonly isChecked = signal(true);
  protected readonly people = signal(['Mara Okafor', 'Lars Winther', 'Ben Sato']);
  protected readonly lines = computed(() => Array.from({ length: (this.page() % 3) + 1 }, (_, i) => i + 1));

  protected readonly tabs = signal<Tab[]>([
    { alias: 'messages', label: 'Messages', icon: Chat_Outline },
    { alias: 'files', label: 'Files', icon: Folder_Outline },
    { alias: 'people', label: 'People' },
  ]);
  protected readonly tab = signal('files');
  protected readonly smallTabs = namedTabs('small', ['Day', 'Week', 'Month']);
  protected readonly smallTab = signal('small-Day');
  protected readonly tinyTabs = namedTabs('tiny', ['AM', 'PM']);
  protected readonly tinyTab = signal('tiny-AM');
  protected readonly verticalTabs = namedTabs('vertical', ['Profile', 'Notifications', 'Security']);
  protected readonly verticalTab = signal('vertical-Profile');
  protected readonly wideTabs = namedTabs('wide', ['Everyone', 'Guests', 'Connected']);

  protected lengthen(): void {
    this.tabs.update(([first, ...others]) =>
      first ? [{ ...first, label: `${first.label} and threads` }, ...others] : others,
    );
  }

  protected turn(step: number): void {
    this.isForward.set(step > 0);
    this.page.update((page) => (page + step + 3) % 3);
  }

  protected dismiss(person: string): void {
    this.people.update((people) => people.filter((other) => other !== person));
  }
}

function namedTabs(group: string, labels: string[]): Tab[] {
  return labels.map((label) => ({ alias: `${group}-${label}`, label }));
}
