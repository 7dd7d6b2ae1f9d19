import { TestBed } from '@angular/core/testing';

import { ElectronServiceBus } from '../desktop-bridge/electron-service-bus';
import { WindowToken } from '../environment/window-token';
import { FeedbackRecorder, provideFeedbackRecorder } from '../feedback/testing/feedback-recorder';
import { OauthFlowService } from './oauth-flow.service';

const BLOCKED = 'Your browser blocked the app window. Allow pop-ups for Halvio and try again.';

function navigateTo(url: string, { isElectronApp = false, isBlocked = false } = {}) {
  const opened = { opener: 'this client' };
  const open = vi.fn(() => (isBlocked ? null : opened));
  const feedback = new FeedbackRecorder();
  TestBed.configureTestingModule({
    providers: [
      provideFeedbackRecorder(feedback),
      { provide: WindowToken, useValue: { open } },
      { provide: ElectronServiceBus, useValue: { isElectronApp } },
    ],
  });
  TestBed.inject(OauthFlowService).navigateTo(url);
  return { open, opened, errors: feedback.errors.map(({ message }) => message) };
}

it('opens a window that cannot reach the client', () => {
  const { open, opened, errors } = navigateTo('https://apps.example/install');
  expect(open).toHaveBeenCalledExactlyOnceWith('https://apps.example/install', '_blank');
  expect(opened.opener).toBeNull();
  expect(errors).toEqual([]);
});

it.each([
  ['in a browser', false, [BLOCKED]],
  ['not in the desktop app, which opens the browser', true, []],
])('tells of a blocked window %s', (_, isElectronApp, expected) => {
  expect(navigateTo('https://apps.example', { isElectronApp, isBlocked: true }).errors).toEqual(expected);
});

it('runs no script in place of an address', () => {
  const { open, errors } = navigateTo('javascript:alert(1)');
  expect(open).not.toHaveBeenCalled();
  expect(errors).toHaveLength(1);
});
