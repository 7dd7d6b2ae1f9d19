/*
 * Shows the grants that were collected before the dialog opened, and looks up icons and colours
 * for them in the chat state. The opener passes intro, sections and caveat as dialog data, so
 * nothing is fetched here. The helpers each take one grant and read the current space and channel
 * maps, with fallbacks for entries that those maps lack.
 */
import { Component, inject } from '@angular/core';
import { MAT_DIALOG_DATA } from '@angular/material/dialog';
import { MatTooltip } from '@angular/material/tooltip';

import { SpaceIconComponent, SpaceIconSubject } from '@client/chat/icons/space-icon.component';
import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { UserGroupIconComponent } from '@client/orgs/groups/user-group-icon.component';
import { GroupGrant } from '@client/orgs/groups/user-group-utils';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { Channel, ChannelPrivate, IconComponent } from '@client/ui-kit/icons';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { ChatTypes } from '@common/protocol/chat-enums';
import { UserGroup } from '@common/protocol/people-records';

/** The roles that people from outside would get in spaces and channels with their groups. */
export interface ElevatedGrantsData {
  readonly intro: string;
  readonly sections: readonly {
    /** The group; missing where there is only one. */
    readonly group?: UserGroup;
    readonly grants: readonly GroupGrant[];
  }[];
  /**
   * Set only when some group couldn't be checked, so the sections may not tell everything.
   */
  readonly caveat?: string;
}

/** Asks before guests or connected users get more rights than they have. Closes with the answer. */
@Component({
  selector: 'halvio-user-group-elevated-grants-dialog',
  imports: [
    DialogComponent,
    IconComponent,
    MatTooltip,
    SpaceIconComponent,
    TooltipIfClippedDirective,
    UserGroupIconComponent,
  ],
  templateUrl: './elevated-grants-dialog.component.html',
  styleUrl: './elevated-grants-dialog.component.scss',
})
export class ElevatedGrantsDialogComponent {
  protected readonly data = inject<ElevatedGrantsData>(MAT_DIALOG_DATA);
  private readonly chats = inject(HalvioDataState);

  protected spaceOf({ spaceId }: GroupGrant): SpaceIconSubject {
    // A space that isn't in the map gets the home icon, so its row still has a picture.
    return this.chats.spaceMap().get(spaceId) ?? { iconEmoji: 'home' };
  }

  protected channelIconOf({ channelType }: GroupGrant) {
    // Every type other than `Public` gets the private icon.
    return channelType === ChatTypes.Public ? Channel : ChannelPrivate;
  }

  protected channelColorOf({ channelId = '' }: GroupGrant): string {
    const color = this.chats.channelMap().get(channelId)?.channelColor;
    // Compares with undefined because 0 is a colour too: it gives `color-preset-0`, while a
    // missing channel or colour gives no class.
    return color === undefined ? '' : `color-preset-${color}`;
  }
}
