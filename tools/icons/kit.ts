import CanvasKitInit from 'canvaskit-wasm';

/** Skia, which combines, strokes and paints the shapes. */
export const kit = await CanvasKitInit();
