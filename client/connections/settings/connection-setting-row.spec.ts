/*
 * Checks that a setting row keeps a switch the person has moved while the connection is replaced
 * during editing, and takes over the connection's value again after saving. It drives the real
 * component through its buttons, with only the save command mocked.
 */
import { inputBinding, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { ConnectionCommands } from '@client/orgs/org/connections/connection-commands';
import { ShownConnection } from '@client/orgs/org/connections/external-connection';

import { ConnectionSettingRowComponent } from './connection-setting-row.component';
import { CONNECTION_SETTINGS } from './connection-settings';

/**
 * Builds a new object at each call. The row compares connections by identity, so even equal values
 * count as a change.
 */
const active = (allowNicknames: boolean) =>
  ({ id: 'c', connectionStatus: 'Active', allowNicknames }) as ShownConnection;

it('a switch that somebody has moved stays so while the connection changes, and follows it otherwise', async () => {
  const save = vi.fn().mockResolvedValue(undefined);
  TestBed.configureTestingModule({
    providers: [{ provide: ConnectionCommands, useValue: { updateExternalConnectionAllowNicknames: save } }],
  });
  const connection = signal(active(true));
  // Index 3 is the nicknames setting, which matches both the mocked command and the field that
  // active() fills.
  const fixture = TestBed.createComponent(ConnectionSettingRowComponent, {
    bindings: [inputBinding('setting', () => CONNECTION_SETTINGS[3]), inputBinding('connection', connection)],
  });
  const element = fixture.nativeElement as HTMLElement;
  const press = async (name: string) => {
    [...element.querySelectorAll('button')].find((one) => one.textContent?.trim() === name)?.click();
    await fixture.whenStable();
  };
  const box = () => element.querySelector('input');
  await fixture.whenStable();
  await press('Edit');
  expect(box()?.checked).toBe(true);
  box()?.click();
  // Still says true, yet the box must stay off because the row is being edited.
  connection.set(active(true));
  await fixture.whenStable();
  expect(box()?.checked).toBe(false);
  await press('Save');
  expect(save).toHaveBeenCalledWith('c', false);

  // Editing has ended, so this new object resets the switch from false to true.
  connection.set(active(true));
  await fixture.whenStable();
  await press('Edit');
  expect(box()?.checked).toBe(true);
});
