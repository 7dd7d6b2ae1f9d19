/*
 * Draws the general glyphs from strokes, boxes and a few library shapes. A body and its details
 * are kept apart, because an outline adds the details to the hollow body, a fill cuts them out and
 * a duotone tints the body under the lines. Directions come from one drawing that is turned, and a
 * positive angle turns clockwise. The padlock and shield parts are exported for the pictograms, so
 * changing them changes icons there too.
 */
import { Drawings, duotone } from '../drawing';
import { libraryShape } from '../library';
import { bar, cross, minusSign, plusSign, slashed, softPolygon } from '../parts';
import { Shape, area, box, disc, frame, line, ring, sharpLine } from '../shape';

/** Signs without a body have thicker lines than objects, because they would look too light. */
const HEAVY = 2;

/**
 * Points down, so 90 degrees gives left and -90 gives right. Its points span 5..19 and 8.5..15.5,
 * both centred on 12, which keeps the turned copies in the middle.
 */
const chevron = line('M5 8.5L12 15.5L19 8.5', HEAVY);
/**
 * The fit box is the range of the points widened by half the stroke: 9.3 - 1 = 8.3 and 14.7 + 1 =
 * 15.7 across, 7 - 1 = 6 and 17 + 1 = 18 down. A change to the points or to HEAVY needs new
 * numbers here, or the fit will squeeze the result.
 */
const smallChevron = line('M14.7 7L9.3 12L14.7 17', HEAVY).fit(8.3, 6, 15.7, 18);
const smallCheck = line('M7.5 12.6L10.6 15.6L16.5 8.4', 1.75).fit(6.65, 7.5, 17.35, 16.5);
const largeCheck = line('M5 12.2L9.8 17L19 6.2', HEAVY).fit(4, 5, 20, 18.2);

const longArrow = line('M3.75 12H20.25M12 3.75L3.75 12L12 20.25');
/**
 * Points up. The shaft runs from 5.625 to 18.375 and the head from 6.375 to 17.625, both centred
 * on 12, so the turned arrows need no correction.
 */
const heavyArrow = line('M12 18.375V5.625M6.375 11.25L12 5.625L17.625 11.25', 2.25);
const tinyArrow = line('M18 12H6M12 6L6 12L12 18', 1.2);

/**
 * Needs at least one centre, because reduce has no start value and throws on an empty array.
 */
const dots = (radius: number, ...centres: readonly (readonly [number, number])[]) =>
  centres.map(([x, y]) => disc(x, y, radius)).reduce((all, next) => all.plus(next));

// The pencil is drawn upright and then turned by this angle.
const PENCIL_TILT = 45;
const pencilBody = area(
  'M8.75 3.5A1.75 1.75 0 0 1 10.5 1.75H13.5A1.75 1.75 0 0 1 15.25 3.5V18.9L12 22.15L8.75 18.9z',
);
/**
 * Shrinking and growing by the same amount leaves straight edges where they were and affects
 * corners. The fit comes after the turn, since the turn changes the width and height that have to
 * fill the square.
 */
const pencil = pencilBody.shrink(0.5).grow(0.5).turn(PENCIL_TILT).fit(2.25, 2.25, 21.75, 21.75);
/**
 * A band across the pencil, turned by the same angle so that it crosses the shaft squarely. The
 * outline starts it at -6, well past the blunt end: within the fitted square nothing lies further
 * along the slant than 12 - 9.75 × 1.414, about -1.8. The fill cuts the band 3..4.5, so the cap
 * ends at 4.5 in both.
 */
const pencilCap = (from: number, to: number) => box(0, from, 24, to).turn(PENCIL_TILT);

const canBody = area('M5.25 7H18.75L18 19.1A2.75 2.75 0 0 1 15.25 21.75H8.75A2.75 2.75 0 0 1 6 19.1z');
const canLid = line('M3.75 6.25H20.25').plus(line('M8 6V4.75A2 2 0 0 1 10 2.75H14A2 2 0 0 1 16 4.75V6'));
/**
 * The outline adds these slots and the fill cuts them out.
 */
const canSlots = bar(10, 11, 10, 17).plus(bar(14, 11, 14, 17));
const canLines = canBody.hollow().plus(canLid, canSlots);

const tray = line('M3.75 14.75V18A2.25 2.25 0 0 0 6 20.25H18A2.25 2.25 0 0 0 20.25 18V14.75');

const eye = area(
  'M12 4.75C6.2 4.75 2.75 9.4 1.75 12C2.75 14.6 6.2 19.25 12 19.25S21.25 14.6 22.25 12C21.25 9.4 17.8 4.75 12 4.75z',
);
/**
 * Hide_Outline mirrors these lines, slashes them from (4, 4) to (20, 20) and mirrors the result
 * back. The eye ends as it began, but the slash now runs from (20, 4) down to (4, 20).
 */
const eyeLines = eye
  .shrink(0.4)
  .grow(0.4)
  .hollow()
  .plus(ring(12, 12, 3.75));

