import { readFileSync } from 'node:fs';
import { join } from 'node:path';

import { ScriptedMessage, readScreenplay } from './screenplay';

/** The number of messages in the support channel, which is there for scrolling far. */
const MESSAGES = 5_000;
const CASES_A_DAY = 4;

const CREWS = [
  ...['the Hakamada orchard', 'Vindeby wind farm', 'the circus', 'Quinta do Vale', 'the tram depot in Brno'],
  ...['Lindqvist Gardens', 'the lighthouse hotel', 'the oyster farm', 'Bergamot Events', 'the night bus'],
  ...['the vineyard in Sant Sadurní', 'Okoye & Daughters', 'the ski patrol', 'the botanical garden'],
  ...[
    'Pellegrini Stone',
    'the ferry crew',
    'Halmstad Fire Brigade',
    'the reindeer ranch',
    'Marigold Catering',
  ],
  ...['the bee inspector', 'Tallinn Chimney Sweeps', 'the open-air cinema', 'Moss & Sons', 'the regatta'],
];
const PLACES = [
  ...['Tasmania', 'Ghent', 'Leeds', 'the Azores', 'Hokkaido', 'Skye', 'Tromsø', 'Valparaíso', 'Kerala'],
  ...['Galway', 'the Black Forest', 'Lofoten', 'Patagonia', 'Crete', 'Nova Scotia', 'Bornholm'],
];
const DAYS = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday'];

/** Gives the same numbers at every start. A simple linear generator is random enough here. */
function numbers(): (below: number) => number {
  let state = 20_240;
  return (below) => {
    state = (state * 1_103_515_245 + 12_345) % 2_147_483_648;
    return Math.floor((state / 2_147_483_648) * below);
  };
}

/** More than a year of support messages, made of short cases that don't repeat soon. */
export function supportHistory(): ScriptedMessage[] {
  const script = readFileSync(join(import.meta.dirname, 'talk/northwind/support-cases.txt'), 'utf8');
  const cases = [...Map.groupBy(readScreenplay(script), ({ daysBack }) => daysBack).values()];
  const random = numbers();
  const pick = (texts: readonly string[]) => texts[random(texts.length)] ?? '';

  const drawn: (readonly ScriptedMessage[])[] = [];
  let deck: (readonly ScriptedMessage[])[] = [];
  for (let count = 0; count < MESSAGES; count += drawn.at(-1)?.length ?? 1) {
    if (deck.length < cases.length / 2) {
      deck = [...deck, ...cases.filter((one) => !deck.includes(one))];
    }
    drawn.push(...deck.splice(random(Math.ceil(deck.length / 2)), 1));
  }

  const lastDay = Math.ceil(drawn.length / CASES_A_DAY) - 1;
  return drawn
    .flatMap((messages, index) => {
      const values: Readonly<Record<string, string>> = {
        crew: pick(CREWS),
        place: pick(PLACES),
        day: pick(DAYS),
        n: String(12 + random(80)),
        d: String(2 + random(7)),
        year: String(1911 + random(90)),
      };
      // Messages of the last day lie closer together, so that it ends in the morning.
      const daysBack = lastDay - Math.floor(index / CASES_A_DAY);
      const isLastDay = daysBack === 0;
      const start = 8 * 60 + (index % CASES_A_DAY) * (isLastDay ? 30 : 130) + random(isLastDay ? 10 : 60);
      return messages.map((message) => {
        const text = message.text.replace(/%(\w+)%/g, (source, name: string) => values[name] ?? source);
        return {
          ...message,
          daysBack,
          clock: clockAt(start + minutesOf(message.clock)),
          text: text.charAt(0).toUpperCase() + text.slice(1),
        };
      });
    })
    .slice(-MESSAGES);
}

const minutesOf = (clock: string) => Number(clock.slice(0, 2)) * 60 + Number(clock.slice(3));
const clockAt = (minutes: number) =>
  [Math.floor(minutes / 60), minutes % 60].map((part) => String(part).padStart(2, '0')).join(':');
