import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { FeatureFlag } from '../flags/feature-flag';
import { LaunchDarklyFacade } from '../flags/launch-darkly.facade';
import { Features } from './features';

declare module './features' {
  interface Feature {
    readonly shelves?: readonly (FeatureEntry & { readonly name: string })[];
  }
}

it('gives a place the entries of all features by their numbers, while their flags are on', () => {
  const flags = signal<readonly FeatureFlag[]>([FeatureFlag.EnableTodos]);
  const hasFlag = (flag: FeatureFlag) => () => flags().includes(flag);
  TestBed.configureTestingModule({ providers: [{ provide: LaunchDarklyFacade, useValue: { hasFlag } }] });
  const features = TestBed.inject(Features);
  const shelves = features.at('shelves');
  expect(shelves()).toEqual([]);

  features.use([
    { shelves: [{ order: 30, name: 'last' }] },
    {},
    {
      shelves: [
        { order: 20, name: 'calls', flags: [FeatureFlag.EnableTodos, FeatureFlag.EnableCalls] },
        { order: 10, name: 'todos', flags: [FeatureFlag.EnableTodos] },
      ],
    },
  ]);
  const names = () => shelves().map(({ name }) => name);
  expect(names()).toEqual(['todos', 'last']);
  flags.set([FeatureFlag.EnableTodos, FeatureFlag.EnableCalls]);
  expect(names()).toEqual(['todos', 'calls', 'last']);
});
