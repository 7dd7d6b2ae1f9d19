import { Type } from '@angular/core';

import { importAgain } from '@client/core/utils/async/import-again';

import { DrawingDirective } from './drawings/drawing.directive';
import { RiveAnimations } from './rive-animations';

type FileName = (typeof RiveAnimations)[keyof typeof RiveAnimations]['fileName'];
type LoadDrawing = () => Promise<Type<DrawingDirective>>;

const walkingMark: LoadDrawing = () =>
  importAgain(() => import('./drawings/walking-mark.drawing')).then((m) => m.WalkingMarkDrawing);
const customization: LoadDrawing = () =>
  importAgain(() => import('./drawings/customization.drawing')).then((m) => m.CustomizationDrawing);
const connection: LoadDrawing = () =>
  importAgain(() => import('./drawings/connection.drawing')).then((m) => m.ConnectionDrawing);
const typing: LoadDrawing = () =>
  importAgain(() => import('./drawings/typing.drawing')).then((m) => m.TypingDrawing);

/** Loads the drawing that belongs to each file name of the catalogue. */
const byFileName: Record<FileName, LoadDrawing> = {
  'checkmark-vyn': () =>
    importAgain(() => import('./drawings/check-mark.drawing')).then((m) => m.CheckMarkDrawing),
  'confetti-vyn': () =>
    importAgain(() => import('./drawings/confetti.drawing')).then((m) => m.ConfettiDrawing),
  'zib-walk-light-vyn': walkingMark,
  'zib-walk-dark-vyn': walkingMark,
  'halvio-customization-light': customization,
  'halvio-customization-dark': customization,
  'welcome-people': () =>
    importAgain(() => import('./drawings/welcome.drawing')).then((m) => m.WelcomeDrawing),
  'connected-spaces-light': connection,
  'connected-spaces-dark': connection,
  messaging: () => importAgain(() => import('./drawings/messaging.drawing')).then((m) => m.MessagingDrawing),
  'download-halvio': () =>
    importAgain(() => import('./drawings/download.drawing')).then((m) => m.DownloadDrawing),
  'typing-dark': typing,
  'typing-light': typing,
};

export const drawings: ReadonlyMap<string, LoadDrawing> = new Map(Object.entries(byFileName));
