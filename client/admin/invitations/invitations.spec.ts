import { TestBed } from '@angular/core/testing';

import { LocationConfigService } from '@client/core/location/location-config.service';
import { startSignedIn } from '@client/orgs/testing/signed-in-page';
import { UsersApi } from '@client/orgs/users/users-api';

import { Invitations } from './invitations';

function setUp(answers: readonly boolean[]) {
  const api = {
    bulkImportUsers: vi.fn(async (_: readonly object[]) => {
      if (!answers[api.bulkImportUsers.mock.calls.length - 1]) {
        throw new Error('Gone');
      }
    }),
  };
  const location = { registrationRedirectBase: 'http://here/registration-authenticate', prNumber: '42' };
  const { feedback } = startSignedIn([
    { provide: UsersApi, useValue: api },
    { provide: LocationConfigService, useValue: location },
  ]);
  const people = Array.from({ length: 120 }, (_, index) => ({ email: `p${index}@a.example` }));
  const sizes = () => api.bulkImportUsers.mock.calls.map(([slice]) => slice.length);
  return { api, feedback, sizes, run: () => TestBed.inject(Invitations).bulkImportUsers(people) };
}

afterEach(() => vi.useRealTimers());

it('imports people in slices, one after the other, and says once that it is done', async () => {
  const { api, feedback, sizes, run } = setUp([true, true, true]);
  await run();
  expect(sizes()).toEqual([50, 50, 20]);
  expect(api.bulkImportUsers).toHaveBeenLastCalledWith(
    expect.anything(),
    'http://here/registration-authenticate?pr_number=42',
  );
  expect(feedback.successes).toEqual(['Users imported successfully']);
});

it('stops an import at the first failure', async () => {
  const { feedback, sizes, run } = setUp([true, false, true]);
  await expect(run()).rejects.toThrow('Gone');
  expect(sizes()).toEqual([50, 50]);
  expect(feedback.errors).toEqual([
    { message: 'There was an error importing users.', error: expect.anything() },
  ]);
});
