import { HttpErrorResponse } from '@angular/common/http';
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { SessionStore } from '@client/core/session/session-store';
import { PersonSettingsFacade } from '@client/orgs/person-settings/person-settings.facade';
import { startSignedIn } from '@client/orgs/testing/signed-in-page';
import { NewTodo, TodoSocketMessage, TodoStatus } from '@common/protocol/todo-records';

import { TodosApi } from '../api/todos-api';
import { FakeTodosApi, groupOf, todoOf } from '../testing/fake-todos-api';
import { TodosFacade } from './todos.facade';

const { Pending, Completed } = TodoStatus;
const NEW: NewTodo = {
  type: 'Plain',
  orgId: 'org-1',
  position: { anchor: 'First' },
  tasks: [{ text: 'New' }],
};

/** A page with the to-dos of the default group, both of its lists loaded. */
async function start(change: (api: FakeTodosApi) => void) {
  const api = new FakeTodosApi();
  change(api);
  const completesGroups = signal(false);
  const page = startSignedIn([
    { provide: TodosApi, useValue: api },
    { provide: PersonSettingsFacade, useValue: { autoCompleteTodoGroups: completesGroups } },
  ]);
  const todos = TestBed.inject(TodosFacade);
  await todos.loadGroups();
  await todos.loadTodos('home', Pending);
  await todos.loadTodos('home', Completed);
  api.received.length = 0;
  return {
    ...page,
    api,
    todos,
    completesGroups,
    push: (event: TodoSocketMessage) => page.bus.publish('MessageReceived', { ...event }),
    ids: (status: TodoStatus = Pending, groupId = 'home') =>
      todos.todosOfGroup(groupId, status).map(({ id }) => id),
    tasks: (id: string) => todos.todosOfGroup('home', Pending).find((todo) => todo.id === id)?.tasks ?? [],
  };
}

const twoTodos = (api: FakeTodosApi) => {
  api.todos = [todoOf('a', 1, 'Tent', 'Map'), todoOf('b', 2, 'Boots')];
};

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

