import { EmbedApi } from './embed-api';
import { EmbedEventName, EmbedListener } from './embed-event-emitter';
import { EmbedCallbacks, EmbedMode, EmbedOptions, EmbedPosition } from './embed-options';
import { HalvioEmbed } from './halvio-embed';
import { callHandler } from './handlers';
import { scriptQuery } from './script-address';

declare global {
  interface Window {
    /** Before the script loads it may hold the site's options as `config`. */
    HalvioEmbed?: EmbedApi | { readonly config?: Partial<EmbedOptions> };
  }
}

type Options = Omit<EmbedOptions, 'target' | keyof EmbedCallbacks>;

const SIDES = ['top', 'right', 'bottom', 'left'] as const;
const NO_TARGET = 'Could not find or create target element';

/** Gives the page its `HalvioEmbed` and starts the embed that the script's address and the site's options name. */
export function autoStart(): void {
  const api = installApi();
  if (scriptQuery.get('autoInit') === 'false') {
    return;
  }
  const options = readOptions(api.config);
  const errors = errorsIn(options);
  if (errors.length) {
    errors.forEach((error) => console.error(`[HalvioEmbed] ${error}`));
    api._events.emit('error', 'config_error', errors.join('; '));
    return;
  }
  const begin = () => start(api, options);
  if (document.readyState === 'loading') {
    document.addEventListener('DOMContentLoaded', begin, { once: true });
  } else {
    begin();
  }
}

/** A page that loads the script twice keeps its first object, and with it the listeners. */
function installApi(): EmbedApi {
  const former = window.HalvioEmbed;
  const api = former && '_events' in former ? former : new EmbedApi({ ...former?.config });
  window.HalvioEmbed = api;
  return api;
}

function readOptions(preset: Partial<EmbedOptions>): Options {
  const given = (name: string) => scriptQuery.get(name) || undefined;
  const sides = SIDES.filter((side) => given(side));
  const position: EmbedPosition | undefined = sides.length
    ? Object.fromEntries(sides.map((side) => [side, given(side)]))
    : undefined;
  const zIndex = given('zIndex');
  return {
    mode: (given('mode') as EmbedMode | undefined) ?? preset.mode ?? 'launcher',
    theme: given('theme') ?? preset.theme,
    channelId: given('channelId') ?? preset.channelId,
    width: given('width') ?? preset.width,
    height: given('height') ?? preset.height,
    zIndex: zIndex ? parseInt(zIndex, 10) : preset.zIndex,
    position: preset.position ?? position,
  };
}

function errorsIn({ theme, mode }: Options): string[] {
  return [
    ...(theme && !['sunshine', 'moonshine'].includes(theme)
      ? [`Invalid theme "${theme}". Use "sunshine" or "moonshine"`]
      : []),
    ...(mode && !['launcher', 'inline'].includes(mode)
      ? [`Invalid mode "${mode}". Use "launcher" or "inline"`]
      : []),
  ];
}

function start(api: EmbedApi, options: Options): void {
  try {
    const target = findTarget(options.mode);
    if (!target) {
      console.error(`[HalvioEmbed] ${NO_TARGET}`);
      api._events.emit('error', 'no_target', NO_TARGET);
      return;
    }
    // An option without a value would replace its default.
    const given = Object.fromEntries(Object.entries(options).filter(([, value]) => value !== undefined));
    api._setInstance(new HalvioEmbed({ target, ...given, ...callbacks(api) }));
  } catch (error) {
    console.error('[HalvioEmbed] Initialization error:', error);
    api._events.emit('error', 'init_error', error instanceof Error ? error.message : String(error));
  }
}

function findTarget(mode: EmbedMode | undefined): Element | undefined {
  const selector = scriptQuery.get('target');
  const found = selector && document.querySelector(selector);
  if (found) {
    return found;
  }
  if (selector) {
    console.warn(`[HalvioEmbed] Target selector "${selector}" not found`);
  }
  if (mode === 'inline') {
    return undefined;
  }
  const root = document.createElement('div');
  root.id = 'halvio-embed-root';
  root.setAttribute('data-halvio-embed', 'true');
  // Without a box of its own it takes no room in the site's page.
  root.style.display = 'contents';
  document.body.append(root);
  return root;
}

/** Each event goes to the site's own callback first. */
function callbacks({ config, _events }: EmbedApi): EmbedCallbacks {
  const both =
    <Name extends EmbedEventName>(
      name: Name,
      callback: EmbedListener<Name> | undefined,
    ): EmbedListener<Name> =>
    (...args) => {
      callHandler(name, callback, args);
      _events.emit(name, ...args);
    };
  return {
    onReady: both('ready', config.onReady),
    onError: both('error', config.onError),
    onUnreadCountChange: both('unreadCountChange', config.onUnreadCountChange),
    onChannelSelected: both('channelSelected', config.onChannelSelected),
    onMinimize: both('minimize', config.onMinimize),
    onAuthRequired: both('authRequired', config.onAuthRequired),
  };
}
