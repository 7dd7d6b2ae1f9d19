import {
  FlexibleConnectedPositionStrategy,
  OverlayRef,
  ScrollStrategy,
  createRepositionScrollStrategy,
} from '@angular/cdk/overlay';
import { Injector, inject } from '@angular/core';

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
