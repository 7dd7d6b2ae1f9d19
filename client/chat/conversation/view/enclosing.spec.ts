import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { Features } from '@client/core/features/features';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';

import { EnclosureKind } from '../../composer/enclosures/enclosure-kind';
import { Enclosing } from './enclosing';
import { ChatDraft } from '../../screen-state/drafts/chat-draft';

const leaf: EnclosureKind<string> = {
  order: 10,
  kind: 'leaf',
  paste: (files, draft) =>
    files.forEach(({ name }) => draft.enclose({ id: name, kind: 'leaf', content: name })),
  drop: {
    type: 'text/leaf',
    take: (data, draft) => draft.enclose({ id: 'd', kind: 'leaf', content: data.getData('text/leaf') }),
    invitation: () => Promise.reject(new Error('Nobody looks.')),
  },
  load: () => Promise.reject(new Error('Nobody looks.')),
  nameOf: (name) => name,
  partsOf: () => ({}),
};

it('takes what is pasted and dropped where somebody writes, and leaves the rest to the browser', () => {
  TestBed.configureTestingModule({ providers: [{ provide: LaunchDarklyFacade, useValue: {} }] });
  TestBed.inject(Features).use([{ enclosures: [leaf] }]);
  const draft = signal<ChatDraft | undefined>(undefined);
  const enclosing = TestBed.runInInjectionContext(() => new Enclosing(draft));
  const isTaken = (event: 'dragover' | 'drop', type: string) => {
    const dataTransfer = { types: [type], getData: () => 'oak' };
    const drag = Object.assign(new Event(event, { cancelable: true }), { dataTransfer });
    enclosing.drag(drag as unknown as DragEvent);
    return drag.defaultPrevented;
  };
  expect(isTaken('drop', 'text/leaf')).toBe(false);

  const written = new ChatDraft('c', undefined, () => undefined);
  draft.set(written);
  expect([isTaken('dragover', 'text/leaf'), isTaken('drop', 'text/plain')]).toEqual([true, false]);
  expect(written.isEmpty).toBe(true);
  expect(isTaken('drop', 'text/leaf')).toBe(true);
  enclosing.takeFiles([new File([], 'elm')]);
  expect(written.enclosures().map(({ content }) => content)).toEqual(['oak', 'elm']);
});
