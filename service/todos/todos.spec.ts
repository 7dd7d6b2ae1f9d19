/*
 * Runs the to-do API against a started service, with two signed-in people, and checks answers as
 * well as socket events. The helpers at the top create groups and to-dos as lars unless told
 * otherwise, and reduce lists to their texts for short comparisons. The cases cover order, access,
 * limits on texts, moving and deleting, completion of groups, and reminders on a faked clock. Each
 * test gets its own service, so no test relies on what another has stored.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import type { NewTodo, Todo, TodoDueCounts, TodoGroup } from '@common/protocol/todo-records';

import { RunningService } from '../service';
import { TestCaller, TestSocket, signInForTest, startForTest } from '../testing';

const GROUPS = 'api/v1/todogroups';

let service: RunningService;
let lars: TestCaller;
let mara: TestCaller;
// Vitest calls the returned function after each test, which closes the service of that test.
beforeEach(async () => {
  service = await startForTest();
  lars = await signInForTest(service, 'lars@northwind.example');
  mara = await signInForTest(service, 'mara@northwind.example');
  return () => service.close();
});
// Only the reminder test fakes the clock, but putting it back here works even when that test fails
// halfway.
afterEach(() => vi.useRealTimers());

const groups = (caller = lars) => caller.get<TodoGroup[]>(GROUPS);
const todosIn = (groupId: string, status = 'Pending') =>
  lars.get<Todo[]>(`${GROUPS}/${groupId}/todos?status=${status}`);
/**
 * Joins the tasks of one to-do with commas: a to-do with tasks a and b reads as 'a,b'.
 */
const textsIn = async (groupId: string, status?: string) =>
  (await todosIn(groupId, status)).map(({ tasks }) => tasks.map(({ text }) => text).join());

/**
 * Expects 204 and takes the new id from the last segment of the Location header, as the answer has
 * no body.
 */
async function create(path: string, body: object, caller = lars): Promise<string> {
  const response = await caller.send('POST', `${GROUPS}${path}`, body);
  expect(response.status).toBe(204);
  return response.headers.get('Location')?.split('/').at(-1) ?? '';
}
/**
 * A function rather than a constant, because lars is assigned only when a test begins.
 */
const todo = (...texts: readonly string[]): NewTodo => ({
  type: 'Plain',
  orgId: lars.orgId,
  position: { anchor: 'Last' },
  tasks: texts.map((text) => ({ text })),
});
/**
 * Leaves out events of other kinds, which would disturb a comparison of the whole sequence.
 */
const typesOf = ({ events }: TestSocket) =>
  events.map(({ type }) => type).filter((type) => type.startsWith('Todo'));

