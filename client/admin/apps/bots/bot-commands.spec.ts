import { SlashCommand } from '@common/protocol/org-records';

import { isTakenCommand, withCommand } from './bot-commands';

const command = (name: string): SlashCommand => ({ command: name, handlerType: 'Integration' });
const [deploy, status] = [command('/deploy'), command('/status')];

it('finds names that are taken, however they are written, but never the edited one', () => {
  const taken = ['deploy', ' Deploy ', '//deploy', ''].map((name) => isTakenCommand(name, [deploy, status]));
  expect(taken).toEqual([true, true, true, false]);
  expect(isTakenCommand('deploy', [deploy, status], deploy)).toBe(false);
  expect(isTakenCommand('status', [deploy, status], deploy)).toBe(true);
});

it('puts an edited command in its place, in the list as it is by now', () => {
  const renamed = command('/release');
  const byOthers = [command('/new'), deploy, status];
  expect(withCommand(byOthers, renamed, '/deploy')).toEqual([byOthers[0], renamed, status]);
  expect(withCommand(byOthers, renamed)).toEqual([...byOthers, renamed]);
});
