import {
  AvatarMark,
  AvatarSubject,
  chooseMark,
  choosePicture,
  notchClasses,
  withVersion,
} from './avatar-look';

const everything: AvatarSubject = {
  isZib: true,
  isDeleted: true,
  icon: '<svg/>',
  photo: 'a.png?v=1',
  name: 'Mara',
  online: true,
  snoozed: true,
  numberBadge: 3,
  showConnectionIcon: true,
};

describe('the look of an avatar', () => {
  it('prefers persona, deleted, icon, photo and initial, in this order', () => {
    const order = ['isZib', 'isDeleted', 'icon', 'photo', 'name'] as const;
    const without = order.map((_, index) => ({
      ...everything,
      ...Object.fromEntries(order.slice(0, index).map((key) => [key, undefined])),
    }));
    expect([...without, {}].map(choosePicture)).toEqual([
      'persona',
      'deleted',
      'icon',
      'photo',
      'initial',
      'none',
    ]);
  });

  const status = (isOnline: boolean, isSnoozed: boolean, isGuest = false): AvatarMark => ({
    kind: 'status',
    isOnline,
    isSnoozed,
    isGuest,
  });

  it.each<[string, AvatarSubject, AvatarMark | undefined, string[]]>([
    ['the persona', everything, undefined, []],
    [
      'a connection over everything else',
      { ...everything, isZib: false, isDeleted: false },
      { kind: 'connection' },
      ['show-connection'],
    ],
    [
      'a count before the status',
      { numberBadge: 12, online: true },
      { kind: 'count', count: 12 },
      ['show-status', 'show-count'],
    ],
    ['a count of nobody', { numberBadge: 0, online: true }, status(true, false), ['show-status']],
    [
      'an online, snoozed guest',
      { online: true, snoozed: true, isGuest: true },
      status(true, true, true),
      ['show-status', 'snoozed', 'is-guest'],
    ],
    ['snoozed and nothing else known', { snoozed: true }, status(false, true), ['show-status', 'snoozed']],
    ['not snoozed and nothing else known', { snoozed: false }, undefined, ['show-status']],
    ['a deleted person', { isDeleted: true, online: false }, status(false, false), []],
    ['nothing known', {}, undefined, []],
  ])('gives %s its mark and notch', (_, subject, mark, notch) => {
    expect(chooseMark(subject)).toEqual(mark);
    expect(notchClasses(subject)).toEqual(notch);
  });

  it.each([
    ['/photos/1', 7, '/photos/1?v=7'],
    ['/photos/1', null, '/photos/1?v=null'],
    ['/photos/1', undefined, undefined],
    ['/photos/1?size=2&version=3', 7, '/photos/1?size=2&version=3'],
    ['/photos/1?v=3', undefined, '/photos/1?v=3'],
    ['', 7, undefined],
  ])('loads %s in version %s from %s', (src, version, address) => {
    expect(withVersion(src, version)).toBe(address);
  });
});
