import { effect, inject } from '@angular/core';
import { Title } from '@angular/platform-browser';

import { RouterStore } from './router.store';

/**
 * Sets the page's title while a view is shown, and again after each navigation, with which the router writes the title
 * of the route. Of nested views the innermost wins.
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
