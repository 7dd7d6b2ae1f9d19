import { TestBed } from '@angular/core/testing';

import { RunningService, startService } from '@client/chat/testing/running-service';
import { SignedInPage } from '@client/chat/testing/signed-in-page';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { NewTodo, TodoStatus } from '@common/protocol/todo-records';
import { orderBetween } from '@common/todos/display-order';

import { TodosApi } from '../api/todos-api';
import { TodosFacade } from '../state/todos.facade';

const STATUSES = Object.values(TodoStatus);
const { Pending, Completed } = TodoStatus;

describe('the to-dos of a running service', () => {
  let service: RunningService;
  let page: SignedInPage;
  let todos: TodosFacade;
  let api: TodosApi;

  beforeAll(async () => (service = await startService()));
  afterAll(() => service.stop());
  beforeEach(async () => {
    page = await SignedInPage.open(service, 'ann@northwind.example');
    todos = TestBed.inject(TodosFacade);
    api = TestBed.inject(TodosApi);
    await todos.loadGroups();
    await loadAll();
  }, 60_000);

  const eventually = (check: () => unknown) =>
    vi.waitFor(async () => {
      TestBed.tick();
      await check();
    });
  const loadAll = async () => {
    for (const { id } of todos.groups()) {
      for (const status of STATUSES) {
        while (!todos.allLoaded(id, status)) {
          await todos.loadTodos(id, status);
        }
      }
    }
  };
  const groupId = (text: string) => todos.groups().find((group) => group.text === text)?.id ?? '';
  const texts = (group: string, status: TodoStatus = Pending) =>
    todos.todosOfGroup(groupId(group), status).map(({ tasks }) => tasks.map(({ text }) => text).join());
  const todo = (...lines: readonly string[]): NewTodo => ({
    type: 'Plain',
    orgId: TestBed.inject(AuthFacade).currentOrgId() ?? '',
    position: { anchor: 'First' },
    tasks: lines.map((text) => ({ text })),
  });

  /** Whether the page shows the same as another window would read now. */
  const isInStep = async () => {
    const groups = await api.getTodoGroups();
    expect(todos.groups()).toEqual(groups);
    for (const { id } of groups) {
      for (const status of STATUSES) {
        expect(todos.todosOfGroup(id, status)).toEqual((await api.getGroupTodos(id, 200, 0, status)).todos);
      }
    }
  };

  it('take commands as fast as they come, and agree with the service in the end', async () => {
    await isInStep();
    expect(texts('Autumn release')).toHaveLength(30);

    void todos.createGroup('Trip');
    const trip = groupId('Trip');
    void todos.createTodo(todo('Tent', 'Rope'), trip);
    void todos.createTodo(todo('Boots'), trip);
    const [boots, tent] = todos.todosOfGroup(trip, Pending);
    const [first, second] = tent?.tasks ?? [];
    void todos.createTask(tent?.id ?? '', {
      text: 'Pegs',
      displayOrder: orderBetween(first?.displayOrder, second?.displayOrder),
    });
    void todos.updateTaskText(tent?.id ?? '', first?.id ?? '', 'Big tent');
    void todos.setTaskPriority(tent?.id ?? '', first?.id ?? '', 'High');
    void todos.setTaskDueDate(
      tent?.id ?? '',
      second?.id ?? '',
      new Date(Date.now() + 9e7).toISOString(),
      true,
    );
    void todos.toggleTaskComplete(tent?.id ?? '', second?.id ?? '');
    void todos.reorderTodo(boots?.id ?? '', { after: tent?.id ?? '' });
    void todos.setGroupColor(trip, 3);
    void todos.setGroupCollapsed(trip, Completed, true);
    void todos.renameGroup(trip, 'Journey');
    const order = todos.pendingGroups().map(({ id }) => id);
    void todos.reorderGroups(order.toReversed());
    expect(texts('Journey')).toEqual(['Big tent,Pegs,Rope', 'Boots']);
    await eventually(isInStep);
    expect(texts('Journey')).toEqual(['Big tent,Pegs,Rope', 'Boots']);
    expect(todos.pendingGroups().map(({ text }) => text)).toEqual([
      'Offsite in Porto',
      'Autumn release',
      'General',
      'Journey',
    ]);

    const [tentNow, bootsNow] = todos.todosOfGroup(groupId('Journey'), Pending);
    const ids = [...(bootsNow?.tasks ?? []), ...(tentNow?.tasks ?? [])].map(({ id }) => id);
    void todos.moveTask(bootsNow?.id ?? '', tentNow?.id ?? '', ids[0] ?? '', ids);
    void todos.moveTodoToGroup(tentNow?.id ?? '', { anchor: 'Last' }, groupId('Offsite in Porto'));
    void todos.deleteTask(tentNow?.id ?? '', ids[1] ?? '');
    await eventually(isInStep);
    expect([texts('Journey'), texts('Offsite in Porto').at(-1)]).toEqual([[], 'Boots,Pegs,Rope']);

    void todos.deleteGroup(groupId('Offsite in Porto'), false);
    void todos.markGroupComplete(groupId('Autumn release'));
    await eventually(isInStep);
    expect(texts('General').slice(0, 3)).toEqual([
      'Book the train,Ask who needs a single room,Reserve the long table',
      'Collect ideas for the second day',
      'Boots,Pegs,Rope',
    ]);
    expect([texts('Autumn release'), texts('Autumn release', Completed).length]).toEqual([[], 30]);

    void todos.deleteAllCompletedTodos();
    await eventually(isInStep);
    expect(todos.groups().map(({ text }) => text)).toEqual(['General', 'Journey']);
    expect(page.feedback.errors).toEqual([]);
  });

  it('follow what the person does in another window', async () => {
    const general = groupId('General');
    const made = await api.createTodo(general, todo('Milk', 'Bread'));
    await eventually(() => expect(texts('General')[0]).toBe('Milk,Bread'));
    const [milk, bread] = (await api.getTodo(general, made)).tasks;
    await api.completeTask(general, made, milk?.id ?? '');
    await api.completeTask(general, made, bread?.id ?? '');
    await eventually(() => expect(texts('General', Completed)).toContain('Milk,Bread'));
    await api.uncompleteTask(general, made, milk?.id ?? '');
    await eventually(isInStep);

    const other = await api.createTodoGroup({ text: 'Shop' });
    await eventually(isInStep);
    await api.reorderGroups([general, other]);
    await api.reorderTodo(general, made, { position: { anchor: 'Last' }, parentGroupId: other });
    await eventually(() => expect(texts('Shop')).toEqual(['Milk,Bread']));
    await eventually(isInStep);
    await api.deleteTodoGroup(other, false);
    await eventually(isInStep);
    expect(texts('General')[0]).toBe('Milk,Bread');
    // A dialog may still be open for the deleted group.
    await todos.renameGroup(other, 'Market');
    expect(page.feedback.errors).toMatchObject([{ message: 'Failed to rename group' }]);
    await api.deleteTodo(general, made);
    await eventually(isInStep);
    expect(texts('General')).not.toContain('Milk,Bread');
  });
});