describe('on a slow line', () => {
  it('a new task can be edited and ticked at once, and keeps its row', async () => {
    const { api, todos, tasks, pass } = await start(twoTodos);
    api.hold();
    const creating = todos.createTask('a', { text: 'Rope', displayOrder: 5 });
    const first = tasks('a')[2]?.id ?? '';
    void todos.updateTaskText('a', first, 'Long rope');
    void todos.toggleTaskComplete('a', first);
    expect(tasks('a')[2]).toMatchObject({ text: 'Long rope', completedDateTime: expect.any(String) });

    api.release();
    const id = await creating;
    await pass();
    expect(api.received).toEqual(['create Rope', `update ${id}`, `complete ${id}`]);
    expect(tasks('a')[2]).toMatchObject({ id, text: 'Long rope', completedDateTime: expect.any(String) });
    expect(todos.trackKey(id ?? '')).toBe(first);
  });

  it('commands on a task that could not be created end with it', async () => {
    const { api, todos, tasks, pass, feedback } = await start(twoTodos);
    api.hold();
    void todos.createTask('a', { text: 'Rope' });
    void todos.toggleTaskComplete('a', tasks('a').find(({ text }) => text === 'Rope')?.id ?? '');
    api.isDown = true;
    api.release();
    await pass();
    expect(tasks('a').map(({ text }) => text)).toEqual(['Tent', 'Map']);
    expect(feedback.errors.map(({ message }) => message)).toEqual(['Failed to create task']);
  });

  it('a new to-do shows at once and takes ticks, and its own event makes no second one', async () => {
    const { api, todos, ids, pass, push } = await start(twoTodos);
    api.hold();
    void todos.createTodo(NEW);
    const [first] = todos.todosOfGroup('home', Pending);
    void todos.toggleTaskComplete(first?.id ?? '', first?.tasks[0]?.id ?? '');
    push({ type: 'TodoCreated', todoId: 'todo-1', parentGroupId: 'home' });
    expect(ids()).toEqual([first?.id, 'a', 'b']);
    api.release();
    await pass();
    expect(ids()).toEqual(['todo-1', 'a', 'b']);
    expect(api.received).toEqual(['create to-do', 'read todo-1', 'complete todo-1-0']);
  });

  describe('something new is there once, though the answer to its creation was lost:', () => {
    const startLosing = async (name: 'createTodo' | 'createTask' | 'createTodoGroup') => {
      const page = await start((api) => {
        twoTodos(api);
        api.groups = [...api.groups, groupOf('trip')];
        api.todos = [
          ...api.todos,
          { ...todoOf('old', 1, 'New'), parentGroupId: 'trip', messageId: 'message-1' },
        ];
      });
      const create = page.api[name] as (...values: unknown[]) => Promise<string>;
      Object.assign(page.api, {
        [name]: async (...values: unknown[]) => {
          await create(...values);
          throw new HttpErrorResponse({ status: 0 });
        },
      });
      return page;
    };

    it('a to-do', async () => {
      const { todos, ids, feedback } = await startLosing('createTodo');
      expect(await todos.createTodo(NEW)).toBe('todo-1');
      expect(ids()).toEqual(['todo-1', 'a', 'b']);
      expect(feedback.errors).toEqual([]);
    });

    it('a to-do of a group that nobody has looked at', async () => {
      const { todos, ids } = await startLosing('createTodo');
      expect(await todos.createTodo(NEW, 'trip')).toBe('todo-1');
      await todos.loadTodos('trip', Pending);
      expect(ids(Pending, 'trip')).toEqual(['todo-1', 'old']);
    });

    it('a task', async () => {
      const { todos, tasks, pass, push } = await startLosing('createTask');
      const id = await todos.createTask('a', { text: 'Map', displayOrder: 5 });
      push({ type: 'TodoTaskCreated', todoId: 'a' });
      await pass();
      expect(tasks('a').map((task) => task.id)).toEqual(['a-0', 'a-1', id]);
    });

    it('a group', async () => {
      const { todos, api, pass, push } = await startLosing('createTodoGroup');
      const id = await todos.createGroup('Group trip');
      push({ type: 'TodoGroupCreated', groupId: id ?? '' });
      await pass();
      expect(todos.groups()).toEqual(api.groups);
      expect(todos.groups()).toHaveLength(3);
    });
  });

  it('nothing is taken for the new to-do that is another one', async () => {
    const { todos, api } = await start((service) => {
      service.groups = [...service.groups, groupOf('trip')];
      service.todos = [{ ...todoOf('old', 1, 'New'), parentGroupId: 'trip', messageId: 'message-1' }];
    });
    api.createTodo = async () => Promise.reject(new HttpErrorResponse({ status: 0 }));
    expect(await todos.createTodo({ ...NEW, messageId: 'message-2' }, 'trip')).toBeNull();
  });

  it.each([
    ['neither the new to-do nor its deletion works', 0, []],
    ['only its deletion fails', 1, ['todo-1']],
  ])('a deleted new to-do is back only if there is one: %s', async (_what, works, rest) => {
    const { api, todos, ids, pass } = await start((service) => (service.todos = []));
    api.hold();
    void todos.createTodo(NEW);
    void todos.deleteTodo(ids()[0] ?? '');
    expect(ids()).toEqual([]);
    api.isDown = !works;
    api.deleteTodo = vi.fn(async () => Promise.reject(new Error('refused')));
    api.release();
    await pass();
    expect(ids()).toEqual(rest);
    expect(api.deleteTodo).toHaveBeenCalledTimes(works);
  });

  it('ticks of one task arrive in their order, and old answers change nothing', async () => {
    const { api, todos, tasks, pass, push } = await start(twoTodos);
    push({ type: 'TodoUpdated', todoId: 'a' });
    api.hold();
    for (let count = 0; count < 3; count++) {
      void todos.toggleTaskComplete('a', 'a-0');
    }
    push({ type: 'TodoTaskCompleted', todoId: 'a' });
    await pass();
    expect(tasks('a')[0]?.completedDateTime).toBeDefined();
    api.release();
    await pass();
    expect(api.received.filter((name) => !name.startsWith('read'))).toEqual([
      'complete a-0',
      'reopen a-0',
      'complete a-0',
    ]);
    expect(tasks('a')[0]?.completedDateTime).toBeDefined();
  });
});

it('takes back only what a failed command has changed', async () => {
  const { api, todos, tasks, pass, push, feedback } = await start(twoTodos);
  api.hold();
  void todos.updateTaskText('a', 'a-0', 'Big tent');
  void todos.setTaskPriority('a', 'a-1', 'High');
  api.changeTask('a', 'a-0', { priority: 'Low' });
  push({ type: 'TodoTaskUpdated', todoId: 'a' });
  api.updateTask = vi.fn(api.updateTask).mockRejectedValueOnce(new Error('refused'));
  api.release();
  await pass();
  expect(tasks('a')).toMatchObject([
    { text: 'Tent', priority: 'Low' },
    { text: 'Map', priority: 'High' },
  ]);
  expect(feedback.errors.map(({ message }) => message)).toEqual(['Failed to update task']);
});

