import { CdkMenu, CdkMenuItemRadio, CdkMenuTrigger } from '@angular/cdk/menu';
import { Component, computed, inject, input, output } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import {
  AdjustViewSmall_Auto,
  AdjustViewSmall_Compact,
  AdjustViewSmall_Spotlight,
  AdjustViewWide_Auto,
  AdjustViewWide_Compact,
  AdjustViewWide_Spotlight,
  ChangeView_Outline,
  Headset_Outline,
  PopIn_Outline,
  PopOut_Outline,
  Settings_Outline,
} from '@client/ui-kit/icons';
import { IconComponent } from '@client/ui-kit/icons/icon.component';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';
import { ThemeService } from '@client/ui-kit/theme/theme.service';

import { CallParticipant } from '../port/call-port';
import { CallLayoutMode } from '../view/call-layout-mode';

const CONNECTIONS = {
  unknown: undefined,
  excellent: { bars: 3, label: 'Connection: Excellent', tooltip: 'Connection: Excellent' },
  good: { bars: 2, label: 'Connection: Good', tooltip: 'Connection: Good' },
  poor: {
    bars: 1,
    label: 'Connection: Poor',
    tooltip: 'Poor connection. Video may freeze or look blurry.',
  },
} as const;

/** The line above the call: how many take part, how good the own connection is, and how the pictures are arranged. */
@Component({
  selector: 'halvio-call-header',
  imports: [
    ButtonComponent,
    ButtonNameDirective,
    CdkMenu,
    CdkMenuItemRadio,
    CdkMenuTrigger,
    IconComponent,
    ListItemComponent,
    MatTooltip,
  ],
  templateUrl: './call-header.component.html',
  styleUrl: './call-header.component.scss',
  host: { '[class.beside-buttons]': 'isStandalone() && desktop.isMacElectronApp()' },
})
export class CallHeaderComponent {
  readonly participantCount = input.required<number>();
  readonly layoutMode = input.required<CallLayoutMode>();
  readonly connectionQuality = input<CallParticipant['connectionQuality']>();

  /** Whether the call shows in a window of its own. */
  readonly isStandalone = input(false);
  /** Whether the call can move into a window of its own, and back. */
  readonly canMove = input(true);

  /** Whether the person is in the call, with the first devices chosen. */
  readonly isInitialized = input(true);

  readonly openSettings = output();
  readonly togglePopOut = output();
  readonly setAutoLayout = output();
  readonly setSpotlightLayout = output();
  readonly setCompactLayout = output();

  protected readonly themes = inject(ThemeService);
  protected readonly desktop = inject(ElectronServiceBus);
  protected readonly icons = {
    ChangeView_Outline,
    Headset_Outline,
    PopIn_Outline,
    PopOut_Outline,
    Settings_Outline,
  };
  protected readonly connection = computed(() => CONNECTIONS[this.connectionQuality() ?? 'unknown']);
  protected readonly layouts = [
    {
      mode: CallLayoutMode.Auto,
      name: 'Auto',
      icon: AdjustViewSmall_Auto,
      wideIcon: AdjustViewWide_Auto,
      chosen: this.setAutoLayout,
    },
    {
      mode: CallLayoutMode.Spotlight,
      name: 'Spotlight',
      icon: AdjustViewSmall_Spotlight,
      wideIcon: AdjustViewWide_Spotlight,
      chosen: this.setSpotlightLayout,
    },
    {
      mode: CallLayoutMode.Compact,
      name: 'Compact',
      icon: AdjustViewSmall_Compact,
      wideIcon: AdjustViewWide_Compact,
      chosen: this.setCompactLayout,
    },
  ];
}