/**
 * The disc closes any opening near the middle of the library shape, so that the icons can put in
 * their own: a hole of radius 3 in the filled gear, a ring of radius 4 in the outline. It must be
 * added before the fit, while the shape still has the library's proportions.
 */
const gearBody = libraryShape('gear-six', 'fill')
  .plus(disc(12, 12, 5))
  .fit(2.4, 1.75, 21.6, 22.25);

/**
 * Open on the left, where the login arrow comes in and the logout arrow goes out.
 */
const doorway = line('M10.75 3.75H17A2.25 2.25 0 0 1 19.25 6V18A2.25 2.25 0 0 1 17 20.25H10.75');

/**
 * The box covers the middle of the library shape, so that the exclamation mark below is the only
 * one to show, whether it is cut out or added.
 */
const triangle = libraryShape('warning', 'fill')
  .plus(box(10, 8, 14, 19))
  .fit(2, 2.5, 22, 20.5);
const alarm = bar(12, 9.25, 12, 13.25).plus(disc(12, 16.5, 1.1));

export const padlockBody = box(4, 8.5, 20, 21.5, 2.75);
/**
 * The arch ends at y = 9, half a unit below the body's top edge, so the two join. It is separate
 * from the body so that the duotone tints the body alone.
 */
export const padlockArch = line('M8 9V6A4 4 0 0 1 16 6V9');
const padlockLines = padlockBody.hollow().plus(padlockArch, disc(12, 15, 2));

/**
 * Rounding may pull in the sharp foot and the upper corners, so the fit comes last and restores
 * the full range of 4..20 by 3..21.
 */
export const shield = area(
  'M12 3C14.2 4.6 17 5.4 20 5.5V11C20 16.2 16.6 19.6 12 21C7.4 19.6 4 16.2 4 11V5.5C7 5.4 9.8 4.6 12 3z',
)
  .shrink(1)
  .grow(1)
  .fit(4, 3, 20, 21);

const prohibit = ring(12, 12, 9).plus(sharpLine('M6 6L18 18'));

/**
 * A right-angled triangle with its square corner at (x, y) and legs of 5.5 in the directions of
 * the signs. corner(4, 4, 1, 1) has its other points at (9.5, 4) and (4, 9.5). Leaving full screen
 * uses (9.5, 9.5) with -1, -1, which has the same slanted side but points to the middle.
 */
const corner = (x: number, y: number, dx: number, dy: number) =>
  softPolygon(0.4, [x, y], [x + 5.5 * dx, y], [x, y + 5.5 * dy]);

const openSquare = line(
  'M11.25 4.25H6.5A2.75 2.75 0 0 0 3.75 7V17.5A2.75 2.75 0 0 0 6.5 20.25H17A2.75 2.75 0 0 0 19.75 17.5V12.75',
);
/**
 * Shares the diagonal from (20.25, 3.75) to (12, 12) with the arrow below; the position of the
 * head alone tells out from in.
 */
const cornerOut = line('M14.75 3.75H20.25V9.25M20.25 3.75L12 12');
const cornerIn = line('M12 6.5V12H17.5M20.25 3.75L12 12');
/**
 * Opens the upper right part of the square, then clears 1 unit around the arrow. The arrow itself
 * is not in the result, so the entries add it afterwards.
 */
const solidSquare = (arrow: Shape) => box(3, 3.5, 20.5, 21, 3.5).minus(box(11, 0, 24, 12.9), arrow.grow(1));

/**
 * An arc of radius 9.25 about the centre. Half its width is 1.85, and 1.85 / 9.25 = 0.2 gives
 * about 11.5 degrees to each side. Eight dashes of 23 degrees at steps of 45 leave gaps of about
 * 22.
 */
const dash = (degrees: number) => line('M10.15 2.94A9.25 9.25 0 0 1 13.85 2.94').turn(degrees);
const question = line('M9.5 9.75A2.5 2.5 0 1 1 12 12.25V13.25');

const leafLine = softPolygon(1, [3, 4], [12, 1.75], [12, 22.25], [3, 20]);
/**
 * The door frame is broken between y = 8 and y = 16 to let the arrow through.
 */
const wayOut = line('M12 3.75H14A1.75 1.75 0 0 1 15.75 5.5V8M15.75 16V18.5A1.75 1.75 0 0 1 14 20.25H12').plus(
  line('M15 12H22.25M19.5 9.25L22.25 12L19.5 14.75'),
);

