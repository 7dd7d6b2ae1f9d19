/*
 * Builds a table from icon names to drawings, where an entry is a bare icon name, a single shape,
 * or the layers that duotone returns. Parts that several entries share are constants above the
 * table. They are evaluated in order while the module loads, so a part has to stand above the
 * constants that use it. An outline, a fill and a duotone take the same parts and differ in
 * whether a detail is added to the body or cut out of it.
 */
import { Drawings, duotone } from '../drawing';
import { libraryShape } from '../library';
import { GAP, bar, numeral, slashGap, slashed, zed } from '../parts';
import { Shape, box, disc, frame, line, ring } from '../shape';
import { roundBubble } from './bubbles';

/**
 * The four heading icons differ in the digit alone, so the H does not jump when a user goes from
 * one level to the next.
 */
const heading = (level: number) =>
  line('M3.25 5.75V18.25M12.25 5.75V18.25M3.25 12H12.25').plus(numeral(level, 18.4, 14.9, 8.2, 1.6));

/**
 * The two ends lie evenly about the centre: (14.25 + 9.75) / 2 = 12 and (7.25 + 16.75) / 2 = 12.
 * The width is left to the caller because the outline adds this stroke at 1.5 while the fill cuts
 * it out at 1.75.
 */
const slash = (width: number) => bar(14.25, 7.25, 9.75, 16.75, width);

// A leaning spool. Its ends are heavy and the wound thread is solid: at 16 pixels thin lines would read as text.
const spool = box(5, 2.75, 19, 6, 1.25)
  .plus(box(5, 18, 19, 21.25, 1.25))
  .plus(box(7.5, 7.25, 16.5, 16.75, 0.5).minus(line('M6 13.2L18 10.8', 1.25)))
  .turn(35)
  .plus(line('M8 10.25C6.25 8.5 4.25 9 3.5 5.5'));

/**
 * The sides start at y = 8.25, above the lid's lower edge at 8.75, so that the strokes run into
 * the lid and leave no hairline between them.
 */
const boxLines = frame(2.5, 3.5, 21.5, 8.75, 2).plus(
  line('M4.25 8.25V17.75A2.75 2.75 0 0 0 7 20.5H17A2.75 2.75 0 0 0 19.75 17.75V8.25'),
);

/**
 * The fit to 2..22 has to match the disc of radius 10 below, as 12 - 10 = 2 and 12 + 10 = 22.
 * Subtracting the smile from that disc then leaves just its openings as a shape, which the outline
 * and duotone icons draw in full.
 */
const smile = libraryShape('smiley', 'fill').fit(2, 2, 22, 22);
const face = disc(12, 12, 10);

const pin = libraryShape('push-pin', 'fill');
const pinLines = libraryShape('push-pin');
/**
 * The tuple type lets both ends be spread into slashed as two separate arguments.
 */
const PIN_SLASH = [
  [4.25, 3.75],
  [19.75, 20.25],
] as const;

const bell = libraryShape('bell', 'fill');
const bellLines = libraryShape('bell');
/**
 * Keeps what lies above y = 17.5. This is the tinted layer alone; the lines over it still show the
 * whole bell.
 */
const bellBody = bell.and(box(0, 0, 24, 17.5));
/**
 * Both layers of a crossed-out duotone bell must get these same ends, or the break in the tint
 * would not follow the stroke.
 */
const BELL_SLASH = [
  [4, 3.25],
  [20, 20.75],
] as const;
const zedBox = [16, 1.75, 21, 7.5] as const;
/**
 * The clearing runs on to the top and right edges of the canvas, so no scrap of the bell is left
 * above or beside the z.
 */
const aroundZed = box(zedBox[0] - GAP, 0, 24, zedBox[3] + GAP);
const asleep = (shape: Shape) => shape.minus(aroundZed);
/**
 * Added last in the icons that use it. If it were added earlier, asleep would cut it away again,
 * and the slash could run through it.
 */
const bellZed = zed(...zedBox, 1.5);

/** Dots around a clock, one for each step of 30 degrees from twelve. */
const snooze = (count: number) =>
  Array.from({ length: count }, (_, step) => disc(12, 3, 1).turn(30 * step)).reduce(
    (all, next) => all.plus(next),
    ring(12, 12, 6),
  );

const paperPlane = libraryShape('paper-plane-tilt', 'fill');

