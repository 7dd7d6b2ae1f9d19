import { TestBed } from '@angular/core/testing';

import { TableToolbarComponent } from './table-toolbar.component';

it('keeps what it says while it fades away, and never describes an action for no rows', async () => {
  const label = vi.fn((names: readonly string[]) => `Greet ${names.map((name) => name.toUpperCase())[0]}`);
  const fixture = TestBed.createComponent<TableToolbarComponent<string>>(TableToolbarComponent);
  const show = async (...rows: string[]) => {
    fixture.componentRef.setInput('rows', rows);
    await fixture.whenStable();
    const parts = (fixture.nativeElement as HTMLElement).querySelectorAll('.count, button');
    return [...parts].map(({ textContent }) => textContent.trim()).join(' ');
  };
  fixture.componentRef.setInput('actions', [{ name: 'greet', label }]);
  fixture.componentRef.setInput('itemLabel', { singular: 'person', plural: 'people' });

  await show();
  expect(await show('Mara', 'Ben')).toBe('2 people selected Greet MARA');
  expect(await show('Ben')).toBe('1 person selected Greet BEN');
  expect(await show()).toBe('1 person selected Greet BEN');
  expect(label).not.toHaveBeenCalledWith([]);
});