/** Steps, edits, windows, warnings: the glyphs that every screen uses. */
export const glyphs: Drawings = {
  Plus: plusSign(12, 12, 16, HEAVY),
  Subtract: minusSign(12, 12, 16, HEAVY),
  Add_Fill: disc(12, 12, 10).minus(plusSign(12, 12, 10)),
  Add_Outline: ring(12, 12, 10).plus(plusSign(12, 12, 10)),
  Close_Small: cross(12, 12, 8, 1.75),
  Close_Medium: cross(12, 12, 12, 1.75),
  Close_Large: cross(12, 12, 16, HEAVY),
  Check_Small: smallCheck,
  Check_Large: largeCheck,
  Chevron_Down: chevron,
  Chevron_Left: chevron.turn(90),
  Chevron_Right: chevron.turn(-90),
  Navigate_Previous: smallChevron,
  Navigate_Next: smallChevron.turn(180),
  DropdownArrow: softPolygon(0.6, [6.2, 8.6], [17.8, 8.6], [12, 15.6]).fit(7, 9, 17, 15),
  Arrow_Left: longArrow,
  Arrow_Right: longArrow.turn(180),
  ArrowSmall_Up: heavyArrow,
  ArrowSmall_Down: heavyArrow.turn(180),
  ArrowSmall_Right: heavyArrow.turn(90),
  ArrowTiny_left: tinyArrow,
  ArrowTiny_Right: tinyArrow.turn(180),
  Overflow: dots(1.5, [6, 12], [12, 12], [18, 12]),
  Grab: dots(1.5, [8.5, 6], [8.5, 12], [8.5, 18], [15.5, 6], [15.5, 12], [15.5, 18]),
  Edit_Outline: pencil.hollow().plus(pencil.and(pencilCap(-6, 4.5))),
  Edit_Fill: pencil.minus(pencilCap(3, 4.5)),
  Edit_Duotone: duotone(pencil, pencil.hollow().plus(pencil.and(pencilCap(-6, 4.5)))),
  Delete_Outline: canLines,
  Delete_Fill: canBody.plus(canLid).minus(canSlots),
  Delete_Duotone: duotone(canBody, canLines),
  Copy_Outline: frame(3, 3, 16, 16, 3).plus(line('M8.75 20.25H17A3.25 3.25 0 0 0 20.25 17V8.75')),
  Save: tray.plus(line('M12 3.75V15M7.5 10.5L12 15L16.5 10.5')),
  Upload: tray.plus(line('M12 15V3.75M7.5 8.25L12 3.75L16.5 8.25')),
  Reset: line('M12 2.75V10.25M8.5 6.75L12 10.25L15.5 6.75M12 21.25V13.75M8.5 17.25L12 13.75L15.5 17.25'),
  Search: ring(10.5, 10.5, 8).plus(bar(16.1, 16.1, 20.75, 20.75)),
  View_Outline: eyeLines,
  Hide_Outline: slashed(eyeLines.scale(-1, 1), [4, 4], [20, 20]).scale(-1, 1),
  Settings_Filled: gearBody.minus(disc(12, 12, 3)),
  Settings_Outline: gearBody.hollow().plus(ring(12, 12, 4)),
  Login: doorway.plus(line('M3.75 12H14M10 8L14 12L10 16')),
  Logout: doorway.plus(line('M14 12H3.75M7.75 8L3.75 12L7.75 16')),
  Leave_Fill: leafLine.plus(wayOut),
  Leave_Outline: leafLine.hollow().plus(wayOut),
  PopOut_Outline: openSquare.plus(cornerOut),
  PopIn_Outline: openSquare.plus(cornerIn),
  PopOut_Fill: solidSquare(cornerOut).plus(cornerOut),
  PopIn_Fill: solidSquare(cornerIn).plus(cornerIn),
  FullScreen_Fill: corner(4, 4, 1, 1).plus(
    corner(20, 4, -1, 1),
    corner(4, 20, 1, -1),
    corner(20, 20, -1, -1),
  ),
  ExitFullScreen_Fill: [
    { shape: corner(9.5, 9.5, -1, -1) },
    { shape: corner(14.5, 9.5, 1, -1) },
    { shape: corner(9.5, 14.5, -1, 1) },
    { shape: corner(14.5, 14.5, 1, 1) },
  ],
  SplitView_Outline: frame(2, 3, 9, 21, 2.5).plus(
    frame(15, 3, 22, 21, 2.5),
    box(11.25, 3, 12.75, 7, 0.75),
    box(11.25, 10, 12.75, 14, 0.75),
    box(11.25, 17, 12.75, 21, 0.75),
  ),
  TitleBar_Minimize: box(7, 11, 17, 12),
  TitleBar_Maximize: frame(7, 7, 17, 17, 0, 1),
  TitleBar_Close: sharpLine('M7.35 7.35L16.65 16.65M16.65 7.35L7.35 16.65', 1),
  Exclamation: box(10.25, 3, 13.75, 14, 1.75).plus(disc(12, 17.25, 1.75)),
  Warning_Outline: triangle.hollow().plus(alarm),
  Warning_Fill: triangle.minus(alarm),
  Warning_Duotone: duotone(triangle, triangle.hollow().plus(alarm)),
  Prohibit_Outline: prohibit,
  Prohibit_Duotone: duotone(disc(12, 12, 8), prohibit),
  QuestionCircleDash: [0, 45, 90, 135, 180, 225, 270, 315]
    .map((degrees) => dash(degrees))
    .reduce((all, next) => all.plus(next), question.plus(disc(12, 16.25, 1))),
  Lock_Outline: padlockLines,
  Lock_Duotone: duotone(padlockBody, padlockLines),
  Shield_Fill: shield,
  Shield_Duotone: duotone(shield, shield.hollow()),
};