it('keeps what came during a drag behind what it was written under', async () => {
  const { api, todos, tasks, pass } = await start((service) => {
    service.todos = [todoOf('a', 1, 'Tent', 'Map', 'Rope')];
  });
  // Somebody has dragged the last task to the front, and has seen nothing of the second one.
  void todos.reorderTasks('a', ['a-2', 'a-0']);
  await pass();
  expect(tasks('a').map(({ text }) => text)).toEqual(['Rope', 'Tent', 'Map']);
  expect(api.received).toEqual(['order a-2 a-0 a-1']);
});

it('shows every to-do once, whatever was deleted, finished or moved between two pages', async () => {
  const { api, todos, ids, pass } = await start((service) => {
    service.groups = [groupOf('home', { isDefault: true }), groupOf('trip')];
    service.todos = Array.from({ length: 60 }, (_, index) => todoOf(`${index}`, index, 'x'));
  });
  expect(ids()).toHaveLength(25);
  for (const id of ['0', '1', '2']) {
    void todos.deleteTodo(id);
  }
  await pass();
  void todos.toggleTaskComplete('3', '3-0');
  void todos.toggleTaskComplete('4', '4-0');
  await pass();
  await todos.loadTodos('home', Pending);
  await todos.loadTodos('home', Pending);
  await todos.loadTodos('home', Pending);
  await pass(4000);
  expect(ids()).toEqual(Array.from({ length: 55 }, (_, index) => `${index + 5}`));
  expect(api.received).toContain('Pending from 20');
  expect(todos.allLoaded('home', Pending)).toBe(true);
  expect(ids(Completed)).toEqual(['3', '4']);
});

it('reads a list once more when one to-do goes and another one comes while it is read again', async () => {
  const { api, ids, pass, push } = await start(twoTodos);
  const { promise: arrival, resolve: arrive } = Promise.withResolvers<void>();
  const { getGroupTodos } = api;
  api.getGroupTodos = async (...list) => {
    const answer = await getGroupTodos(...list);
    await arrival;
    return answer;
  };
  push({ type: 'TodosRebalanced', parentGroupId: 'home' });
  await pass();
  api.todos = [todoOf('b', 2, 'Boots'), todoOf('c', 1.5, 'Hat')];
  push({ type: 'TodoDeleted', todoId: 'a' });
  push({ type: 'TodoCreated', todoId: 'c', parentGroupId: 'home' });
  await pass();
  arrive();
  await pass();
  expect(ids()).toEqual(['c', 'b']);
});

it('follows a to-do that is moved while it is read where it was', async () => {
  const { api, ids, pass, push } = await start(twoTodos);
  api.hold();
  push({ type: 'TodoTaskUpdated', todoId: 'a' });
  await pass();
  api.todos = api.todos.map((todo) => (todo.id === 'a' ? { ...todo, parentGroupId: 'trip' } : todo));
  push({ type: 'TodoReordered', todoId: 'a', parentGroupId: 'trip' });
  await pass();
  api.release();
  await pass();
  expect([ids(), ids(Pending, 'trip')]).toEqual([['b'], ['a']]);
});

