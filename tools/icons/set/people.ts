/*
 * Draws channels as one hash with a mark in its lower right, and people, cards and organizations
 * as bodies with details. besideHash clears room in the hash before it adds the mark; by default
 * the room is the mark grown by GAP, and some marks pass a larger one. Channel alone uses a canvas
 * of 20 by 20, so its hash is scaled by 20 / 24 from the corner. Several parts are exported for
 * the pictograms.
 */
import { Drawings, duotone } from '../drawing';
import { GAP, badged, bar, minusSign, plusSign, softPolygon, zed } from '../parts';
import { LINE, Shape, area, box, disc, frame, line, ring } from '../shape';
import { roundBubble, squareBubble } from './bubbles';
import { badgeFigure, person, personLines, shoulders } from './figures';
import { appIcon, mark } from './product-mark';

// All icons of channels have the same hash, so that they line up in a list.
const hash = line('M4.5 8.5H19.15M3.75 15.5H18.4M9.9 3.75L6.9 20.25M16.1 3.75L13.1 20.25');
/** Cuts off the lower right quarter of the hash, to make room for the mark of a kind of channel. */
const besideHash = (mark: Shape, room = mark.grow(GAP)) => hash.minus(room).plus(mark);

/**
 * The shackle's legs end at y = 15.5, inside the body that starts at 15, so the two parts join.
 */
const padlock = box(11, 15, 21, 22, 1.75).plus(line('M13.25 15.5V13.9A2.75 2.75 0 0 1 18.75 13.9V15.5', 1.4));
/**
 * Its entry passes a solid disc as room. The default would follow the ring and could leave pieces
 * of the hash inside the glass.
 */
const lens = ring(15.25, 15.25, 4.25, 2.5).plus(bar(18.4, 18.4, 20.1, 20.1, 1.8));
const move = line('M10.5 15.25H19.5M16.25 12.25L19.75 15.25L16.25 18.25', 2).fit(9.45, 11.25, 21, 19.25);

const pulse = line('M4.75 12H7.75L10.25 6L13.75 18L16.25 12H19.25');
/**
 * A common tile: the fills cut their sign out of it, and the duotones tint it and add the sign to
 * its lines.
 */
const square = box(2, 2, 22, 22, 4.5);

const frontCard = box(3.25, 3, 18.25, 18, 3.5);
/**
 * The width is a parameter because the fill cuts the tick out at 1.75, while the outline draws it
 * with LINE.
 */
const tick = (width: number) => line('M7.25 10.75L9.75 13.25L14.5 8', width);
/**
 * Shows just the right and lower edges of the card behind, so nothing has to be cut from the card
 * in front.
 */
const backCard = line('M20.5 8V16A4.75 4.75 0 0 1 15.75 20.75H8');
const todoLines = frontCard.hollow().plus(tick(LINE), backCard);

const ballotSlot = bar(3.75, 19.25, 20.25, 19.25);
const aboveSlot = box(0, 0, 24, 17);
/**
 * Cut level after the turn, at y = 17, so the paper seems to sink into the slot below. The lines
 * repeat the same box, turn and move, and have to change together with this shape.
 */
const ballot = box(5.2, 3.7, 18.8, 17.3, 2.5).turn(45).move(0, 1.1).and(aboveSlot);
/**
 * The two short bars are added after the turn, so they are given in final coordinates. The slot is
 * added after the cut, because at y = 19.25 it would otherwise be removed.
 */
const ballotLines = box(5.2, 3.7, 18.8, 17.3, 2.5)
  .hollow()
  .turn(45)
  .move(0, 1.1)
  .plus(bar(8.6, 11.4, 12, 8), bar(11.4, 14.2, 14.8, 10.8))
  .and(aboveSlot)
  .plus(ballotSlot);

const lobe = softPolygon(2.25, [3, 3], [12.4, 9.6], [12.4, 14.4], [3, 21]).fit(3, 4, 12.5, 20);
/**
 * Half a turn maps 3..12.5 to 11.5..21, so the two lobes overlap by 1 in the middle.
 */
const otherLobe = lobe.turn(180);

/**
 * Calls build for four tiles, with a gap of 2 between 11 and 13 both ways. With near = 3 and far =
 * 21 each tile is 8 by 8. A duotone must pass the same near and far for both of its layers.
 */
