import { inject } from '@angular/core';

import '@client/chat/conversation/header/header-control';
import '@client/chat/conversation/message/content/message-part';
import { TextMeasure } from '@client/chat/conversation/list/rows/text-measure';
import { isMember } from '@client/chat/screen-state/conversation/is-member';
import '@client/chat/store/calls/chat-calls';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { Feature } from '@client/core/features/features';
import { loadEarly } from '@client/core/first-screen/load-early';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { importAgain } from '@client/core/utils/async/import-again';
import '@client/orgs/admin/admin-pages';
import '@client/shell/shell-places';
import { Headset_Fill } from '@client/ui-kit/icons';

import { CurrentCall, loadCallFacade, loadRinger } from './current-call';
import { loadCallDock } from './dock/load-call-dock';
import { canAnswer } from './header/can-answer';
import { loadCallOptions } from './header/load-call-options';
import { WayBack } from './invite/way-back';
import { callBlockOf, readCall } from './message/call-message';

const flags = [FeatureFlag.EnableCalls];

/** Calls, from every conversation and beside every page. */
export const calls: Feature = {
  calls: [{ order: 10, flags, ofWindow: () => inject(CurrentCall) }],
  // Loads the code early: a call can ring at any moment, and whoever is rung wants to answer.
  listeners: [
    {
      order: 50,
      flags,
      start: () => {
        void inject(WayBack).offerAfterReload();
        loadEarly(loadRinger, loadCallFacade, loadCallDock, loadCallOptions);
      },
    },
  ],
  headerControls: [
    {
      order: 10,
      flags,
      isShown: (chat) => isMember(chat) && canAnswer(chat, inject(AuthFacade).currentUserId()),
      load: () =>
        importAgain(() => import('./header/channel-call.component')).then((m) => m.ChannelCallComponent),
    },
  ],
  orgDetails: [
    {
      order: 10,
      flags,
      height: 189,
      load: () =>
        importAgain(() => import('./backgrounds/org-call-backgrounds-upload.component')).then(
          (m) => m.OrgCallBackgroundsUploadComponent,
        ),
    },
  ],
  trayControls: [
    {
      order: 10,
      isShown: () => inject(CurrentCall).isThere(),
      load: loadCallOptions,
    },
  ],
  settingsPages: [
    {
      order: 50,
      flags,
      id: 'calls',
      name: 'Calls',
      load: () =>
        importAgain(() => import('./settings/call-settings-page.component')).then(
          (m) => m.CallSettingsPageComponent,
        ),
    },
  ],
  companions: [
    {
      order: 10,
      isShown: () => inject(CurrentCall).isDocked(),
      load: loadCallDock,
    },
  ],
  messageParts: [
    {
      order: 65,
      isIn: (message) => callBlockOf(message) !== undefined,
      standsForText: true,
      load: () =>
        importAgain(() => import('./message/call-message.component')).then((m) => m.CallMessageComponent),
      height: (message, width) => inject(TextMeasure).measureText(readCall(message).sentence || ' ', width),
      heightKey: (message) => readCall(message).sentence,
      heading: (message) => {
        const { title, isRunning } = readCall(message);
        return { icon: Headset_Fill, title, isActive: isRunning };
      },
      text: (message) => readCall(message).sentence,
    },
  ],
};