describe('a finished to-do', () => {
  const finish = async () => {
    const page = await start(twoTodos);
    void page.todos.toggleTaskComplete('b', 'b-0');
    await page.pass();
    return page;
  };

  it('fades for three seconds, and then appears among the completed ones', async () => {
    const { todos, ids, pass, push } = await finish();
    push({ type: 'TodoTaskCompleted', todoId: 'b' });
    push({ type: 'TodoUpdated', todoId: 'b' });
    await pass(2990);
    expect([ids(), ids(Completed), [...todos.fadingTodoIds()]]).toEqual([['a', 'b'], [], ['b']]);
    await pass(10);
    expect([ids(), ids(Completed), [...todos.fadingTodoIds()]]).toEqual([['a'], [], []]);
    await pass(350);
    expect([ids(), ids(Completed)]).toEqual([['a'], ['b']]);
  });

  it('fades until a slow service has answered', async () => {
    const { api, todos, ids, pass } = await start(twoTodos);
    api.hold();
    void todos.toggleTaskComplete('b', 'b-0');
    await pass(6000);
    expect([ids(), [...todos.fadingTodoIds()]]).toEqual([['a', 'b'], ['b']]);
    api.release();
    await pass(400);
    expect([ids(), ids(Completed)]).toEqual([['a'], ['b']]);
  });

  it('leaves, though another device has opened it and completed its whole group meanwhile', async () => {
    const { api, ids, pass, push } = await finish();
    api.changeTask('b', 'b-0', { completedDateTime: undefined });
    push({ type: 'TodoTaskUncompleted', todoId: 'b' });
    await pass();
    api.changeTask('b', 'b-0', { completedDateTime: '2027-01-04T10:00:00.000Z' });
    push({ type: 'TodoGroupCompleted', groupId: 'home' });
    await pass(4000);
    expect([ids(), ids(Completed)]).toEqual([['a'], ['b']]);
  });

  it('stays open after a second click', async () => {
    const { todos, ids, pass, api } = await finish();
    void todos.toggleTaskComplete('b', 'b-0');
    await pass(5000);
    expect([ids(), ids(Completed), api.todos[1]?.isComplete]).toEqual([['a', 'b'], [], false]);
  });

  it.each([
    ['here before', true],
    ['on another device meanwhile', false],
  ])('stays while the person writes in it, and fades from then on: finished %s', async (_where, isOwn) => {
    const { api, todos, ids, pass, push } = await (isOwn ? finish() : start(twoTodos));
    const leave = todos.hold('home', 'b');
    api.changeTask('b', 'b-0', { completedDateTime: '2027-01-04T10:00:00.000Z' });
    push({ type: 'TodoTaskCompleted', todoId: 'b' });
    push({ type: 'TodosRebalanced', parentGroupId: 'home' });
    for (const time of [1, 5000]) {
      await pass(time);
      expect([ids(), ids(Completed)]).toEqual([['a', 'b'], []]);
    }
    leave();
    await pass(2990);
    expect([ids(), ids(Completed)]).toEqual([['a', 'b'], []]);
    await pass(360);
    expect([ids(), ids(Completed)]).toEqual([['a'], ['b']]);
  });

  it.each([
    ['while it fades', 1000],
    ['while it leaves', 3100],
  ])('does not come back if it is deleted %s', async (_when, time) => {
    const { ids, pass, push, api } = await finish();
    await pass(time);
    api.todos = api.todos.filter(({ id }) => id !== 'b');
    push({ type: 'TodoDeleted', todoId: 'b' });
    await pass(5000);
    expect([ids(), ids(Completed)]).toEqual([['a'], []]);
  });

  it.each([
    [false, {}, []],
    [true, {}, ['home']],
    [true, { isDefault: true }, []],
  ])('takes its group along only if that will be completed: %s, %o', async (setting, fields, fading) => {
    const { todos, completesGroups, pass } = await start((service) => {
      service.groups = [groupOf('home', fields)];
      service.todos = [todoOf('a', 1, 'Tent'), todoOf('b', 2, 'Boots')];
    });
    completesGroups.set(setting);
    void todos.toggleTaskComplete('a', 'a-0');
    expect([...todos.fadingGroupIds()]).toEqual([]);
    void todos.toggleTaskComplete('b', 'b-0');
    await pass();
    expect([...todos.fadingGroupIds()]).toEqual(fading);
  });
});

it('keeps the lists after an outage until they are read again', async () => {
  const { api, todos, ids, pass, bus } = await start(twoTodos);
  api.todos = [todoOf('c', 3, 'Hat')];
  api.hold();
  bus.publish('BackOnline');
  await pass();
  expect(ids()).toEqual(['a', 'b']);
  api.release();
  await todos.showTodos('home', Pending);
  await pass();
  expect(ids()).toEqual(['c']);
});

it('shows nothing of whoever was signed in before, and sends nothing in the name of the next', async () => {
  const { api, todos, ids, pass, bus, push } = await start(twoTodos);
  api.hold();
  void todos.updateTaskText('a', 'a-0', 'Big tent');
  void todos.updateTaskText('a', 'a-1', 'Old map');
  void todos.toggleTaskComplete('b', 'b-0');
  push({ type: 'TodosRebalanced', parentGroupId: 'home' });
  TestBed.inject(SessionStore).clear();
  bus.publish('ResetData');
  api.release();
  await pass(5000);
  expect([ids(), ids(Completed), todos.groups()]).toEqual([[], [], []]);
  expect(api.received).not.toContain('update a-1');
});
