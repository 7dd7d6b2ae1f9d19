import { ConnectedPosition } from '@angular/cdk/overlay';

/** The menu of a row opens below or above the button at the row's end. */
export const ROW_MENU_POSITIONS: ConnectedPosition[] = [
  { originX: 'end', originY: 'bottom', overlayX: 'end', overlayY: 'top' },
  { originX: 'end', originY: 'top', overlayX: 'end', overlayY: 'bottom' },
];
