/*
 * Drives the sign-in frame through a small host page and checks which content wins when several
 * states are set together, how the wizard dots follow their two inputs, and that the product's
 * name is left out in the desktop app. Every test calls `open`, which configures the test module,
 * renders `TestPage` and returns its instance and DOM. A test then changes signals of that page,
 * awaits `whenStable` and reads the DOM again.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';

import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { environment } from '@client/core/environment/environment';

import { AuthWrapperComponent } from './auth-wrapper.component';

@Component({
  imports: [AuthWrapperComponent],
  template: `
    <halvio-auth-wrapper
      [superWideContainer]="true"
      [error]="error()"
      [magicLinkEmailSent]="isLinkSent()"
      [resetPasswordEmailSent]="isResetSent()"
      [wizardStepCount]="steps()[0]"
      [wizardStep]="steps()[1]"
      >The page</halvio-auth-wrapper
    >
  `,
})
class TestPage {
  readonly error = signal('');
  readonly isLinkSent = signal(false);
  readonly isResetSent = signal(false);
  /**
   * The empty tuple leaves both wizard inputs undefined, so no dots are drawn until a test sets a
   * pair.
   */
  readonly steps = signal<readonly [number?, number?]>([]);
}

async function open(isElectronApp = false) {
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: environment, useValue: { supportEmail: 'help@x.example', uri: { publicSite: '/' } } },
      { provide: ElectronServiceBus, useValue: { isElectronApp } },
    ],
  });
  const fixture = TestBed.createComponent(TestPage);
  await fixture.whenStable();
  const host = fixture.nativeElement as HTMLElement;
  return {
    fixture,
    page: fixture.componentInstance,
    host,
    main: () => host.querySelector('main')?.textContent ?? '',
  };
}

describe('AuthWrapperComponent', () => {
  it('shows an error before a mail on its way, and that before the page', async () => {
    const { fixture, page, host, main } = await open();
    const isSuperWide = () => host.querySelector('.super-wide') !== null;
    expect([main(), isSuperWide()]).toEqual(['The page', true]);

    // The states pile up from here: the reset mail stays set when the link mail and then the error
    // join it, so each expectation shows a precedence and not just a lone state.
    page.isResetSent.set(true);
    await fixture.whenStable();
    expect(main()).toContain('A password reset email has been sent with a link');
    page.isLinkSent.set(true);
    await fixture.whenStable();
    expect(main()).toContain('An email has been sent with a link');

    page.error.set('It failed.');
    await fixture.whenStable();
    expect(main()).toMatch(/^Whoops!\s*It failed\.\s*Return to login$/);
    expect(isSuperWide()).toBe(false);
  });

  // Step 5 of 3 still draws three dots but lights none, since each dot compares its own number, 0
  // to 2, with the step. If either input is undefined, there are no dots.
  it.each([
    [
      [3, 0],
      [true, false, false],
    ],
    [
      [3, 5],
      [false, false, false],
    ],
    [[3, undefined], []],
    [[undefined, 1], []],
  ] as [[number?, number?], boolean[]][])('draws the steps %j as %j', async (steps, dots) => {
    const { fixture, page, host } = await open();
    page.steps.set(steps);
    await fixture.whenStable();
    const drawn = [...host.querySelectorAll('halvio-wizard-steps span')];
    expect(drawn.map(({ className }) => className === 'active')).toEqual(dots);
  });

  it('leaves the name to the title bar inside the desktop app', async () => {
    const { host } = await open(true);
    expect(host.querySelector('halvio-word-mark')).toBeNull();
  });
});
