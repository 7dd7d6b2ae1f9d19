import {
  FlexibleConnectedPositionStrategy,
  OverlayRef,
  ScrollStrategy,
  createRepositionScrollStrategy,
} from '@angular/cdk/overlay';
import { ApplicationRef, Injector, inject } from '@angular/core';

/**
 * The distance of 8 px between menu and window, plus the 2 px that a menu of a right click is away from the
 * pointer.
 */
const EDGE = 10;

/**
 * Keeps menus beside their trigger and away from the window's edges. It is the one setting that the menus of
 * buttons and those of right clicks share.
 */
export function menuScrollStrategy(): () => ScrollStrategy {
  const injector = inject(Injector);
  const app = inject(ApplicationRef);
  return () => {
    const follow = createRepositionScrollStrategy(injector);
    let overlay: OverlayRef | undefined;
    return {
      attach: (menu) => {
        overlay = menu;
        follow.attach(menu);
      },
      enable: () => {
        const place = overlay?.getConfig().positionStrategy;
        if (place instanceof FlexibleConnectedPositionStrategy) {
          place.withViewportMargin(EDGE);
        }
        follow.enable();
        // A new menu lies in the window's corner until it is rendered. An entry that happens to be there would take the
        // button's release, and the trigger below would open once more when the menu leaves it.
        queueMicrotask(() => app.tick());
      },
      disable: () => follow.disable(),
      detach: () => follow.detach(),
    };
  };
}
