import { ConnectedPosition } from '@angular/cdk/overlay';

/** Menus of the tray open to its left and end with their button. */
export const MENU_POSITIONS: ConnectedPosition[] = [
  { originX: 'start', originY: 'bottom', overlayX: 'end', overlayY: 'bottom', offsetX: -5 },
  { originX: 'start', originY: 'top', overlayX: 'end', overlayY: 'top', offsetX: -5 },
];
