import { TestBed } from '@angular/core/testing';

import { Pin_Fill } from './generated/Pin_Fill';
import { Pin_Outline } from './generated/Pin_Outline';
import { Search } from './generated/Search';
import { IconComponent } from './icon.component';

describe('IconComponent', () => {
  function create() {
    const fixture = TestBed.createComponent(IconComponent);
    const span = (fixture.nativeElement as HTMLElement).querySelector('span');
    const shown = async () => {
      await fixture.whenStable();
      return span?.querySelector('svg')?.getAttribute('title') ?? '';
    };
    return { fixture, span, shown };
  }

  it('draws its input, else what it was given in code', async () => {
    const { fixture, shown } = create();
    expect(await shown()).toBe('');

    fixture.componentInstance.setIcon(Search);
    expect(await shown()).toBe('Search');

    fixture.componentRef.setInput('icon', Pin_Outline);
    expect(await shown()).toBe('Pin_Outline');

    fixture.componentRef.setInput('icon', Pin_Fill);
    expect(await shown()).toBe('Pin_Fill');

    fixture.componentRef.setInput('icon', '');
    expect(await shown()).toBe('Search');
  });

  it('leaves the page alone when the drawing stays the same', async () => {
    const { fixture, span, shown } = create();
    fixture.componentRef.setInput('icon', Search);
    await shown();
    const drawn = span?.firstChild;

    fixture.componentInstance.setIcon(Pin_Fill);
    fixture.componentRef.setInput('icon', Search);
    await shown();
    expect(span?.firstChild).toBe(drawn);
  });
});