const tiles = (
  build: (left: number, top: number, right: number, bottom: number) => Shape,
  near: number,
  far: number,
) =>
  build(near, near, 11, 11).plus(build(13, near, far, 11), build(near, 13, 11, far), build(13, 13, far, far));

// The person in front has a gap to the two behind.
export const frontHead = disc(12, 7.5, 3.25);
export const frontBody = shoulders.fit(4.85, 11.25, 19.15, 19.75);
/**
 * Clearing around the front body is enough. The heads at the sides end at 4.9 + 2 = 6.9 and the
 * front head begins at 12 - 3.25 = 8.75.
 */
const behind = disc(4.9, 8.9, 2)
  .plus(disc(19.1, 8.9, 2), line('M2.75 15.5C3 13.9 3.8 12.9 5 12.6M21.25 15.5C21 13.9 20.2 12.9 19 12.6'))
  .minus(frontBody.grow(1));
const groupLines = frontHead.hollow().plus(frontBody.hollow(), behind);

const idCard = box(2, 4, 22, 20, 3);
const idPerson = disc(8.25, 9.6, 2.22).plus(shoulders.fit(4.75, 12.75, 11.75, 16.25));
const idLines = line('M15 10H18.5M15 14H18.5');

/**
 * The fit comes after the rounding, which can shorten the points, and brings the crown back to the
 * full 2..22 by 4..20.
 */
export const crown = area('M2.9 7.5L7.3 10.6L11.2 4.9A.97 .97 0 0 1 12.8 4.9L16.7 10.6L21.1 7.5L19.3 19H4.7z')
  .shrink(0.9)
  .grow(0.9)
  .fit(2, 4, 22, 20);

/**
 * Eight discs around (12, 9), one for each 45 degrees, over a disc that fills the middle. Their
 * centres are 4.4 away, so the scallops reach 4.4 + 2.6 = 7 from the middle.
 */
const rosette = Array.from({ length: 8 }, (_, index) => disc(12, 4.6, 2.6).turn(45 * index, 12, 9)).reduce(
  (all, next) => all.plus(next),
  disc(12, 9, 5.5),
);
const tails = softPolygon(0.5, [7.5, 13], [16.5, 13], [16.5, 22.5], [12, 19.6], [7.5, 22.5]);
/**
 * The tails start at y = 13, behind the rosette, which reaches down to 16. The fill cuts them back
 * with a gap of 1 because two solid parts would merge; the lines below need no gap.
 */
export const ribbonFill = rosette.minus(disc(12, 9, 2.75)).plus(tails.minus(rosette.grow(1)));
const ribbonLines = rosette.hollow().plus(tails.hollow().minus(rosette), disc(12, 9, 2));

const envelope = box(2, 4, 22, 20, 3);

const key = disc(18.5, 11.25, 3.25)
  .minus(disc(18.5, 10.5, 1))
  .plus(
    softPolygon(
      0.3,
      [17.4, 13.5],
      [19.6, 13.5],
      [19.6, 15.3],
      [20.9, 16.6],
      [19.6, 17.9],
      [20.6, 19.2],
      [18.5, 21.2],
      [17.4, 20.1],
    ),
  );

const meridian = area(
  'M12 2C9.2 4.7 7.9 8.2 7.9 12S9.2 19.3 12 22C14.8 19.3 16.1 15.8 16.1 12S14.8 4.7 12 2z',
);
/**
 * The last step trims the bars to the circle, since their ends at x = 2 and x = 22 lie outside it
 * at those heights.
 */
const globe = ring(12, 12, 10, 8)
  .plus(meridian.outline(2), bar(2, 8.75, 22, 8.75, 2), bar(2, 15.25, 22, 15.25, 2))
  .and(disc(12, 12, 10));

const question = line('M8.9 9.1A3.1 3.1 0 1 1 13.6 11.7C12.6 12.3 12 12.8 12 13.9', 1.75).plus(
  disc(12, 17, 1.25),
);

const sheet = area('M7 2H14.6L20 7.4V19A3 3 0 0 1 17 22H7A3 3 0 0 1 4 19V5A3 3 0 0 1 7 2z');
/**
 * The audit icon cuts this out twice, the second time 6.75 lower.
 */
const auditTick = line('M7.75 9.6L9.6 11.5L13 7.4', 1.6);

/**
 * Clears 1.25 around the key, and also everything right of x = 14 below y = 12. The shoulders
 * reach to 15.5, and without the box a sliver of them could remain beside the key. The key is
 * added by the entry, after this cut.
 */
