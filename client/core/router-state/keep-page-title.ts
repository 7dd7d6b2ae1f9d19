import { effect, inject } from '@angular/core';
import { Title } from '@angular/platform-browser';

import { RouterStore } from './router.store';

/**
 * Names the page for as long as a view is there. The router writes the title of the route with each
 * navigation, so the view's comes after every one. Of nested views the innermost has the last word.
 */
export function keepPageTitle(name: () => string | undefined): void {
  const title = inject(Title);
  const url = inject(RouterStore).state.url;
  effect(() => {
    url();
    const text = name();
    if (text) {
      title.setTitle(text);
    }
  });
}
