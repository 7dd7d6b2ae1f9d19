/*
 * Collects the solid pictograms: some are library names, some are library shapes with changes, and
 * the rest are built here or taken from the other icon sets. Shared shapes such as the shield, the
 * folder and the front person come from those sets, so they look alike everywhere. Most drawings
 * join their solid parts first and then cut the details out, because a part that is added later
 * would fill a cut again. Tilted objects are drawn level and turned as a last step.
 */
import { Drawings } from '../drawing';
import { libraryShape } from '../library';
import { bar, softPolygon } from '../parts';
import { Shape, area, box, disc, line } from '../shape';
import { squareBubble } from './bubbles';
import { person, shoulders } from './figures';
import { folder } from './files';
import { padlockArch, padlockBody, shield } from './glyphs';
import { crown, frontBody, frontHead, ribbonFill } from './people';

/**
 * Turns copies of a shape about the centre in equal steps: 8 copies stand 45 degrees apart, 6
 * copies 60. A bar through the centre looks the same after half a turn, so 3 bars give a star with
 * 6 arms. The count must be at least 1, because reduce has no start value.
 */
const around = (count: number, shape: Shape) =>
  Array.from({ length: count }, (_, index) => shape.turn((360 / count) * index)).reduce((all, next) =>
    all.plus(next),
  );

/** A plus with thick arms, as on a first-aid box. */
const medicalCross = (x: number, y: number, size: number, arm: number, radius = 0.6) =>
  box(x - arm / 2, y - size / 2, x + arm / 2, y + size / 2, radius).plus(
    box(x - size / 2, y - arm / 2, x + size / 2, y + arm / 2, radius),
  );

/** A four-pointed star. */
const sparkle = (x: number, y: number, reach: number) => {
  // Distance of the curves' control points from the centre, across and down. A smaller share makes
  // the arms thinner. For a reach of 8.5 it is 1.7.
  const waist = reach * 0.2;
  // Four curves run from the top point to the right, the bottom, the left and back, each pulled
  // towards the centre. The rounding afterwards is a share of the reach as well, so a large star
  // and a small one get tips of the same form: 0.425 for a reach of 8.5, about 0.14 for 2.75.
  return area(
    `M${x} ${y - reach}Q${x + waist} ${y - waist} ${x + reach} ${y}Q${x + waist} ${y + waist} ${x} ${y + reach}` +
      `Q${x - waist} ${y + waist} ${x - reach} ${y}Q${x - waist} ${y - waist} ${x} ${y - reach}z`,
  )
    .shrink(reach * 0.05)
    .grow(reach * 0.05);
};

const roof = softPolygon(1, [12, 1.6], [22.4, 11.2], [22.4, 13], [1.6, 13], [1.6, 11.2]);
/**
 * The roof ends at y = 13 and the walls start at 10, so they overlap. The round opening spans
 * 11.25..16.75 and touches both, which is why it is cut after they are joined.
 */
const house = roof.plus(box(4, 10, 20, 21, 2.5)).minus(disc(12, 14, 2.75));

/**
 * The cut crosses the stick at a right angle near its upper end and sets the tip apart. Both run
 * at 45 degrees, and the middle of the cut, (13, 11), lies on the stick's axis.
 */
const wand = bar(5.1, 18.9, 15.2, 8.8, 3.6).minus(bar(11.2, 9.2, 14.8, 12.8, 1.2));

/**
 * An upright loop, which the icon uses twice, turned 45 degrees each way. The icon then clears a
 * disc of radius 3.75 where the loops cross and puts in a core of radius 2.75, which leaves a gap
 * of 1.
 */
const orbit = area(
  'M12 1.75C14.6 1.75 16.25 6.4 16.25 12S14.6 22.25 12 22.25S7.75 17.6 7.75 12S9.4 1.75 12 1.75z',
).outline(1.75);

const flask = area(
  'M9.25 9.5H14.75V13.2L19.6 19.6A1.5 1.5 0 0 1 18.4 22H5.6A1.5 1.5 0 0 1 4.4 19.6L9.25 13.2z',
).plus(box(8, 8.75, 16, 10.75, 1));

/**
 * Two slits set off the pad between 8.75 and 15.25. The holes mirror each other about x = 12, as
 * 3.9 + 20.1 = 24 and 5.75 + 18.25 = 24. Each pair has both numbers, so the zeros in the
 * destructuring are never used. The turn comes last and takes the cuts along.
 */
const plaster = box(1, 7.5, 23, 16.5, 4.5)
  .minus(
    box(7.5, 6, 8.75, 18),
    box(15.25, 6, 16.5, 18),
    ...[
      [3.9, 12],
      [5.75, 10.1],
      [5.75, 13.9],
      [20.1, 12],
      [18.25, 10.1],
      [18.25, 13.9],
    ].map(([x = 0, y = 0]) => disc(x, y, 0.75)),
  )
  .turn(-45);

