/*
 * Tests role changes and the deletion of several people against faked HTTP answers. Each test
 * first has a command refused and then one accepted, so that it sees both the untouched store and
 * the changed one. A command stays pending until its request is flushed, so its promise is kept
 * first and awaited after the answer.
 */
import { TestBed } from '@angular/core/testing';

import { person, startSignedIn } from '../testing/signed-in-page';
import { UserAdministration } from './user-administration';
import { UsersFacade } from './users.facade';

/** A page that knows Ben, who lives in Osaka. */
function start() {
  const page = startSignedIn();
  const users = TestBed.inject(UsersFacade);
  const administration = TestBed.inject(UserAdministration);
  users.records.answer([person('ben', { location: 'Osaka', jobTitle: 'Engineer' })]);
  // Looks the record up anew on each call, since a change puts another object into the map.
  const ben = () => users.usersMap().get('ben');
  const refusal = { status: 403, statusText: 'no' };
  return { ...page, users, administration, ben, refusal };
}

it('changes roles only once the service has accepted them', async () => {
  const { administration, ben, requests, feedback, refusal, pass } = start();
  const refused = administration.updateUserRoles('ben', ['Member', 'Org Owner']);
  requests('/roles')[0]?.flush(null, refusal);
  await expect(refused).rejects.toBeDefined();

  const change = administration.updateUserRoles('ben', ['Member', 'Org Owner']);
  const [request] = requests('/roles');
  expect(request?.request.body).toEqual({ roles: ['Member', 'Org Owner'] });
  // Sent but not yet accepted: the store must still show the old roles.
  expect(ben()?.isOwner).toBe(false);
  request?.flush(null);
  // The person is read again only after the roles were accepted, so that second request needs time
  // to appear, and then an answer, before the change can end.
  await pass();
  requests('users/search')[0]?.flush([person('ben', { roles: [{ role: 'Org Owner' }] })]);
  await change;
  expect(ben()?.isOwner).toBe(true);
  expect(feedback.successes).toEqual(['User role updated successfully.']);
});

it('removes people together, and says how many', async () => {
  const { administration, users, requests, feedback, refusal } = start();
  // Joins Ben from start(), as answer() adds to the people already known.
  users.records.answer([person('mara')]);
  const refused = administration.deleteUsers(['ben']);
  requests('/users')[0]?.flush(null, refusal);
  await expect(refused).rejects.toBeDefined();
  expect(users.usersMap().has('ben')).toBe(true);
  expect(feedback.errors).toMatchObject([{ message: 'Failed to delete teammate' }]);

  const deletion = administration.deleteUsers(['ben', 'mara']);
  requests('/users')[0]?.flush(null);
  await deletion;
  expect(users.usersMap().has('ben')).toBe(false);
  // The whole list is compared, so the refused attempt must not have left a success behind.
  expect(feedback.successes).toEqual(['2 teammates deleted successfully']);
});
