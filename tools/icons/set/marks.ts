/*
 * Draws the small state marks: presence, number badges, priority bars, clocks and alerts. Most are
 * built from a few base shapes that are cut or combined per entry. Where a coloured alert sits on
 * a duotone icon, the same clearing is cut from the lines and from the tint before the alert gets
 * a layer of its own.
 */
import { Drawings, duotone, tone } from '../drawing';
import { GAP, bar, cross, numeral, plusSign, zed } from '../parts';
import { LINE, Shape, area, box, disc, frame, line, ring } from '../shape';

const onlineDot = disc(12, 12, 4);
const offlineRing = ring(12, 12, 4);

const diamond = area('M12 8.5 15.5 12 12 15.5 8.5 12z');
const guestOnline = diamond.grow(1);
/**
 * The outer edge lies 1 outside the diamond and the inner edge LINE - 1 inside it, so the band is
 * exactly LINE thick and the mark is as large as the online one.
 */
const guestOffline = guestOnline.minus(diamond.shrink(LINE - 1));

/** Cuts off the upper right quarter, to make room for a small z. */
const snoozed = (mark: Shape) => mark.minus(box(12, 0, 24, 12)).plus(zed(13, 6, 17, 11, 1.1));

const badge = box(7, 7, 17, 17, 2);
/**
 * Pairs of name and shape, which Object.fromEntries turns into the entries BadgeNumber_1 to
 * BadgeNumber_9.
 */
const numbers = [1, 2, 3, 4, 5, 6, 7, 8, 9].map((digit) => [
  `BadgeNumber_${digit}`,
  badge.minus(numeral(digit, 12, 12, 6.8, 1.3)),
]);

/**
 * All three stand on y = 21, and each top is 4.5 higher than the one before: 12, 7.5, 3. A lower
 * priority keeps all the bars but moves the upper ones into the tone.
 */
const [low, medium, high] = [
  box(2.25, 12, 6.75, 21, 1.5),
  box(9.75, 7.5, 14.25, 21, 1.5),
  box(17.25, 3, 21.75, 21, 1.5),
] as const;

const hands = line('M12 7.75V12H15.25');
const clockFace = ring(12, 12, 10).plus(hands);

/**
 * The second box squares off the top. The rounding ends at 8 + 2.25 = 10.25, above the cut at
 * 11.25, so the lower corners alone stay round.
 */
const page = box(4.5, 8, 19.5, 19.5, 2.25).and(box(4.5, 11.25, 19.5, 19.5));

const globe = disc(11, 12, 9);
const meridian = area(
  'M11 3C8.4 5.3 7.1 8.5 7.1 12S8.4 18.7 11 21C13.6 18.7 14.9 15.5 14.9 12S13.6 5.3 11 3z',
);
/**
 * The bars run from 2 to 20, but at y = 9 the globe is only about 2.5..19.5 wide. The final step
 * trims the ends that stick out.
 */
const globeLines = ring(11, 12, 9)
  .plus(meridian.outline(LINE), bar(2, 9, 20, 9), bar(2, 15, 20, 15))
  .and(globe);
const aroundAlert = disc(17, 16, 5 + GAP);

/**
 * Has the same bounds as the frame in the entry. Shrinking it by LINE keeps the tint inside the
 * lines.
 */
const updateCard = box(4, 4.25, 20, 20.25, 4);
const aroundDot = disc(18.25, 6.5, 3.5 + GAP);

/** Presence, counts, priority, time and the two alerts. */
export const marks: Drawings = {
  Status_Online: onlineDot,
  Status_Offline: offlineRing,
  'Status_Online-snoozed': snoozed(onlineDot),
  'Status_Offline-snoozed': snoozed(offlineRing),
  StatusGuest_Online: guestOnline,
  StatusGuest_Offline: guestOffline,
  'StatusGuest_Online-snoozed': snoozed(guestOnline),
  'StatusGuest_Offline-snoozed': snoozed(guestOffline),
  ...Object.fromEntries(numbers),
  BadgeNumber_9plus: badge.minus(numeral(9, 10.1, 12, 5.8, 1.15), plusSign(14.3, 12.1, 3.2, 1.1)),
  PriorityHigh_Fill: low.plus(medium, high),
  PriorityMedium_Fill: [{ shape: low.plus(medium) }, tone(high)],
  PriorityLow_Fill: [{ shape: low }, tone(medium.plus(high))],
  Time_Outline: clockFace,
  Time_Fill: disc(12, 12, 10).minus(hands),
  Time_Duotone: duotone(disc(12, 12, 10), clockFace),
  TimeSmall_Outline: ring(12, 12, 9.6, 7.8).plus(line('M12 7.5V12H15.5', 1.8)),
  Calendar_Fill: box(3, 4, 21, 21, 3.75)
    .minus(page)
    .plus(box(7, 2, 8.5, 5, 0.75), box(15.5, 2, 17, 5, 0.75)),
  Circle_Fill: disc(12, 12, 10),
  NoConnection_Duotone: [
    { shape: globeLines.minus(aroundAlert) },
    tone(globe.minus(aroundAlert)),
    { shape: disc(17, 16, 5).minus(cross(17, 16, 5.2)), fill: '#E20D00' },
  ],
  Update_Duotone: [
    { shape: frame(4, 4.25, 20, 20.25, 4).minus(aroundDot) },
    tone(updateCard.shrink(LINE).minus(aroundDot)),
    { shape: disc(18.25, 6.5, 3.5), fill: 'none', className: 'icon-red-fill' },
  ],
};
