import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { filter, firstValueFrom, map, merge, timer } from 'rxjs';

import { AuthFacade } from '@client/core/auth/auth.facade';
import '@client/core/bus/core-bus-events';
import { ServiceBus } from '@client/core/bus/service-bus';
import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { LoggerService } from '@client/core/logging/logger.service';
import { fallbackAvatarImage, roundedAvatarImage } from '@client/core/notifications/org-image';
import { ServerEvents } from '@client/core/socket/server-events';
import { SoundNotificationService } from '@client/core/sounds/sound-notification.service';
import { SoundType } from '@client/core/sounds/sound-type';
import { BrowserWindowService } from '@client/core/window/browser-window.service';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { PushNotificationType } from '@common/protocol/chat-enums';
import { ServerEventOf } from '@common/protocol/server-event';

import { HalvioFacade } from '../../store/halvio-facade';
import { ChatAddresses } from './chat-addresses';

export type PushNotification = ServerEventOf<'PushNotification'> & { readonly uuid?: string };

/** How long the read mark may take to arrive when somebody is reading the chat in another window. */
const READ_MARK_MS = 1000;

/** Turns what the service pushes into sounds and notifications of the system. */
export class PushedNotifications {
  private readonly store = inject(HalvioFacade);
  private readonly auth = inject(AuthFacade);
  private readonly orgs = inject(OrgsFacade);
  private readonly bus = inject(ServiceBus);
  private readonly events = inject(ServerEvents);
  private readonly addresses = inject(ChatAddresses);
  private readonly router = inject(Router);
  private readonly browserWindow = inject(BrowserWindowService);
  private readonly desktop = inject(ElectronServiceBus);
  private readonly sounds = inject(SoundNotificationService);
  private readonly logger = inject(LoggerService);

  readonly handle = async (push: PushNotification): Promise<void> => {
    if (push.notificationType === PushNotificationType.MessagePosted) {
      await this.onMessage(push);
    } else if (push.notificationType === PushNotificationType.HalvioCallRinging) {
      await this.handleCallRingingPushNotification(push);
    }
  };

  private async onMessage(push: PushNotification): Promise<void> {
    const { chatId, isSoundMuted, additionalProperties } = push;
    if (this.store.isChatSeen(chatId) || (await this.isBeingRead(chatId))) {
      return;
    }
    if (!isSoundMuted) {
      this.sounds.play(SoundType.NewMessage);
    }
    const parentId = additionalProperties?.parentChannelId;
    await this.show(push, parentId ? path(parentId, 'threads', chatId) : path(chatId), () => {
      const chat = this.store.channelMap().get(chatId);
      if (chat) {
        void this.router.navigate(this.addresses.routeOf(chat));
      }
    });
  }

  /** Whether the person reads the chat right now, in any window. Nothing is announced after a log-out either. */
  private isBeingRead(chatId: string): Promise<boolean> {
    const isRead = this.events
      .of('InternalChatReadInformationUpdated', 'InternalChatReadInformationsBulkUpdated')
      .pipe(filter((event) => readChatIds(event).includes(chatId)));
    return firstValueFrom(
      merge(
        merge(isRead, this.bus.on('Logout')).pipe(map(() => true)),
        timer(READ_MARK_MS).pipe(map(() => false)),
      ),
    );
  }

  /**
   * Rings, and shows a notification unless the window is active. Calls of call rooms are handled elsewhere.
   */
  readonly handleCallRingingPushNotification = async (push: PushNotification): Promise<void> => {
    const { chatId, isSoundMuted, additionalProperties: { callRoomId, halvioCallId = '' } = {} } = push;
    if (callRoomId) {
      return;
    }
    if (!isSoundMuted) {
      this.noteUnknownRingtone();
      this.store.playRingtone();
    }
    if (!this.browserWindow.windowIsActive()) {
      const query = new URLSearchParams({ halvioCallId, halvioCallChannelId: chatId });
      await this.show(push, `${path(chatId)}?${query}`);
    }
  };

  private noteUnknownRingtone(): void {
    const settings = this.store.globalHalvioUserSettings().callUserSettings;
    const ringtone = settings?.desktopSoundConfig.callRingtone;
    if (!settings) {
      this.logger.warn('[HalvioDataState] No call user settings found, defaulting ringtone');
    } else if (ringtone !== 1) {
      this.logger.warn(`[HalvioDataState] Unknown call ringtone setting ${ringtone}, defaulting ringtone`);
    }
  }

  /** A click brings the window to the front, and the person to the org and chat it is about. */
  private async show(
    push: PushNotification,
    pathInOtherOrg: string,
    goInThisOrg?: () => void,
  ): Promise<void> {
    const { uuid = '', title, message, principalOrgId, orgId } = push;
    const icon = await this.orgIcon(principalOrgId || orgId);
    const onClick = () => {
      const currentOrgId = this.auth.currentOrgId();
      if (!currentOrgId) {
        return;
      }
      this.desktop.focusWindow();
      if (principalOrgId && principalOrgId !== currentOrgId) {
        this.orgs.switchOrgs(principalOrgId, pathInOtherOrg);
      } else {
        goInThisOrg?.();
      }
    };
    this.browserWindow.showNotification(uuid, title, message, onClick, icon);
  }

  private async orgIcon(orgId: string): Promise<string | undefined> {
    const org = this.orgs.orgsMap().get(orgId);
    if (!org) {
      return undefined;
    }
    const letter = () => fallbackAvatarImage(org.avatarColor ?? 1, org.name);
    try {
      return await (org.logoUrl ? roundedAvatarImage(org.logoUrl).catch(letter) : letter());
    } catch {
      // Without its picture the notification is still shown.
      return undefined;
    }
  }
}

/** The chats in which nothing is unread any more, by what the service tells all windows. */
function readChatIds(
  event: ServerEventOf<'InternalChatReadInformationUpdated' | 'InternalChatReadInformationsBulkUpdated'>,
): readonly string[] {
  const informations = event.type === 'InternalChatReadInformationUpdated' ? [event] : event.readInformations;
  return informations
    .filter(({ unreadMessageCount }) => unreadMessageCount === 0)
    .map(({ internalChatId }) => internalChatId);
}

const path = (...parts: readonly string[]) => `/${parts.map(encodeURIComponent).join('/')}`;
