import CanvasKitInit from 'canvaskit-wasm';

/** Skia: combines, strokes and paints the shapes. */
export const kit = await CanvasKitInit();
