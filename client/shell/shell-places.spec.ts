import { Component, InjectionToken, Type, inject, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { RunningService, startService } from '@client/chat/testing/running-service';
import { SignedInPage } from '@client/chat/testing/signed-in-page';
import { Feature, Features } from '@client/core/features/features';
import { Todos_Outline } from '@client/ui-kit/icons';

import { NotificationsMenuComponent } from './right-nav/notifications-menu.component';
import { RightNavComponent } from './right-nav/right-nav.component';
import { UserMenuComponent } from './right-nav/user-menu.component';

const CLICKS = new InjectionToken<string[]>('clicks', { factory: () => [] });
const icon = Todos_Outline;
const isOpen = signal(false);
const count = signal(0);

const button = (order: number, name: string) => ({
  order,
  name,
  icon,
  badge: () => count(),
  run: () => void inject(CLICKS).push(name),
});

@Component({ selector: 'halvio-no-page', template: '' })
class NoPage {}

const madeUp: Feature = {
  trayCommands: [button(70, 'Requests'), button(10, 'Call')],
  sidePanels: [
    {
      order: 30,
      id: 'todos',
      name: 'To Dos',
      width: 380,
      minWidth: 380,
      isVisible: isOpen,
      load: async () => NoPage,
      button: { icon, run: () => isOpen.update((open) => !open) },
    },
  ],
  notificationCommands: [button(10, 'Halvio notifications')],
  accountCommands: [button(10, 'Account settings')],
  statusCommands: [button(10, 'Status')],
  pages: [{ order: 10, path: 'organizations', load: async () => NoPage }],
};

let service: RunningService;
beforeAll(async () => (service = await startService()));
afterAll(() => service.stop());

async function show<Shown>(component: Type<Shown>) {
  const fixture = TestBed.createComponent(component);
  // Doesn't wait until the application is stable: requests that the test doesn't answer are repeated for a
  // while.
  const drawn = () => new Promise((resolve) => setTimeout(resolve)).then(() => fixture.detectChanges());
  await drawn();
  const texts = (selector: string) =>
    [...fixture.nativeElement.querySelectorAll(selector)].map((found) =>
      (found.ariaLabel ?? found.textContent).trim(),
    );
  const click = async (name: string) => {
    const all: HTMLElement[] = [...fixture.nativeElement.querySelectorAll('button, [cdkMenuItem]')];
    all.find((found) => found.textContent?.includes(name))?.click();
    await drawn();
  };
  return { texts, click };
}

it('shows what features bring in the tray and its menus, each at its place', async () => {
  await SignedInPage.open(service, 'ann@northwind.example');
  TestBed.inject(Features).use([madeUp]);
  const tray = await show(RightNavComponent);
  expect(tray.texts('.filler ~ *')).toEqual([
    'Call',
    'To Dos',
    'Notifications',
    'Requests',
    'Documentation',
    'Account settings',
  ]);
  await tray.click('To Dos');
  expect(isOpen()).toBe(true);
  expect(tray.texts('[aria-pressed=true]')).toEqual(['To Dos']);
  count.set(3);
  await tray.click('Requests');
  expect(tray.texts('.filler ~ *')).toContain('Requests3');

  const notifications = await show(NotificationsMenuComponent);
  expect(notifications.texts('li').at(-1)).toBe('Halvio notifications');
  const account = await show(UserMenuComponent);
  expect(account.texts('hr ~ li')).toEqual(['Account settings', 'Install desktop app', 'Logout']);
  await account.click('Account settings');
  expect(TestBed.inject(CLICKS)).toEqual(['Requests', 'Account settings']);
});