/**
 * The slit from 11.4 to 12.6 splits the capsule evenly about the centre, and the dots mark the
 * right half, which points up after the turn.
 */
const capsule = box(1.5, 7.25, 22.5, 16.75, 4.75)
  .minus(box(11.4, 5, 12.6, 19), disc(15.6, 12, 0.9), disc(18.3, 10.2, 0.9), disc(18.3, 13.8, 0.9))
  .turn(-45);

/**
 * The cap ends at y = 7 and the bottle starts at 8.25, so the gap between them needs no cut.
 */
const pillBottle = box(5, 2, 19, 7, 1.5)
  .minus(box(8.4, 3.5, 9.6, 5.5, 0.6), box(11.4, 3.5, 12.6, 5.5, 0.6), box(14.4, 3.5, 15.6, 5.5, 0.6))
  .plus(box(6, 8.25, 18, 22, 2.5))
  .minus(medicalCross(12, 15, 6, 2.1));

const fruit = area(
  'M12 8.4C10.9 7.5 9.5 7 8 7C4.9 7 3 9.6 3 13C3 17.6 6 22 8.9 22C10.2 22 10.9 21.4 12 21.4S13.8 22 15.1 22C18 22 21 17.6 21 13C21 9.6 19.1 7 16 7C14.5 7 13.1 7.5 12 8.4z',
);
const stem = line('M12 6.4C11.9 4.4 12.9 2.8 15 2.4', 1.75);

const dollar = line(
  'M14.4 8.1C14 7.2 13.1 6.75 12 6.75C10.5 6.75 9.5 7.5 9.5 8.7C9.5 11.3 14.6 10 14.6 12.7C14.6 13.9 13.5 14.75 12 14.75C10.7 14.75 9.8 14.2 9.4 13.3M12 5.5V16',
  1.3,
);
/**
 * The torn edge has six equal steps of 16 / 6, about 2.67, from x = 20 back to 4, and alternates
 * between y = 22 and 20.2.
 */
const receipt = area(
  'M4 4.5A2.5 2.5 0 0 1 6.5 2H17.5A2.5 2.5 0 0 1 20 4.5V22L17.33 20.2L14.67 22L12 20.2L9.33 22L6.67 20.2L4 22z',
);

/**
 * The inner corner near (13.75, 10.25) lies 2.75 right of and above the cake's centre at (11, 13),
 * so the slice looks pulled out of the quarter that is cut there.
 */
const slice = area('M13.75 2.2A8.5 8.5 0 0 1 21.8 10.25H14.5A.75 .75 0 0 1 13.75 9.5z');
const cake = disc(11, 13, 9)
  .minus(area('M11 13V0H24V13z'))
  .plus(disc(11, 13, 0.01));

const gem = softPolygon(0.8, [6.2, 3], [17.8, 3], [22.8, 9.4], [12, 21.8], [1.2, 9.4]);
/**
 * The slanted lines begin at y = 2.5, above the gem's top edge at 3, so that the cuts are open at
 * the top.
 */
const facets = line('M2 9.25H22M12 2.5L8 9.25L12 21M12 2.5L16 9.25L12 21', 1.2);

/**
 * The points mirror each other about x = 12: 17.9 with 6.1, 15.6 with 8.4, 21.8 with 2.2. Moving
 * one needs the same move on the other side. The trunk starts at y = 18, above the foot at 19.2,
 * so that it joins.
 */
const fir = softPolygon(
  0.8,
  [12, 0.8],
  [17.9, 8.4],
  [15.6, 8.4],
  [19.6, 13.4],
  [17.2, 13.4],
  [21.8, 19.2],
  [2.2, 19.2],
  [6.8, 13.4],
  [4.4, 13.4],
  [8.4, 8.4],
  [6.1, 8.4],
);

/**
 * The right companion's shoulders start at x = 14, but the front body reaches to 19.15. They would
 * merge into one blot without the clearing of 1.25. The front person is not part of this shape;
 * the entry adds it.
 */
const companions = disc(5.25, 9, 2.75)
  .plus(disc(18.75, 9, 2.75), shoulders.fit(1, 13, 10, 18.5), shoulders.fit(14, 13, 23, 18.5))
  .minus(frontHead.grow(1.25), frontBody.grow(1.25));

const staff = bar(12, 6, 12, 21.5, 2.25).plus(disc(12, 4, 2.4));
const serpent = line(
  'M16 6.5C19.2 6.5 19.4 10.4 15.8 11.1L9 12.3C5.6 13 6.2 16.4 9.2 16.7L14 17.2C16.4 17.5 16.2 20.2 13.9 20.4',
  2,
);

/**
 * The box fills any openings in the upper part of the library shape, and then a highlight of its
 * own is cut. The box has to stay inside the tooth's outline, or its corners would show.
 */
const tooth = libraryShape('tooth', 'fill')
  .plus(box(7, 3.5, 17, 9))
  .minus(line('M7.25 8.5C7.25 7 8 6.1 9.5 5.9', 1.3));