/** What the composer's toolbar, a message's menu and the notifications button show. */
export const composer: Drawings = {
  Text: line('M3.25 5.75H13.75M8.5 5.75V18.25M14.5 10.5H20.75M17.5 7.75V16.25A2 2 0 0 0 19.5 18.25H20.75'),
  H1: heading(1),
  H2: heading(2),
  H3: heading(3),
  H4: heading(4),
  Bold: 'text-b',
  Underline: 'text-underline',
  Italic: 'text-italic',
  Strikethru: 'text-strikethrough',
  Link: 'link-simple',
  BulletedList: disc(4.25, 6, 1.25).plus(
    disc(4.25, 12, 1.25),
    disc(4.25, 18, 1.25),
    line('M9 6H20.25M9 12H20.25M9 18H20.25'),
  ),
  NumberList: numeral(1, 4.25, 7, 7, 1.4).plus(
    numeral(2, 4.4, 17, 7, 1.4),
    line('M10 6H20.25M10 12H20.25M10 18H20.25'),
  ),
  BlockQuote: line('M4 4.75V19.25M8.75 6.5H16.5M8.75 12H20.25M8.75 17.5H14.5'),
  Code: line('M8 6.5L2.5 12L8 17.5M16 6.5L21.5 12L16 17.5'),
  CodeBlock: line(
    'M6.25 2.75L2.75 6.25L6.25 9.75M10.5 2.75L14 6.25L10.5 9.75M17 4.25H17.5A2.75 2.75 0 0 1 20.25 7V17.5A2.75 2.75 0 0 1 17.5 20.25H7A2.75 2.75 0 0 1 4.25 17.5V13',
  ),
  Table: frame(2, 4, 22, 20, 3).plus(line('M2.75 9.25H21.25M2.75 14.5H21.25M9 9.25V19.25')),
  Emoji_Outline: smile
    .minus(face.shrink(1.5))
    .plus(face.minus(smile).and(face.shrink(1.5)), ring(12, 12, 10)),
  Emoji_Fill: smile,
  Emoji_Duotone: duotone(face, ring(12, 12, 10).plus(face.minus(smile))),
  Attach: 'paperclip',
  Mention: 'at',
  SlashCommand_Outline: frame(3, 3, 21, 21, 4).plus(slash(1.5)),
  SlashCommand_Fill: box(3, 3, 21, 21, 4).minus(slash(1.75)),
  Reply_Outline: 'arrow-bend-up-left',
  Reply_Fill: 'arrow-bend-up-left',
  Thread: spool,
  MessageUnread_Outline: roundBubble
    .hollow()
    .minus(disc(18.5, 5.5, 3 + GAP))
    .plus(disc(18.5, 5.5, 3)),
  Pin_Outline: pinLines,
  Pin_Fill: pin,
  Unpin_Outline: slashed(pinLines, ...PIN_SLASH),
  Unpin_Fill: slashed(pin, ...PIN_SLASH),
  GoToDM_Outline: roundBubble.hollow().plus(line('M7.75 12H16M12.75 8.75L16 12L12.75 15.25')),
  Archive_Outline: boxLines.plus(line('M12 11.25V16.75M9.5 14.25L12 16.75L14.5 14.25')),
  Send_Outline: 'paper-plane-tilt',
  Send_Fill: paperPlane,
  Notification_Outline: bellLines,
  Notification_Fill: bell,
  Notification_Duotone: duotone(bellBody, bellLines),
  NotificationsOff_Duotone: duotone(slashGap(bellBody, ...BELL_SLASH), slashed(bellLines, ...BELL_SLASH)),
  NotificationsSnoozed_Duotone: duotone(asleep(bellBody), asleep(bellLines).plus(bellZed)),
  NotificationsSnoozedOff_Duotone: duotone(
    slashGap(asleep(bellBody), ...BELL_SLASH),
    slashed(asleep(bellLines), ...BELL_SLASH).plus(bellZed),
  ),
  NotificationsOff_Outline: slashed(bellLines, ...BELL_SLASH),
  NotificationsSnoozed_Outline: asleep(bellLines).plus(bellZed),
  Snooze020_Outline: snooze(2),
  Snooze060_Outline: snooze(4),
  Snooze240_Outline: snooze(7),
  Snooze480_Outline: snooze(12),
};
