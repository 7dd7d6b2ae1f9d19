import * as icons from './generated';
import type { Icon } from './icon';

const CANVASES: readonly (readonly [viewBox: string, icons: RegExp])[] = [
  ['0 0 25 24', /^(Microphone|MicrophoneDisabled|Volume\w+)_Fill$/],
  ['0 0 36 48', /^AdjustViewSmall_/],
  ['0 0 48 36', /^AdjustViewWide_/],
  ['0 0 32 32', /^Brand_Microsoft$/],
  ['0 0 20 20', /^Channel$/],
  ['0 0 14 14', /^Invitee$/],
  ['0 0 148 148', /^Mark$/],
  ['0 0 24 24', /./],
];

const IN_OWN_COLOURS = /^(Brand_|FileTypes_|Mark$|TinyAppIcon$|NoConnection_Duotone$)/;
const WITH_STROKES = /^(AdjustView|Brand_GoogleCalendar$)/;
const TWO_TONE = /^(?!NoConnection|Update).*_Duotone$/;
const CLASS_HOOKS: Readonly<Record<string, RegExp>> = {
  'svg-muted-border': /^AdjustView/,
  'icon-red-fill': /^Update_Duotone$/,
};

/** What is wrong with an icon, in words. */
function faults(constant: string, markup: Icon): string[] {
  const holder = document.createElement('span');
  holder.innerHTML = markup;
  const [svg] = holder.children;
  const shapes = [...holder.querySelectorAll('svg *')];
  const values = (attribute: string) =>
    shapes.map((shape) => shape.getAttribute(attribute)).filter((value) => value !== null);
  const paints = [...values('fill'), ...values('stroke')];

  const checks: Readonly<Record<string, boolean>> = {
    'one root': holder.children.length === 1,
    'its name as the first attribute':
      svg?.attributes[0]?.name === 'title' && svg.getAttribute('title')?.replace('-', '_') === constant,
    'its canvas': svg?.getAttribute('viewBox') === CANVASES.find(([, names]) => names.test(constant))?.[0],
    'no fill on the root': svg?.getAttribute('fill') === 'none',
    'something to see': shapes.length > 0 && shapes.every((shape) => shape.getAttribute('d') !== ''),
    'the colour of its surroundings':
      paints.some((paint) => paint !== 'currentcolor') === IN_OWN_COLOURS.test(constant),
    'no strokes': values('stroke').length > 0 === WITH_STROKES.test(constant),
    'known classes': values('class').every((name) => CLASS_HOOKS[name]?.test(constant)),
    'the tone under its lines':
      !TWO_TONE.test(constant) || shapes.map((shape) => shape.getAttribute('opacity')).join() === '0.2,',
    // An id would exist twice as soon as the icon shows twice on a page.
    'no ids': !/\bid=|url\(|href/.test(markup),
  };
  return Object.keys(checks)
    .filter((rule) => !checks[rule])
    .map((rule) => `${constant}: ${rule}`);
}

it('holds icons that keep the rules of the set', () => {
  const entries = Object.entries<Icon>(icons);
  expect(entries).not.toHaveLength(0);
  expect(entries.flatMap(([constant, markup]) => faults(constant, markup))).toEqual([]);
});
