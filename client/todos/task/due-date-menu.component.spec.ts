import { MENU_TRIGGER } from '@angular/cdk/menu';
import { TestBed } from '@angular/core/testing';

import { todoOf } from '../testing/fake-todos-api';
import { TodosFacade } from '../state/todos.facade';
import { DueDateMenuComponent } from './due-date-menu.component';

it('changes nothing when somebody only looks at a day that was picked in another time zone', () => {
  const setTaskDueDate = vi.fn();
  TestBed.overrideComponent(DueDateMenuComponent, { set: { template: '', imports: [] } });
  TestBed.configureTestingModule({
    providers: [
      { provide: TodosFacade, useValue: { setTaskDueDate } },
      { provide: MENU_TRIGGER, useValue: {} },
    ],
  });
  const menu = TestBed.createComponent(DueDateMenuComponent);
  const [task] = todoOf('a', 1, 'Tent').tasks;
  // Ends at no zone's midnight, and so never at that of the test.
  menu.componentRef.setInput('task', {
    ...task,
    dueDateTime: '2027-03-14T12:34:56.000Z',
    dueDateIncludesTime: false,
  });
  menu.detectChanges();
  menu.destroy();
  expect(setTaskDueDate).not.toHaveBeenCalled();
});