const personWithKey = disc(8.75, 6.75, 3.55)
  .plus(shoulders.fit(2, 12.25, 15.5, 20))
  .minus(key.grow(1.25), box(14, 12, 24, 24));

/** Channels, conversations, people and the organizations that they belong to. */
export const people: Drawings = {
  Channel: { canvas: [20, 20], size: 20, layers: [{ shape: hash.scale(20 / 24, 20 / 24, 0, 0) }] },
  ChannelPrivate: besideHash(padlock),
  ChannelMuted: besideHash(zed(14.4, 14, 20, 21, 1.7), box(12.6, 12.4, 24, 24)),
  ChannelNew: badged(hash, 15.5, 16.5, 5.5, plusSign(15.5, 16.5, 7)),
  ChannelBrowse: besideHash(lens, disc(15.25, 15.25, 5.75).plus(box(11, 15.25, 24, 24))),
  ChannelMove: besideHash(move, box(8.9, 10, 24, 24)),
  DirectMessage_Fill: roundBubble,
  DirectMessage_Outline: roundBubble.hollow(),
  DirectMessage_Duotone: duotone(roundBubble, roundBubble.hollow()),
  DirectMessageNew_Fill: badged(roundBubble.fit(2, 2, 20, 20), 16.5, 16.5, 5.5, plusSign(16.5, 16.5, 7)),
  Chat_Outline: squareBubble.hollow(),
  SectionNew_Fill: badged(
    box(4, 5, 20, 6.5, 0.75).plus(box(2, 9, 22, 15, 2), box(5, 17.5, 16, 19, 0.75)),
    17.5,
    17.5,
    5.5,
    plusSign(17.5, 17.5, 7),
  ),
  Activity_Fill: square.minus(pulse),
  Activity_Outline: line('M2.5 12H6.75L9.75 4.5L14.25 19.5L17.25 12H21.5'),
  Activity_Duotone: duotone(square, square.hollow().plus(pulse)),
  Todos_Fill: frontCard.minus(tick(1.75)).plus(backCard),
  Todos_Outline: todoLines,
  Todos_Duotone: duotone(frontCard, todoLines),
  Request_Outline: ballotLines,
  Request_Duotone: duotone(ballot, ballotLines),
  ExternalConnection_Fill: lobe.plus(otherLobe.hollow()),
  ExternalConnection_Duotone: duotone(lobe, lobe.hollow().plus(otherLobe.hollow())),
  MultipleOrganizations_Fill: tiles((...corners) => box(...corners, 2.25), 3, 21),
  MultipleOrganizations_Outline: tiles((...corners) => frame(...corners, 2.25), 2.75, 21.25),
  MultipleOrganizations_Duotone: duotone(
    tiles((...corners) => box(...corners, 2.25), 2.75, 21.25),
    tiles((...corners) => frame(...corners, 2.25), 2.75, 21.25),
  ),
  User_Outline: personLines,
  UserAdd_Fill: badgeFigure(person, plusSign),
  UserRemove_Fill: badgeFigure(person, minusSign),
  UserAdd_Outline: badgeFigure(personLines, plusSign),
  UserRemove_Outline: badgeFigure(personLines, minusSign),
  Group_Outline: groupLines,
  Group_Duotone: duotone(frontHead.plus(frontBody), groupLines),
  Guest_Fill: idCard.minus(idPerson, idLines),
  Guest_Duotone: duotone(idCard, idCard.hollow().plus(idPerson, idLines)),
  Crown_Duotone: duotone(crown, crown.hollow()),
  Ribbon_Duotone: duotone(rosette.plus(tails), ribbonLines),
  Mark: mark,
  TinyAppIcon: appIcon,
  Mail_Duotone: duotone(
    envelope,
    envelope.hollow().plus(line('M3.25 6.75L10.6 12.8A2.2 2.2 0 0 0 13.4 12.8L20.75 6.75')),
  ),
  Mobile_Fill: box(6, 2, 18, 22, 3).minus(box(10, 4, 14, 5.5, 0.75)),
  Passkey_Fill: personWithKey.plus(key),
  Globe_Fill: globe,
  HelpCenter_Fill: square.minus(question),
  HelpCenter_Duotone: duotone(square, square.hollow().plus(question)),
  Audit_Fill: sheet.minus(auditTick, auditTick.move(0, 6.75)),
};
