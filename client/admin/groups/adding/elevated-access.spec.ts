import { HttpErrorResponse } from '@angular/common/http';
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { UserGroupsFacade } from '@client/orgs/groups/user-groups.facade';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { UserGroupAssignment } from '@common/protocol/group-access-records';

import { ElevatedAccess } from './elevated-access';

const DOUBT =
  "Couldn't check every group's space access. Groups can grant elevated roles in spaces and channels; continue adding these external users?";
const assignment = (role: UserGroupAssignment['role']): UserGroupAssignment => ({
  spaceId: 's',
  spaceName: 'Studio',
  role,
  channels: [{ channelId: 'c', channelName: 'news', channelType: 'Public', role: 'Contributor' }],
});
const failure = (status: number) => new HttpErrorResponse({ status });

const GUEST = { id: 'g', userType: 'Internal', isGuestUser: true } as const;
const TEAMMATE = { id: 't', userType: 'Internal' } as const;

/** Groups "a", "b" … with what the service answers about their roles. The person says yes to every question. */
function setUp(...answers: readonly (readonly UserGroupAssignment[] | HttpErrorResponse)[]) {
  const ids = answers.map((_, index) => String.fromCharCode(97 + index));
  const getUserGroupAssignments = vi.fn(async (id: string) => {
    const answer = answers[ids.indexOf(id)];
    if (answer instanceof HttpErrorResponse) {
      throw answer;
    }
    return answer;
  });
  const groupsMap = signal(new Map(ids.map((id) => [id, { id, name: `Group ${id}` }])));
  const questions: unknown[] = [];
  const dialogs = {
    confirm: async (data: object, onYes: () => void) => {
      questions.push(data);
      onYes();
    },
    open: async (_: unknown, { data }: { data: object }, onYes: () => void) => {
      questions.push(data);
      onYes();
    },
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: UserGroupsFacade, useValue: { getUserGroupAssignments, groupsMap } },
      { provide: DialogService, useValue: dialogs },
    ],
  });
  const allows = (person: typeof GUEST | typeof TEAMMATE) =>
    TestBed.inject(ElevatedAccess).allows([person], ids, "every group's");
  return { allows, questions, getUserGroupAssignments };
}

it('asks nothing about teammates, and nothing where groups grant no higher role', async () => {
  const owners = setUp([assignment('Owner')]);
  expect(await owners.allows(TEAMMATE)).toBe(true);
  expect(owners.getUserGroupAssignments).not.toHaveBeenCalled();

  TestBed.resetTestingModule();
  const plain = setUp([assignment('Contributor')], failure(404));
  expect(await plain.allows(GUEST)).toBe(true);
  expect([...owners.questions, ...plain.questions]).toEqual([]);
});

it('names the higher roles that a guest would get, and says what could not be checked', async () => {
  const { allows, questions } = setUp([assignment('Administrator')]);
  expect(await allows(GUEST)).toBe(true);
  const grants = [{ spaceId: 's', spaceName: 'Studio', role: 'Administrator' }];
  expect(questions).toEqual([
    { intro: 'Adding 1 guest to "Group a" grants them elevated access:', sections: [{ grants }] },
  ]);

  TestBed.resetTestingModule();
  const several = setUp(failure(500), [assignment('Administrator')]);
  await several.allows(GUEST);
  expect(several.questions).toEqual([
    {
      intro: 'Adding 1 guest to the 2 selected groups grants them elevated access:',
      sections: [{ group: { id: 'b', name: 'Group b' }, grants }],
      caveat: DOUBT,
    },
  ]);
});

it('asks before it adds a guest to a group whose roles could not be read', async () => {
  const { allows, questions } = setUp(failure(503));
  expect(await allows(GUEST)).toBe(true);
  expect(questions).toEqual([{ title: 'Grant elevated access?', message: DOUBT, primaryButton: 'Add' }]);
});
