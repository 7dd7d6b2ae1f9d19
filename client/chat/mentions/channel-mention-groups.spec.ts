/*
 * Tests when the groups of a channel are requested and what the facade holds after changes,
 * failures and a removal. The helper start signs somebody in and returns the facade with shortcuts
 * to publish a change, find the requests and read the names of the loaded groups. Each test
 * answers the requests by hand, which lets it place a change in the middle of a load.
 */
import { TestBed } from '@angular/core/testing';

import { startSignedIn } from '@client/orgs/testing/signed-in-page';

import { ChannelMentionGroupsFacade } from './channel-mention-groups.facade';

describe('the groups that can be mentioned in a channel', () => {
  function start() {
    const page = startSignedIn();
    const facade = TestBed.inject(ChannelMentionGroupsFacade);
    const changed = (channelId: string) =>
      page.bus.publish('MessageReceived', { type: 'HalvioChannelUserGroupsChanged', channelId });
    const requests = () => page.requests('/representedUserGroups');
    const names = (channelId: string) =>
      facade
        .channelGroupsMap()
        .get(channelId)
        ?.groups.map(({ name }) => name);
    return { ...page, facade, changed, requests, names };
  }
  const groups = (...names: string[]) =>
    names.map((name) => ({ id: name, name, groupType: 'Static', representedMemberUserIds: ['u'] }));

  it('load once, and again where a change came during the load', async () => {
    const { facade, changed, requests, names, pass } = start();
    const release = facade.registerActiveChannel('a');
    const loading = [facade.ensureLoaded('a'), facade.ensureLoaded('a')];
    // The first request is still open, so its answer will be out of date: 'old' has to give way to
    // a second read.
    changed('a');
    changed('a');
    const [first, ...others] = requests();
    // Two calls and two changes still share a single request.
    expect(others).toEqual([]);
    first?.flush(groups('old'));
    await pass();
    requests().forEach((request) => request.flush(groups('new')));
    await Promise.all(loading);
    expect(names('a')).toEqual(['new']);
    expect(facade.ensureLoaded('a')).toBeUndefined();

    release();
    // The returned function counts only once, so a second call has no effect.
    release();
    // Nobody shows the channel now, so the change causes no request by itself; the next
    // ensureLoaded reads the groups again.
    changed('a');
    expect(requests()).toEqual([]);
    const again = facade.ensureLoaded('a');
    requests().forEach((request) => request.flush(groups('newest')));
    await again;
    expect(names('a')).toEqual(['newest']);
  });

  it('tell a failure once, not with each letter', async () => {
    const { facade, requests, feedback } = start();
    const loading = facade.ensureLoaded('a');
    requests()[0]?.flush(null, { status: 500, statusText: 'Error' });
    await loading;
    // After a failure no new attempt starts, which keeps the message from repeating.
    expect(facade.ensureLoaded('a')).toBeUndefined();
    expect(feedback.errors.map(({ message }) => message)).toEqual(['Failed to load mentionable groups']);
  });

  it('are none where the person has been removed meanwhile', async () => {
    const { facade, requests, feedback, names } = start();
    const loading = facade.ensureLoaded('a');
    requests()[0]?.flush(null, { status: 404, statusText: 'Not there' });
    await loading;
    // A 404 is stored as an empty list, so the names are [] and not undefined, and no error is
    // reported.
    expect([names('a'), feedback.errors]).toEqual([[], []]);
  });
});
