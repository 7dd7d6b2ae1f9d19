import { UserStatus } from '@common/protocol/people-records';

import { StatusForm, followStatus, formOf, statusOf } from './status-form';

const now = new Date(2027, 0, 4, 12, 0);
const evening = new Date(2027, 0, 4, 18, 30).toISOString();

const lunch: UserStatus = {
  id: 'lunch',
  userId: 'ben',
  statusText: 'Lunch',
  statusEmoji: ':fork_and_knife:',
  presence: 'Away',
  clearAfterDateTime: evening,
};

it.each<[string, Partial<StatusForm>, object]>([
  [
    'after some minutes',
    { durationInMinutes: 60 },
    { clearAfterDateTime: new Date(2027, 0, 4, 13, 0).toISOString(), statusDurationInMinutes: 60 },
  ],
  [
    'with the day here, not in UTC',
    { durationInMinutes: 'today' },
    {
      clearAfterDateTime: new Date(2027, 0, 4, 23, 59, 59, 999).toISOString(),
      statusDurationInMinutes: null,
    },
  ],
  [
    'at the chosen time',
    { durationInMinutes: 'custom' },
    { clearAfterDateTime: evening, statusDurationInMinutes: null },
  ],
  [
    'never, although a time was chosen before',
    { durationInMinutes: 'never' },
    { clearAfterDateTime: null, statusDurationInMinutes: null },
  ],
  ['when it would have ended anyway', { durationInMinutes: 'existing' }, {}],
])('a status ends %s', (_, changes, end) => {
  expect(statusOf({ ...formOf(lunch), ...changes }, now)).toEqual({
    statusText: 'Lunch',
    statusEmoji: ':fork_and_knife:',
    presence: 'Away',
    ...end,
  });
});

describe('when the status changes elsewhere', () => {
  const vacation: UserStatus = { id: 'vacation', userId: 'ben', statusText: 'Vacation' };

  it('an untouched form shows the new one', () => {
    expect(followStatus(vacation, { source: lunch, value: formOf(lunch) })).toEqual(formOf(vacation));
  });

  it('what the person has typed stays, without the end that is gone', () => {
    const value = { ...formOf(lunch), status: 'Lunch with Ana' };
    expect(followStatus(vacation, { source: lunch, value })).toEqual({
      ...value,
      durationInMinutes: 'never',
      clearAfter: '',
    });
  });

  it('one that has ended can be set again for an hour', () => {
    expect(followStatus(undefined, { source: lunch, value: formOf(lunch) })).toEqual({
      ...formOf(lunch),
      durationInMinutes: 60,
      clearAfter: '',
    });
  });
});
