/*
 * Checks that two quick clicks on the button of `TotpFactorComponent` request a single
 * registration.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { AuthFacade } from '@client/core/auth/auth.facade';

import { OwnFactors } from './own-factors';
import { TotpFactorComponent } from './totp-factor.component';

it('a double click sets up one authenticator app: the code of another secret would be refused', async () => {
  // Resolving to `undefined` ends `register()` before it would open a dialog.
  const registerTotp = vi.fn().mockResolvedValue(undefined);
  TestBed.configureTestingModule({
    providers: [
      { provide: AuthFacade, useValue: { registerTotp } },
      { provide: OwnFactors, useValue: { record: signal({}), prove: () => Promise.resolve(true) } },
    ],
  });
  const fixture = TestBed.createComponent(TotpFactorComponent);
  await fixture.whenStable();
  const button = (fixture.nativeElement as HTMLElement).querySelector('button');
  button?.click();
  // This click comes before the promise of `prove()` has been handled, so only the `isBusy` check
  // can hold it back.
  button?.click();
  await fixture.whenStable();
  await vi.waitFor(() => expect(registerTotp).toHaveBeenCalled());
  expect(registerTotp).toHaveBeenCalledTimes(1);
});
