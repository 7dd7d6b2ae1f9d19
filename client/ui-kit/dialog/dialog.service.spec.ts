import { Component, OnDestroy } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { MatDialog, MatDialogRef } from '@angular/material/dialog';

import { ServiceBus } from '@client/core/bus/service-bus';

import { DialogService } from './dialog.service';

@Component({ template: 'Settings' })
class SettingsDialog {}

describe('DialogService', () => {
  // The frame observes the end of its content, which doesn't work without a layout.
  beforeEach(() => {
    vi.stubGlobal(
      'IntersectionObserver',
      class {
        readonly observe = vi.fn();
        readonly disconnect = vi.fn();
      },
    );
  });
  afterEach(() => vi.unstubAllGlobals());

  const setUp = () => {
    const dialogs = TestBed.inject(DialogService);
    const platform = TestBed.inject(MatDialog);
    const closeLast = (result?: unknown) => platform.openDialogs.at(-1)?.close(result);
    return { dialogs, platform, closeLast };
  };

  it('leaves nothing open when the session ends', async () => {
    const { dialogs, platform } = setUp();
    void dialogs.openBAM(SettingsDialog);
    void dialogs.confirm({ message: 'Delete?' });
    TestBed.inject(ServiceBus).publish('Logout');
    await vi.waitFor(() => expect(platform.openDialogs).toHaveLength(0));
  });

  it('leaves only what is held open when somebody goes back', async () => {
    const { dialogs, platform } = setUp();
    void dialogs.openBAM(SettingsDialog);
    void dialogs.confirm({ message: 'Your new token' });
    const [settings, token] = platform.openDialogs;
    const letGo = dialogs.holdOpen(token as MatDialogRef<unknown>);
    window.dispatchEvent(new PopStateEvent('popstate'));
    await vi.waitFor(() => expect(platform.openDialogs).not.toContain(settings));
    expect(platform.openDialogs).toEqual([token]);
    letGo();
    window.dispatchEvent(new PopStateEvent('popstate'));
    await vi.waitFor(() => expect(platform.openDialogs).toHaveLength(0));
  });

  it('makes room on the page, and lets forms tell that from the end of their use', async () => {
    const { dialogs, platform, closeLast } = setUp();
    let wasUncovering: boolean | undefined;
    @Component({ template: 'Form' })
    class Form implements OnDestroy {
      ngOnDestroy(): void {
        wasUncovering = dialogs.isUncovering;
      }
    }
    void dialogs.openSheet(SettingsDialog);
    void dialogs.openBAM(Form);
    void dialogs.confirm({ message: 'Delete?' });
    dialogs.uncoverPage();
    await vi.waitFor(() => expect(platform.openDialogs).toHaveLength(1));
    expect(wasUncovering).toBe(true);

    closeLast();
    void dialogs.openBAM(Form);
    closeLast();
    await vi.waitFor(() => expect(wasUncovering).toBe(false));
  });

  it('opens a component type once until its callbacks have run', async () => {
    const { dialogs, platform, closeLast } = setUp();
    const calls: string[] = [];
    const first = dialogs.open(
      SettingsDialog,
      {},
      (result) => calls.push(`result ${String(result)}`),
      () => calls.push('cancel'),
      () => {
        calls.push('closed');
        void dialogs.open(SettingsDialog, {});
      },
    );

    const second = await dialogs.openBAM(SettingsDialog);
    expect(second).toBeUndefined();
    expect(platform.openDialogs).toHaveLength(1);

    closeLast('saved');
    await first;
    expect(calls).toEqual(['result saved', 'closed']);
    expect(platform.openDialogs).toHaveLength(0);

    void dialogs.open(SettingsDialog, {});
    expect(platform.openDialogs).toHaveLength(1);
  });

  it('gives the focus back at once, so that no key is lost', async () => {
    const opener = document.body.appendChild(document.createElement('button'));
    opener.focus();
    const { dialogs, closeLast } = setUp();
    void dialogs.open(SettingsDialog, {});
    TestBed.tick();
    expect(document.activeElement).not.toBe(opener);
    closeLast();
    await new Promise((resolve) => setTimeout(resolve));
    expect(document.activeElement).toBe(opener);
    opener.remove();
  });

  it('leaves the focus in the dialog below when what opened the upper one has gone', async () => {
    const { dialogs, closeLast } = setUp();
    void dialogs.openBAM(SettingsDialog);
    TestBed.tick();
    const opener = document
      .querySelector('mat-dialog-container')
      ?.appendChild(document.createElement('button'));
    opener?.focus();
    void dialogs.confirm({ message: 'Delete?' });
    TestBed.tick();
    opener?.remove();
    closeLast();
    await new Promise((resolve) => setTimeout(resolve));
    expect(document.activeElement?.tagName).toBe('MAT-DIALOG-CONTAINER');
  });

  it('closes one dialog for each press of Escape, however quick they are', async () => {
    const { dialogs, platform } = setUp();
    void dialogs.openBAM(SettingsDialog);
    void dialogs.confirm({ message: 'Delete?' });
    TestBed.tick();
    const press = () =>
      document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
    press();
    press();
    await vi.waitFor(() => expect(platform.openDialogs).toHaveLength(0));
  });

  it('keeps to the first answer when another key reaches a dialog that is closing', async () => {
    const { dialogs, closeLast } = setUp();
    const calls: unknown[] = [];
    const opened = dialogs.open(
      SettingsDialog,
      {},
      (result) => calls.push(result),
      () => calls.push('cancel'),
    );
    closeLast();
    closeLast('saved');
    await opened;
    expect(calls).toEqual(['cancel']);
  });

  it('lets a type open again after a callback that threw', async () => {
    const { dialogs, platform, closeLast } = setUp();
    const opened = dialogs.open(SettingsDialog, {}, undefined, () => {
      throw new Error('broken callback');
    });
    closeLast();
    await expect(opened).rejects.toThrow('broken callback');

    void dialogs.open(SettingsDialog, {});
    expect(platform.openDialogs).toHaveLength(1);
  });

  it('counts a result that nobody takes as a cancel', async () => {
    const { dialogs, closeLast } = setUp();
    const onCancel = vi.fn();
    const opened = dialogs.openPreview(SettingsDialog, undefined, undefined, onCancel);
    closeLast('anything');
    await opened;
    expect(onCancel).toHaveBeenCalledOnce();
  });

  it.each([
    ['defaults', {}, ['Cancel', 'OK']],
    ['a danger button', { dangerButton: 'Delete' }, ['Cancel', 'Delete']],
    [
      'a danger button beside a primary one',
      { primaryButton: 'Keep', dangerButton: 'Delete' },
      ['Cancel', 'Keep', 'Delete'],
    ],
    ['a button named without a value', { secondaryButton: undefined }, ['OK']],
    ['no secondary button wanted', { showSecondaryButton: false }, ['OK']],
    ['no label at all', { primaryButton: '', secondaryButton: '' }, []],
  ])('gives a confirmation its buttons: %s', (_, data, labels) => {
    const { dialogs } = setUp();
    void dialogs.confirm({ title: 'Sure?', message: 'Really?', ...data });
    TestBed.tick();
    const buttons = [...document.querySelectorAll('vyn-dialog-footer button')];
    expect(buttons.map((button) => button.textContent?.trim())).toEqual(labels);
  });
});
