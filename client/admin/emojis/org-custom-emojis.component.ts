import { Component, computed, inject, input, signal } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { CustomEmojisFacade } from '@client/orgs/custom-emoji/custom-emojis.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { Emoji_Fill, IconComponent } from '@client/ui-kit/icons';
import { SwapAnimateComponent, SwapDirective } from '@client/ui-kit/motion/swap-animate.component';
import { Tab, TabGroupComponent } from '@client/ui-kit/tabs/tab-group.component';
import { Permission } from '@common/protocol/permission';

import { EmojiCustomTabComponent } from './emoji-custom-tab.component';
import { EmojiPacksTabComponent } from './emoji-packs-tab.component';
import { EmojiSettingsTabComponent } from './emoji-settings-tab.component';
import { UploadEmojiDialogComponent } from './upload-emoji-dialog.component';

/** The page where an org looks after its emoji. */
@Component({
  selector: 'halvio-org-custom-emojis',
  imports: [
    ButtonComponent,
    EmojiCustomTabComponent,
    EmojiPacksTabComponent,
    EmojiSettingsTabComponent,
    IconComponent,
    SwapAnimateComponent,
    SwapDirective,
    TabGroupComponent,
  ],
  template: `
    <header>
      <vyn-icon class="icon-callout icon-callout-yellow" [icon]="icons.Emoji_Fill" />
      <h2>Emojis</h2>
      @if (canManage()) {
        <button class="vyn-button vyn-primary" (click)="upload()">Upload Emoji</button>
      }
    </header>
    <vyn-tab-group [tabs]="tabs()" [selectedTab]="tab()" (goTo)="tab.set($event)" />
    <div class="scroll-area" [style.--buffer.px]="rightSideBuffer()">
      <vyn-swap-animate [model]="tab()">
        <ng-template [vynSwap]="tab()" let-shown>
          @switch (shown) {
            @case ('packs') {
              <halvio-emoji-packs-tab [canEdit]="canEdit()" />
            }
            @case ('settings') {
              <halvio-emoji-settings-tab [canEdit]="canEdit()" />
            }
            @default {
              <halvio-emoji-custom-tab />
            }
          }
        </ng-template>
      </vyn-swap-animate>
    </div>
  `,
  styles: `
    @use '../../orgs/admin/admin-page' as *;

    @include admin-page;

    .scroll-area {
      @include scroll-area;

      flex: 1;
      min-height: 0;
    }
  `,
})
export class OrgCustomEmojisComponent {
  /** Pixels that the panel keeps free at the right; the scroll bar stands in them, at the panel's edge. */
  readonly rightSideBuffer = input.required<number>();

  private readonly emojis = inject(CustomEmojisFacade);
  private readonly dialogs = inject(DialogService);
  protected readonly canManage = this.emojis.canManageEmojis;
  protected readonly canEdit = inject(AuthFacade).hasPermission(Permission.UpdateOrgDetails);
  private readonly hasPacks = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableEmojiPacks);
  protected readonly icons = { Emoji_Fill };

  protected readonly tab = signal('custom');
  protected readonly tabs = computed((): readonly Tab[] => [
    { alias: 'custom', label: 'Custom' },
    ...(this.hasPacks() ? [{ alias: 'packs', label: 'Packs' }] : []),
    { alias: 'settings', label: 'Settings' },
  ]);

  constructor() {
    void this.emojis.loadCustomEmojis();
  }

  protected upload(): void {
    void this.dialogs.open(UploadEmojiDialogComponent, {});
  }
}