/** A case with a handle on top. */
const handled = box(2, 6.5, 22, 21, 3).plus(line('M8 7V5A2 2 0 0 1 10 3H14A2 2 0 0 1 16 5V7'));

/** The pictograms that a space or a user group can carry, in the order of their pickers. */
export const pictograms: Drawings = {
  Home_Fill: house,
  Bookmark_Fill: 'bookmark-simple',
  Star_Fill: 'star',
  Lock_Fill: padlockBody.minus(disc(12, 15, 2)).plus(padlockArch),
  Confetti_Fill: 'confetti',
  Heart_Fill: 'heart',
  Ribbon_Fill: ribbonFill,
  Phone_Fill: 'phone',
  Twinkle_Fill: sparkle(10, 13.5, 8.5).plus(sparkle(18.75, 5.25, 3.75), sparkle(19.5, 19, 2.75)),
  Bullhorn_Fill: libraryShape('megaphone', 'fill').scale(-1, 1),
  Hipaa: staff.plus(serpent),
  Tooth_Fill: tooth,
  Health_Fill: medicalCross(12, 12, 19, 7, 2),
  HeartHealth_Fill: 'heartbeat',
  Emergency_Fill: around(3, box(9.5, 2, 14.5, 22, 1.25)),
  Beaker_Fill: flask.plus(disc(10.25, 5.5, 1.4), disc(13.75, 3, 1.5)),
  Syringe_Fill: 'syringe',
  Atom_Fill: orbit
    .turn(45)
    .plus(orbit.turn(-45))
    .minus(disc(12, 12, 3.75))
    .plus(disc(12, 12, 2.75).minus(disc(12, 12, 1.1))),
  Germ_Fill: around(8, softPolygon(0.4, [9.6, 6.5], [12, 1.2], [14.4, 6.5]))
    .plus(disc(12, 12, 7))
    .minus(disc(12, 12, 2.75)),
  Bandage_Fill: plaster,
  Hospital_Fill: 'hospital',
  Pill_Fill: capsule,
  TestTube_Fill: 'test-tube',
  Security_Fill: shield.minus(
    disc(12, 10.5, 2),
    softPolygon(0.3, [11.3, 11], [12.7, 11], [13.5, 15.75], [10.5, 15.75]),
  ),
  HealthAndSafety_Fill: shield.minus(medicalCross(12, 11.75, 8, 2.5)),
  Dropper_Fill: 'eyedropper',
  Mask_Fill: 'face-mask',
  FirstAid_Fill: handled.minus(medicalCross(12, 13.5, 8, 2.5)),
  PillBottle_Fill: pillBottle,
  Stethoscope_Fill: libraryShape('stethoscope', 'bold'),
  HospitalSign_Fill: box(3, 3, 21, 21, 4).minus(line('M8.75 7.5V16.5M15.25 7.5V16.5M8.75 12H15.25', 2)),
  Moon_Fill: 'moon',
  Magic_Fill: wand.plus(sparkle(7.5, 5.75, 3.5), sparkle(19.25, 14.75, 3), sparkle(18.75, 4.75, 2.75)),
  Bone_Fill: 'bone',
  ThumbsUp_Fill: 'thumbs-up',
  Hand_Fill: 'hand-palm',
  Folder_Fill: folder,
  Chat_Fill: squareBubble,
  Apple_Fill: fruit.plus(stem),
  Flag_Fill: 'flag',
  Billing_Fill: receipt.minus(dollar),
  Savings_Fill: 'piggy-bank',
  BarGraph_Fill: 'chart-bar',
  PieGraph_Fill: cake.plus(slice),
  User_Fill: person,
  Group_Fill: frontHead.plus(frontBody, companions),
  Headset_Fill: 'headset',
  Briefcase_Fill: handled
    .minus(line('M1 11.5C7.5 15.2 16.5 15.2 23 11.5', 1.3))
    .plus(box(10.25, 12.75, 13.75, 15.5, 1))
    .minus(bar(11.6, 14.1, 12.4, 14.1, 1)),
  Lifebuoy_Fill: 'lifebuoy',
  Lightbulb_Fill: 'lightbulb-filament',
  Flame_Fill: 'flame',
  Rocket_Fill: libraryShape('rocket-launch', 'fill').minus(disc(15.4, 8.6, 1.75)),
  Lightning_Fill: 'lightning',
  Mountain_Fill: libraryShape('mountains', 'fill').scale(-1, 1),
  Crown_Fill: crown,
  Diamond_Fill: gem.minus(facets),
  Tree_Fill: fir.plus(box(10.75, 18, 13.25, 23, 1)),
  Drop_Fill: 'drop-simple',
  Leaf_Fill: 'leaf',
  Flower_Fill: around(6, disc(12, 6, 4))
    .plus(disc(12, 12, 5))
    .minus(disc(12, 12, 2.5)),
};