describe('to-dos', () => {
  it('keep their places, also where neighbours leave no room between them', async () => {
    const [home] = await groups();
    const groupId = home?.id ?? '';
    const first = await create(`/${groupId}/todos`, todo('first'));
    await create(`/${groupId}/todos`, todo('last'));
    // Each one goes directly after the first, into a gap that the one before has just narrowed. So
    // the texts come back from 59 down to 0, with 'last' still at the end.
    for (let count = 0; count < 60; count++) {
      await create(`/${groupId}/todos`, { ...todo(`${count}`), position: { after: first } });
    }
    // 62 to-dos are expected, more than the 25 that a page holds by default.
    const texts = (await lars.get<Todo[]>(`${GROUPS}/${groupId}/todos?top=100`)).map(
      ({ tasks }) => tasks[0]?.text,
    );
    expect(texts).toEqual(['first', ...Array.from({ length: 60 }, (_, index) => `${59 - index}`), 'last']);
  });

  it('can be read one by one, with their group', async () => {
    const groupId = await create('', { text: 'Trip' });
    const todoId = await create(`/${groupId}/todos`, todo('tent', 'map'));
    const trip = (await groups()).find(({ id }) => id === groupId);
    const [first] = await todosIn(groupId);
    const read = (path: string) => lars.get(`${GROUPS}/${groupId}${path}`);
    expect(await read('')).toEqual(trip);
    expect(await read(`/todos/${todoId}`)).toEqual(first);
    expect(await read(`/todos/${todoId}/tasks`)).toEqual(first?.tasks);
  });

  it('are of no concern to others', async () => {
    const groupId = await create('', { text: 'Mine' });
    const todoId = await create(`/${groupId}/todos`, todo('a', 'b'));
    const [task] = (await todosIn(groupId))[0]?.tasks ?? [];
    const [home] = await groups(mara);
    // Mara needs a to-do of her own, so that some addresses below are valid and only the foreign
    // id in the body can be the cause of a refusal.
    const other = await create(`/${home?.id}/todos`, todo('Of Mara'), mara);
    const refused = async (method: string, path: string, body?: object) =>
      (await mara.send(method, `${GROUPS}${path}`, body)).status;
    // A foreign group or to-do in the address gives 404, and so does a foreign target group or
    // source to-do in the body. A foreign neighbour, org or entry in the order of groups gives
    // 400.
    expect([
      await refused('DELETE', `/${groupId}?cascade=true`),
      await refused('GET', `/${groupId}`),
      await refused('GET', `/${groupId}/todos`),
      await refused('GET', `/${home?.id}/todos/${todoId}`),
      await refused('GET', `/${groupId}/todos/${todoId}/tasks`),
      await refused('POST', `/${groupId}/todos`, todo('x')),
      await refused('POST', `/${home?.id}/todos`, { ...todo('x'), position: { after: todoId } }),
      await refused('POST', `/${home?.id}/todos`, { ...todo('x'), orgId: 'another' }),
      await refused('POST', `/${home?.id}/todos/${other}/reorder`, {
        position: { anchor: 'First' },
        parentGroupId: groupId,
      }),
      await refused('POST', `/${home?.id}/todos/${other}/tasks/${task?.id}/move`, {
        sourceTodoId: todoId,
        taskIds: [task?.id],
      }),
      await refused('POST', `/reorder`, { groupIds: [groupId] }),
    ]).toEqual([404, 404, 404, 404, 404, 404, 400, 400, 404, 404, 400]);
    // The refusals must also have left the tasks of lars where they were.
    expect(await textsIn(groupId)).toEqual(['a,b']);
  });

  it('take no blank texts and no endless ones, except blank ones in a new to-do', async () => {
    const [home] = await groups();
    // An empty text passes here, while the route that adds a task refuses a blank one.
    const todoId = await create(`/${home?.id}/todos`, todo(''));
    const add = async (text: string) =>
      (await lars.send('POST', `${GROUPS}/${home?.id}/todos/${todoId}/tasks`, { text })).status;
    // The longest text allowed has 10,000 characters; one more is refused.
    expect([await add(' '), await add('x'.repeat(10_001)), await add('x'.repeat(10_000))]).toEqual([
      400, 400, 204,
    ]);
  });

  it('go with their last task, and take the others of their group along when it is deleted', async () => {
    const [home] = await groups();
    const groupId = await create('', { text: 'Trip' });
    const [from, to] = [
      await create(`/${groupId}/todos`, todo('tent')),
      await create(`/${groupId}/todos`, todo('map')),
    ];
    const tasks = (await todosIn(groupId)).flatMap((one) => one.tasks.map(({ id }) => id));
    const socket = await lars.listen();
    // Moves the only task of the first to-do into the second, which leaves the first empty, so it
    // goes. The list names both tasks and thereby their order, tent before map.
    await lars.send('POST', `${GROUPS}/${groupId}/todos/${to}/tasks/${tasks[0]}/move`, {
      sourceTodoId: from,
      taskIds: tasks,
    });
    expect(await textsIn(groupId)).toEqual(['tent,map']);
    // Without cascade the to-dos survive and turn up in the default group.
    await lars.send('DELETE', `${GROUPS}/${groupId}?cascade=false`);
    expect(await textsIn(home?.id ?? '')).toEqual(['tent,map']);
    // Events arrive over the socket in their own time, hence the polling.
    await expect
      .poll(() => typesOf(socket))
      .toEqual(['TodoDeleted', 'TodoTaskMoved', 'TodosRebalanced', 'TodoGroupDeleted']);
    // The default group cannot be deleted, not even with cascade.
    expect((await lars.send('DELETE', `${GROUPS}/${home?.id}?cascade=true`)).status).toBe(400);
  });
});

