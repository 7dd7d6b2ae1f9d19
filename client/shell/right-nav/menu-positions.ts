import { ConnectedPosition } from '@angular/cdk/overlay';

/** Menus of the tray open to the left of their button. */
export const MENU_POSITIONS: ConnectedPosition[] = [
  { originX: 'start', originY: 'bottom', overlayX: 'end', overlayY: 'bottom', offsetX: -5 },
  { originX: 'start', originY: 'top', overlayX: 'end', overlayY: 'top', offsetX: -5 },
];
