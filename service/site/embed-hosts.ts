import { InvalidSetting } from '../core/invalid-setting';

/** Where `npm run embed-demo` shows its page. Browsers take these for two different sites. */
const DEMO_PAGES = 'http://localhost:7410,http://127.0.0.1:7410';

/** An origin in the only form that goes into a header. */
const WEB_ORIGIN = /^https?:\/\/[a-z\d.-]+(:\d+)?$/;

/** Reads which sites may embed the client: origins, separated by commas. */
export function readEmbedHosts(setting = DEMO_PAGES): string[] {
  const entries = setting.split(',').map((entry) => entry.trim());
  return entries.filter(Boolean).map((entry) => {
    const url = URL.parse(entry);
    if (!url || !WEB_ORIGIN.test(url.origin) || url.href !== `${url.origin}/`) {
      throw new InvalidSetting(
        `HALVIO_EMBED_HOSTS: "${entry}" is no http or https origin, such as https://intranet.example`,
      );
    }
    return url.origin;
  });
}