describe('a group', () => {
  // Each row holds the setting and whether the group is then expected to be completed.
  it.each([
    [false, false],
    [true, true],
  ])(
    'with the setting %s is completed by its last to-do: %s, and opened by a new one',
    async (setting, isCompleted) => {
      await lars.send('PUT', 'adminapi/v1/person/settings', { autoCompleteTodoGroups: setting });
      const groupId = await create('', { text: 'Trip' });
      const todoId = await create(`/${groupId}/todos`, todo('tent'));
      const [task] = (await todosIn(groupId))[0]?.tasks ?? [];
      // Yields the isCompleted flag of the group, so false stands for an open one.
      const isOpen = async () => (await groups()).find(({ id }) => id === groupId)?.isCompleted;

      await lars.send('POST', `${GROUPS}/${groupId}/todos/${todoId}/tasks/${task?.id}/complete`);
      expect([await textsIn(groupId), await textsIn(groupId, 'Completed')]).toEqual([[], ['tent']]);
      expect(await isOpen()).toBe(isCompleted);
      // Taking the tick away makes the to-do pending again, and the group has to be open whatever
      // the setting.
      await lars.send('DELETE', `${GROUPS}/${groupId}/todos/${todoId}/tasks/${task?.id}/complete`);
      expect(await isOpen()).toBe(false);
    },
  );
});

describe('reminders', () => {
  it('come once hours before, and once at the time; ticked tasks are silent', async () => {
    // Fakes just what reminders depend on. With shouldAdvanceTime the faked clock also moves along
    // with real time, so that waiting code does not hang.
    vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
    const [home] = await groups();
    const todoId = await create(`/${home?.id}/todos`, todo('far away'));
    const add = (text: string, hours: number) =>
      create(`/${home?.id}/todos/${todoId}/tasks`, {
        text,
        dueDateTime: new Date(Date.now() + hours * 3_600_000).toISOString(),
      });
    await add('in a day', 24);
    await add('soon', 5);
    // 60 days exceed the roughly 24.8 days that setTimeout can hold as a delay; this task must
    // stay silent throughout.
    await add('in two months', 60 * 24);
    const ticked = await add('ticked', 5);
    await lars.send('POST', `${GROUPS}/${home?.id}/todos/${todoId}/tasks/${ticked}/complete`);
    const settings = 'api/v1/orgs/[org]/user/internalchats/globalNotificationSettings';
    await lars.send('PUT', settings, { isSoundMuted: true });
    const socket = await lars.listen();
    // Only 'soon' counts: 'in a day' is still too far off, and the ticked task is left out
    // although it is due in 5 hours too.
    expect(await lars.get<TodoDueCounts>(`${GROUPS}/todos/counts`)).toEqual({ pastDue: 0, dueSoon: 1 });

    // 25 hours take the clock past the tasks due after 5 and 24 hours.
    vi.advanceTimersByTime(25 * 3_600_000);
    const reminders = () =>
      socket.events
        .filter(({ type }) => type.startsWith('TodoTaskDue'))
        .map((event) => [event.type, event['taskText']]);
    // 'soon' was already inside the early window when it was added, so it has one reminder, at its
    // time. 'in a day' has both.
    await expect.poll(reminders).toEqual([
      ['TodoTaskDue', 'soon'],
      ['TodoTaskDueSoon', 'in a day'],
      ['TodoTaskDue', 'in a day'],
    ]);
    // The event carries the sound setting that was stored above.
    expect(socket.events.find(({ type }) => type === 'TodoTaskDue')).toMatchObject({ isSoundMuted: true });
  });
});
