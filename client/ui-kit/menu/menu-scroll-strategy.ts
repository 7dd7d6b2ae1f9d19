import {
  FlexibleConnectedPositionStrategy,
  OverlayRef,
  ScrollStrategy,
  createRepositionScrollStrategy,
} from '@angular/cdk/overlay';
import { Injector, inject } from '@angular/core';

/** 8 px between a menu and the window's edge, beside the 2 that a menu of a right click stands off the pointer. */
const EDGE = 10;

/**
 * Every menu follows what it stands at, and keeps its distance from the window's edges: this is the one place
 * that the menus of buttons and of right clicks share.
 */
export function menuScrollStrategy(): () => ScrollStrategy {
  const injector = inject(Injector);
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
      },
      disable: () => follow.disable(),
      detach: () => follow.detach(),
    };
  };
}
