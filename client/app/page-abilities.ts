import { LoggerService } from '@client/core/logging/logger.service';

/** Logs what the page's browser can do. */
export function logPageAbilities(logger: LoggerService): void {
  logger.debug('[Startup] Renderer JIT enabled:', runsGeneratedCode());
  logger.debug('[Startup] WebAssembly supported:', typeof WebAssembly === 'object');
  logger.debug('[Startup] is WebGL available: ', hasWebGl());
  logger.debug('[Startup] userAgent: ', navigator.userAgent);
  logger.debug('[Startup] Hardware Concurrency: ', navigator.hardwareConcurrency);
}

function runsGeneratedCode(): boolean {
  try {
    return new Function('return 42')() === 42;
  } catch {
    return false;
  }
}

function hasWebGl(): boolean {
  try {
    const canvas = document.createElement('canvas');
    const context = (canvas.getContext('webgl') ??
      canvas.getContext('experimental-webgl')) as WebGLRenderingContext | null;
    // Releases the context at once, because browsers allow only a few.
    context?.getExtension('WEBGL_lose_context')?.loseContext();
    return context !== null;
  } catch {
    return false;
  }
}
