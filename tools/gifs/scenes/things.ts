/*
 * Draws objects, weather and small events as SVG markup, many of them given a face. As in the
 * neighbouring scene lists, a draw function maps t to a string and keeps nothing between calls.
 * Scattered items such as confetti, stars and rain get their places from arithmetic on their index
 * instead of random numbers, so an item keeps its place and colour from frame to frame. Repeated
 * motion mostly travels a whole number of spacings or turns while t goes from 0 to 1, so that its
 * end meets its beginning.
 */
import {
  INK,
  Scene,
  at,
  between,
  box,
  cheeks,
  circle,
  eyes,
  ground,
  laugh,
  line,
  oval,
  pulse,
  shape,
  smile,
  star,
  swing,
  wideEyes,
} from '../scene';

const COLOURS = ['#ff5f7e', '#ffd23f', '#4fc3ff', '#5ce1a6', '#b07cff'];
/**
 * The index wraps round, so with five colours index 7 gives the third one. It should be a whole
 * number from 0 up; anything else finds no entry and falls back to the empty string.
 */
const colour = (index: number) => COLOURS[index % COLOURS.length] ?? '';
/**
 * The base sits on the origin and the tip points up, so size stretches the flame away from its
 * foot without shifting it. flicker moves only the tips, the outer one three times as far: a value
 * of 2 puts them at x 6 and 2.
 */
const flame = (size: number, flicker: number) =>
  at(
    0,
    0,
    shape(`M-11 0Q-14 -14 ${3 * flicker} -34Q14 -14 11 0Q0 8 -11 0z`, '#ff8a2b') +
      shape(`M-5 0Q-7 -8 ${flicker} -18Q7 -8 5 0Q0 4 -5 0z`, '#fff0a3'),
    { size },
  );

export const things: readonly Scene[] = [
  {
    title: 'Coffee Time',
    tags: 'morning break mug hot wake up caffeine',
    draw: (t) => {
      // phase sets the wisps apart; the callers use 0, 0.4 and 0.75, uneven gaps that keep them
      // from rising in a regular row.
      const steam = (x: number, phase: number) => {
        const rise = (t + phase) % 1;
        // The sine makes the wisp fade in and out, so its jump from y 46 back to 92 falls where it
        // is transparent.
        return `<g opacity="${Math.sin(Math.PI * rise).toFixed(2)}">${at(x, 92 - 46 * rise, line('M0 0q-12 -12 0 -22t0 -22', '#fff', 8))}</g>`;
      };
      // The handle is painted before the cup, whose side covers its ends, and the coffee oval goes
      // over the paler rim oval so that a ring of rim is left.
      return (
        ground('#f6b47a') +
        box(0, 196, 240, 44, '#d98a4e') +
        oval(116, 204, 78, 9, '#b96d37') +
        steam(84, 0) +
        steam(114, 0.4) +
        steam(144, 0.75) +
        at(
          114,
          200,
          line('M52 -74q40 -4 36 26 -4 28 -40 26', '#fff', 14) +
            shape('M-58 -94H58L50 -14Q48 0 34 0H-34Q-48 0 -50 -14z', '#fff') +
            oval(0, -94, 58, 13, '#f1e6dc') +
            oval(0, -93, 49, 9, '#6d3f24') +
            at(0, -52, eyes(22, { closed: 'joy', r: 8 }) + smile(11, 10, 10) + cheeks(38, 10)),
          { turn: 5 * swing(t), size: 1 + 0.02 * swing(t, 2) },
        )
      );
    },
  },
  {
    title: 'Birthday Cake',
    tags: 'happy birthday party candles celebrate congrats',
    // Confetti places come from multiples of the index wrapped at 240: piece 7 is at x 271 - 240 =
    // 31. Pieces fall 240 and turn 360 degrees as t goes from 0 to 1, so they end where they
    // started. They are painted first and pass behind the cake. The layers then go from candles to
    // top tier to bottom tier, each covering the foot of the one before. The eyes change to the
    // closed shape only while the pulse is above 0.9, which makes a short blink.
    draw: (t) =>
      ground('#8c7bff') +
      [0, 1, 2, 3, 4, 5, 6, 7]
        .map((i) =>
          at((i * 37 + 12) % 240, (i * 61 + 240 * t) % 240, box(-4, -7, 8, 14, colour(i), 2), {
            turn: 360 * t + i * 40,
          }),
        )
        .join('') +
      oval(120, 216, 100, 12, '#e9e4ff') +
      [-34, 0, 34]
        .map((x, i) =>
          at(
            120 + x,
            90,
            box(-5, -30, 10, 34, colour(i), 4) + at(0, -34, flame(0.8, 2 * swing(t, 3, i / 3))),
          ),
        )
        .join('') +
      box(62, 90, 116, 56, '#ffb7c9', 14) +
      shape(
        'M62 104q0 -16 16 -16h84q16 0 16 16v10q-10 14 -20 0 -9 14 -19 0 -10 14 -19 0 -10 14 -20 0 -9 14 -19 0 -10 14 -19 0z',
        '#fff7ef',
      ) +
      box(38, 142, 164, 70, '#ff8fab', 16) +
      shape(
        'M38 158q0 -18 18 -18h128q18 0 18 18v8q-10 16 -21 0 -10 16 -20 0 -10 16 -21 0 -10 16 -20 0 -10 16 -21 0 -10 16 -20 0 -10 16 -21 0 -10 16 -20 0z',
        '#fff7ef',
      ) +
      at(
        120,
        186,
        eyes(20, { r: 6, closed: pulse(t, 1) > 0.9 ? 'joy' : '' }) + smile(10, 5, 9) + cheeks(36, 6),
      ),
  },
  {
    title: 'Cactus Party',
    tags: 'dance fiesta maracas friday fun weekend',
    draw: (t) => {
      // Drives both the lean of the plant and the extra turn of the maracas, so they keep the same
      // rhythm.
      const sway = swing(t, 2);
      // The plant sits in an inner group that turns about a point 36 above the pot's base, while
      // the pot is a sibling outside that group. It therefore stays upright and, being painted
      // later, hides the plant's foot. The maracas are nested inside the leaning group, so their
      // own swing is added to its lean; their handles overlap the ends of the arms, which are at
      // the same x values, 60 to either side.
      return (
        ground('#ffcf5c') +
        circle(196, 50, 26, '#fff0b3') +
        box(0, 200, 240, 40, '#e99a4b') +
        at(
          120,
          212,
          at(
            0,
            -36,
            line(`M-26 -34H-50Q-60 -34 -60 -46v-26`, '#39a96b', 22) +
              at(-60, -82, oval(0, -12, 14, 17, '#ff5f7e') + line('M0 4v18', '#9b6535', 6), {
                turn: -20 + 30 * sway,
              }) +
              line('M26 -20H50Q60 -20 60 -32v-26', '#39a96b', 22) +
              at(60, -68, oval(0, -12, 14, 17, '#4fc3ff') + line('M0 4v18', '#9b6535', 6), {
                turn: 20 + 30 * sway,
              }) +
              box(-32, -112, 64, 120, '#45bf7c', 32) +
              line('M-14 -96v14M14 -96v14M-16 -22v12M16 -22v12M0 -16v12', '#2f9158', 4) +
              at(0, -66, eyes(14, { closed: 'joy', r: 7 }) + laugh(8, 9, 9) + cheeks(23, 8)) +
              at(
                0,
                -110,
                oval(0, 2, 46, 9, '#d4572f') +
                  shape('M-20 0q4 -32 20 -32t20 32z', '#ff7a45') +
                  line('M-19 -6h38', '#ffd23f', 6),
              ),
            { turn: 9 * sway },
          ) +
            shape('M-46 -42h92l-10 42h-72z', '#d4572f') +
            box(-50, -50, 100, 14, '#ff7a45', 5),
        )
      );
    },
  },
  {
    title: 'Rocket Launch',
    tags: 'ship it release deploy go live space start',
    // Stars with an even index fall 240 while t goes from 0 to 1, and odd ones fall 480. Both are
    // whole multiples of the wrap height, so two speeds are possible without a jump at the end; a
    // factor such as 1.5 would break that.
    draw: (t) => {
      const shake = 2 * swing(t, 8);
      // Both flames are painted before the hull and begin at y 62, just above its lower edge at
      // 64, so no gap shows between them. Their lengths change with the same swing, by 12 outside
      // and 10 inside, which keeps the bright core within the orange. Everything inside the group
      // leans by the fixed 8 degrees.
      return (
        ground('#1d2a5c') +
        Array.from({ length: 14 }, (_, i) =>
          circle(
            (i * 71 + 20) % 240,
            (i * 47 + 240 * t * (1 + (i % 2))) % 240,
            2 + (i % 3),
            i % 3 ? '#fff' : '#8fb4ff',
          ),
        ).join('') +
        at(
          120 + shake,
          108 + 6 * swing(t),
          shape(`M-22 62Q-26 96 0 ${128 + 12 * swing(t, 6)}Q26 96 22 62z`, '#ff8a2b') +
            shape(`M-12 62Q-14 84 0 ${102 + 10 * swing(t, 6)}Q14 84 12 62z`, '#ffe27a') +
            shape('M-32 20q-32 18 -28 56l30 -16zM32 20q32 18 28 56l-30 -16z', '#ff5f7e') +
            shape('M0 -92Q46 -50 36 26L26 64H-26L-36 26Q-46 -50 0 -92z', '#f4f6ff') +
            shape('M0 -92Q24 -70 31 -42H-31Q-24 -70 0 -92z', '#ff5f7e') +
            circle(0, -8, 25, '#8fb4ff') +
            circle(0, -8, 19, '#ffe8c9') +
            at(0, -10, eyes(8, { r: 3.5 }) + smile(5, 6, 5)) +
            box(-26, 56, 52, 9, '#c5cde8', 3),
          { turn: 8 },
        )
      );
    },
  },
  {
    title: 'Car on a Road Trip',
    tags: 'drive holiday vacation on my way travel leaving',
    width: 320,
    // This scene is 320 wide, and that figure appears again in the ground call and the road box;
    // they need to agree with the width above.
    draw: (t) => {
      // The wheels make one full turn while t goes from 0 to 1. They are placed outside the
      // bobbing group below, so the body moves up and down while they stay on the road, and they
      // are painted last to sit in front of it.
      const wheel = (x: number) =>
        at(
          x,
          186,
          circle(0, 0, 24, INK) + circle(0, 0, 12, '#dfe6ef') + line('M-8 0h16M0 -8v16', '#8e9ab3', 4),
          { turn: 360 * t },
        );
      // Hills and road dashes travel 160 and trees 80, whole multiples of their spacings of 160,
      // 80 and 80, so the row looks the same at t = 1 as at t = 0. The added 400 or 480 keeps the
      // left side of % positive, since in JavaScript a negative one would give a negative result.
      // The amount subtracted afterwards lets trees and dashes wrap outside the picture: a tree of
      // radius 18 jumps at x -40 and returns at 360.
      return (
        ground('#9fe3ff', 320) +
        circle(56, 52, 24, '#ffe27a') +
        [0, 1, 2]
          .map((i) =>
            at(((i * 160 + 400 - 160 * t) % 480) - 60, 142, shape('M-90 50Q0 -50 90 50z', '#8ed889')),
          )
          .join('') +
        [0, 1, 2, 3, 4]
          .map((i) =>
            at(
              ((i * 80 + 400 - 80 * t) % 400) - 40,
              164,
              line('M0 0v-16', '#8a5a35', 7) + circle(0, -32, 18, '#4fb36a'),
            ),
          )
          .join('') +
        box(0, 190, 320, 50, '#5b6478') +
        [0, 1, 2, 3, 4]
          .map((i) => box(((i * 80 + 480 - 160 * t) % 400) - 60, 218, 42, 6, '#fff', 3))
          .join('') +
        at(
          0,
          3 * swing(t, 4),
          box(106, 56, 30, 22, '#b9743a', 4) +
            box(140, 50, 44, 28, '#4f6bff', 4) +
            line('M100 79h92', INK, 5) +
            shape('M84 130q6 -50 30 -50h74q20 0 36 42z', '#ff6f61') +
            shape('M104 122q4 -30 18 -30h24v30zM154 92h30q12 0 22 30h-52z', '#dff5ff') +
            box(52, 118, 214, 66, '#ff6f61', 24) +
            box(52, 152, 214, 10, '#e0503f') +
            circle(252, 140, 9, '#fff3bf') +
            at(178, 112, circle(0, 0, 13, '#ffcf9f') + line('M-6 -3h4M3 -3h5', INK, 4) + smile(4, 3, 4)),
        ) +
        wheel(104) +
        wheel(216)
      );
    },
  },
  {
    title: 'Rainy Monday',
    tags: 'sad weather rain cloud grey meh',
    // The rain is painted before the cloud, so drops near its middle come out from behind its
    // lower edge. The face uses the sleeping eyes only while the pulse is above 0.92, as a blink.
    draw: (t) =>
      ground('#8fa3c7') +
      Array.from({ length: 12 }, (_, i) => {
        // The step of 0.37 scatters the drops over the fall instead of lining them up: drop 5
        // starts at 1.85, which wraps to 0.85. Doubling t keeps the end equal to the start.
        const fall = (t * 2 + i * 0.37) % 1;
        // x is fixed by the index, from 38 to 203, while y runs from 130 to 240, the bottom edge.
        // The short stroke slants left to suggest wind.
        return line(`M${38 + i * 15} ${(130 + 110 * fall).toFixed(1)}l-5 14`, '#d9ebff', 6);
      }).join('') +
      at(
        120 + 5 * swing(t),
        96,
        circle(-46, 8, 34, '#f3f6fb') +
          circle(46, 8, 34, '#f3f6fb') +
          circle(0, -18, 46, '#f3f6fb') +
          box(-70, 2, 140, 40, '#f3f6fb', 20) +
          at(
            0,
            0,
            eyes(20, { closed: pulse(t) > 0.92 ? 'sleep' : '', r: 6 }) +
              line('M-9 20q9 -9 18 0', INK, 4.5) +
              cheeks(36, 13, '#9db7ff'),
          ),
      ),
  },
  {
    title: 'Good Morning Sun',
    tags: 'hello sunshine wake up new day bright',
    draw: (t) => {
      // Moves the sun's centre from y 238 up to 126 and back, so the scene starts and ends with it
      // low behind the hills.
      const rise = between(t, 0, 0.35) - between(t, 0.85, 1);
      // The twelve rays are 30 degrees apart and turn 60, two spacings, so they end on one
      // another's places. The phase i / 2 gives neighbouring rays different lengths at the same
      // moment, and rays two apart differ by a whole phase. Rays come before the disc, which
      // covers their bases, and the hills come last so that they hide the sun while it is low. The
      // eyes close only for t between 0.45 and 0.56, when the sun is fully up.
      return (
        ground('#ffb677') +
        oval(120, 240, 190, 130, '#ffc98f') +
        at(
          120,
          238 - 112 * rise,
          Array.from({ length: 12 }, (_, i) =>
            at(0, 0, shape(`M-11 -66L0 ${-92 - 6 * swing(t, 3, i / 2)}L11 -66z`, '#ffe27a'), {
              turn: i * 30 + 60 * t,
            }),
          ).join('') +
            circle(0, 0, 60, '#ffd23f') +
            at(
              0,
              -8,
              eyes(20, { closed: t > 0.45 && t < 0.56 ? 'joy' : '', r: 7 }) +
                laugh(13, 14, 14) +
                cheeks(38, 12),
            ),
        ) +
        shape('M-10 250V190Q60 152 130 186T250 180V250z', '#5fbb6a') +
        shape('M-10 250v-34Q90 186 250 222V250z', '#48a457')
      );
    },
  },
  {
    title: 'Good Night Moon',
    tags: 'sleep tired bed dream stars bye',
    // Star positions are listed by hand, placed around the moon, and i / 6 spreads their twinkling
    // over a cycle. The defaults of 0 in the destructuring are not reached, as each entry has two
    // numbers; they only settle the types. On the nightcap, the cord's end and the pompom both
    // contain 3 * swing(t). Change one without the other and the pompom comes away from its cord.
    // The whole moon, cap included, then tilts as one group.
    draw: (t) =>
      ground('#2a2f66') +
      [
        [36, 52],
        [204, 44],
        [60, 196],
        [196, 190],
        [28, 128],
        [216, 118],
      ]
        .map(([x = 0, y = 0], i) =>
          at(x, y, star(7 + 5 * pulse(t, 1, i / 6), '#ffe9a8'), { turn: 20 * swing(t, 1, i / 6) }),
        )
        .join('') +
      at(
        120,
        118,
        circle(0, 0, 70, '#ffe9a8') +
          circle(-34, -26, 9, '#f5d57c') +
          circle(38, 34, 12, '#f5d57c') +
          circle(-44, 20, 6, '#f5d57c') +
          at(
            0,
            4,
            eyes(22, { closed: 'sleep', r: 9 }) +
              oval(0, 20, 5 + 2 * pulse(t), 4 + 4 * pulse(t), '#7c2338') +
              cheeks(38, 10),
          ) +
          shape('M-66 -30Q-30 -96 62 -40Q20 -58 -66 -30z', '#6f7bff') +
          line('M-64 -30Q-6 -62 62 -38', '#fff', 12) +
          at(
            62,
            -40,
            line(`M0 0q20 6 ${22 + 3 * swing(t)} 34`, '#6f7bff', 14) +
              circle(23 + 3 * swing(t), 42, 11, '#fff'),
          ),
        { turn: 6 * swing(t) },
      ),
  },
  {
    title: 'Confetti',
    tags: 'congratulations celebrate party yay woohoo launch success',
    // Pieces are painted before the cone, so the cone covers the spot at 64, 172 where they
    // appear.
    draw: (t) =>
      ground('#fff1d6') +
      Array.from({ length: 34 }, (_, i) => {
        // Gives each piece its own start within the cycle: piece 2 is ahead by 1.236, wrapped to
        // 0.236. The outer % 1 restarts a piece when its flight is over. The result must not be
        // negative, because the fractional powers below would turn it into NaN.
        const flight = (t + ((i * 0.618) % 1)) % 1;
        // The power 0.5 throws a piece up fast at first, and 2.2 lets the fall take over late.
        // Piece 0 starts at y 172, is near 106 at flight 0.25 and ends at 172 - 150 + 190 = 212.
        // The remainders with 170 and 60 give pieces different reach and height, and because they
        // depend only on the index, a piece follows the same path on every frame.
        const [x, y] = [
          64 + ((i * 53) % 170) * flight ** 0.6,
          172 - (150 + ((i * 31) % 60)) * flight ** 0.5 + 190 * flight ** 2.2,
        ];
        // Indices divisible by 3 become dots, the others paper strips. Size grows from 0 to full
        // during the first sixth of the flight, so a piece does not pop into view when it
        // restarts.
        return at(x, y, i % 3 ? box(-5, -8, 10, 16, colour(i), 3) : circle(0, 0, 6, colour(i)), {
          turn: 540 * flight + i * 30,
          size: Math.min(1, flight * 6),
        });
      }).join('') +
      at(
        52,
        186,
        shape('M-34 40L2 -26Q30 -14 34 14z', '#7c5cff') +
          shape('M-22 18L-10 -4L16 20L-6 30z', '#ffd23f') +
          at(18, -6, oval(0, 0, 25, 11, '#5f41db'), { turn: 48 }),
        { size: 1 + 0.06 * swing(t, 4), turn: 4 * swing(t, 4) },
      ),
  },
  {
    title: 'Little Ghost',
    tags: 'boo halloween spooky hello scary hi',
    draw: (t) => {
      // One value drives the whole scare: arms rise, mouth and eyes widen and the body grows by up
      // to a fifth. At 0 all of them rest.
      const boo = between(t, 0.35, 0.45) - between(t, 0.75, 0.9);
      // The hem rocks because its right end is at 58 - 5 * swing and its left at 58 + 5 * swing.
      // The four scallops are relative curves of 25 each, so they run level from x 50 to -50, and
      // the closing z draws the short upright step up or down to the left end. Their widths must
      // still add up to 100 if their number changes.
      return (
        ground('#5a3a7e') +
        circle(190, 54, 30, '#ffb84d') +
        shape('M0 240v-34l20 -16 8 16h30v-14l12 -14 12 14v14h158v34z', '#3d2659') +
        at(
          116,
          124 + 10 * swing(t),
          shape(
            `M-50 ${58 + 5 * swing(t, 2)}V-10Q-50 -66 0 -66T50 -10V${58 - 5 * swing(t, 2)}q-12 14 -25 0 -12 14 -25 0 -13 14 -25 0 -13 14 -25 0z`,
            '#fff',
          ) +
            line(
              `M-44 8Q-70 ${4 - 40 * boo} -74 ${-2 - 44 * boo}M44 8Q70 ${4 - 40 * boo} 74 ${-2 - 44 * boo}`,
              '#fff',
              20,
            ) +
            at(
              0,
              -16,
              eyes(17, { r: 7 + 2 * boo }) +
                oval(0, 24, 8 + 6 * boo, 5 + 13 * boo, '#7c2338') +
                cheeks(34, 13),
            ),
          { size: 1 + 0.2 * boo },
        )
      );
    },
  },
  {
    title: 'Popcorn Drama',
    tags: 'watching movie gossip interesting go on tea',
    rating: 'pg',
    // Flying kernels, then the heap, then the tub are painted in that order, so each covers the
    // base of the one before. The replaceAll tints the eyes slightly grey, as they would otherwise
    // vanish on the white face plate. Including the closing quote in the match restricts it to
    // values ending in exactly that colour, and it works only as long as the helper writes white
    // in this way.
    draw: (t) =>
      ground('#c4304a') +
      [0, 1, 2, 3, 4]
        .map((i) => {
          // hop * (1 - hop) is a parabola, 0 at both ends and 0.25 in the middle, so a kernel
          // leaves at y 92, peaks at 54.5 and comes back to 92. It drifts 14 to the right on the
          // way, centred on its own column, and the five kernels start a fifth of a cycle apart.
          const hop = (t * 2 + i / 5) % 1;
          return at(
            56 + i * 32 + 14 * (hop - 0.5),
            92 - 150 * hop * (1 - hop),
            circle(-6, 0, 8, '#fff3c9') + circle(6, 1, 8, '#ffe08a') + circle(0, -6, 8, '#fffbe9'),
            { turn: 200 * hop },
          );
        })
        .join('') +
      [0, 1, 2, 3, 4, 5, 6, 7]
        .map((i) =>
          at(
            60 + i * 17,
            94 + (i % 2) * 7,
            circle(-6, 0, 11, '#fff3c9') + circle(7, 2, 11, '#ffe08a') + circle(0, -7, 10, '#fffbe9'),
          ),
        )
        .join('') +
      shape('M44 100h152l-18 122H62z', '#fff') +
      shape('M66 100h26l3 122H78zM114 100h24l-3 122h-18zM160 100h24l-14 122h-17z', '#ff5f7e') +
      at(
        120,
        162,
        oval(0, 4, 52, 34, '#fff') +
          at(0, -4, wideEyes(20, 14, 6 * swing(t), 2)).replaceAll('#fff"', '#f1efe9"') +
          smile(10, 16, 9),
      ),
  },
  {
    title: 'Cheers',
    tags: 'beer friday drink after work toast party',
    rating: 'pg-13',
    draw: (t) => {
      // Moves the mugs 22 inwards, to x 76 and 164, and tips them from 8 degrees one way to 14 the
      // other so that the upper edges meet.
      const clink = between(t, 0.1, 0.32) - between(t, 0.6, 0.95);
      // Runs from 0 at t = 0.3, just before the mugs are fully together, to 1 at about 0.68. The
      // clamp holds it at those limits outside that span, and the drops are drawn only strictly
      // between them.
      const splash = Math.max(0, Math.min(1, (t - 0.3) * 2.6));
      // Built once per frame and used twice. The handle is on the right, so the left mug is
      // mirrored in an inner group of its own, leaving the tilt to the outer one, and both handles
      // point outwards.
      const mug =
        line('M34 -28h16q14 0 14 16v18q0 16 -14 16h-16', '#fff', 11) +
        box(-36, -50, 72, 96, '#ffbe3d', 12) +
        line('M-16 -18v46M4 -18v46', '#ffd877', 9) +
        circle(-26, -50, 17, '#fff') +
        circle(-2, -57, 20, '#fff') +
        circle(24, -50, 17, '#fff') +
        box(-36, -50, 72, 20, '#fff', 8);
      // Nine drops fan out evenly about the middle one, index 4, up to 88 to either side. The sine
      // lifts them, less so towards the edges, and the 40 * splash term pulls them down again: at
      // splash 0.5 the middle drop is near y 18. The radius shrinks from 9 to 2 on the way.
      return (
        ground('#2fa58a') +
        (splash > 0 && splash < 1
          ? Array.from({ length: 9 }, (_, i) =>
              circle(
                120 + (i - 4) * 22 * splash,
                74 - 80 * Math.sin(Math.PI * splash * 0.8) * (1 - Math.abs(i - 4) / 7) + 40 * splash,
                7 * (1 - splash) + 2,
                i % 2 ? '#fff' : '#ffd23f',
              ),
            ).join('')
          : '') +
        at(54 + 22 * clink, 132, at(0, 0, mug, { wide: -1 }), { turn: -8 + 22 * clink }) +
        at(186 - 22 * clink, 132, mug, { turn: 8 - 22 * clink })
      );
    },
  },
  {
    title: 'Bin on Fire',
    tags: 'dumpster fire everything is broken disaster chaos incident',
    rating: 'pg-13',
    // The flames stand at y 112 and the bin's lid reaches up to 102, painted later, so their feet
    // are hidden and they seem to burn inside. Odd flames are taller by 0.5, and the phase i / 5
    // keeps them from flaring all at once.
    draw: (t) =>
      ground('#ffe9c7') +
      box(0, 204, 240, 36, '#c9b08b') +
      [58, 90, 120, 150, 182]
        .map((x, i) =>
          at(x, 112, flame(1.7 + (i % 2 ? 0.9 : 0.4) + 0.3 * swing(t, 3, i / 5), 4 * swing(t, 2, i / 5))),
        )
        .join('') +
      [0, 1, 2]
        .map((i) => {
          // Three puffs, a third of a cycle apart, rise from y 56 to 6 while growing from radius 8
          // to 24. Their opacity falls from 0.5 to 0, so they are gone when they wrap.
          const rise = (t + i / 3) % 1;
          return `<g opacity="${(0.5 * (1 - rise)).toFixed(2)}">${circle(90 + 30 * i, 56 - 50 * rise, 8 + 16 * rise, '#8c8580')}</g>`;
        })
        .join('') +
      at(
        120,
        160,
        shape('M-88 -50H88L76 48H-76z', '#2f8f5b') +
          box(-94, -58, 188, 18, '#257548', 5) +
          line('M-58 -32l4 70M58 -32l-4 70', '#257548', 7) +
          at(0, -4, eyes(22, { r: 8 }) + smile(14, 14, 11) + cheeks(42, 12)) +
          circle(-56, 52, 9, INK) +
          circle(56, 52, 9, INK),
        { turn: 2 * swing(t, 4) },
      ),
  },
  {
    title: 'Table Flip',
    tags: 'angry rage quit done enough no more',
    rating: 'pg-13',
    draw: (t) => {
      // Table, cup and the small blue box all follow this value, each with its own distance and
      // turn, the last one spinning the opposite way.
      const flip = between(t, 0.25, 0.6) - between(t, 0.92, 1);
      // Starts at 0.18, ahead of the table at 0.25, so the push is seen before its effect, and the
      // arm also returns slightly earlier. Past 0.5 the flat mouth changes to a laugh.
      const arms = between(t, 0.18, 0.34) - between(t, 0.88, 1);
      // The sine argument stops at 0.62 of pi, past its peak, so the table goes over the top and
      // sinks a little: it is highest, at y 90, when flip is about 0.8, and rests near 95.5 at
      // flip 1. The min keeps an overshoot of flip from carrying it further down.
      return (
        ground('#ffd0dc') +
        box(0, 206, 240, 34, '#ee9fb4') +
        at(
          68,
          146,
          line('M-14 40v22M14 40v22', '#3f6fd1', 14) +
            box(-34, 0, 68, 48, '#5b8cff', 20) +
            circle(0, -30, 40, '#ffd23f') +
            line('M-10 -44l18 8M34 -44l-14 8', INK, 6) +
            at(10, -28, eyes(12, { r: 5 }) + (arms > 0.5 ? laugh(9, 11, 8) : line('M-8 14h16', INK, 5))) +
            line(`M22 14Q50 ${20 - 30 * arms} 58 ${18 - 62 * arms}`, '#ffd23f', 14),
        ) +
        at(
          164 + 16 * flip,
          168 - 78 * Math.sin(Math.PI * Math.min(1, flip) * 0.62),
          box(-42, -8, 84, 14, '#9b6535', 4) + line('M-32 8v32M32 8v32', '#7c4d25', 9),
          { turn: 150 * flip },
        ) +
        at(
          150 + 50 * flip,
          146 - 110 * flip,
          shape('M-9 -14h18v20q-9 8 -18 0z', '#fff') + line('M9 -8q9 2 0 10', '#fff', 4),
          { turn: 260 * flip },
        ) +
        at(180 + 30 * flip, 152 - 70 * flip, box(-12, -4, 24, 8, '#4f6bff', 2), { turn: -300 * flip })
      );
    },
  },
  {
    title: 'Thank You Flower',
    tags: 'thanks grateful kind bloom spring sweet',
    draw: (t) => {
      // Scales only the distance of the petals from the centre, 37.5 at the least pulse of 0 and
      // 50 at 1; their own size stays the same.
      const open = 0.75 + 0.25 * pulse(t);
      // The stem's top and the flower's centre both move by 8 * swing(t), which keeps the bloom on
      // its stalk, so change the two together. The eight petals stand 45 degrees apart in
      // alternating colours, and the yellow disc of radius 36 is painted over their inner ends,
      // which reach well inside it even when fully open.
      return (
        ground('#bdeaff') +
        shape('M-10 250v-42Q120 180 250 208v42z', '#7ccf74') +
        at(
          120,
          214,
          line(`M0 0Q${10 * swing(t)} -50 ${8 * swing(t)} -92`, '#3d9a50', 10) +
            at(0, -34, oval(26, -6, 27, 11, '#4fb763'), { turn: -24 }) +
            at(0, -28, oval(-26, -6, 27, 11, '#4fb763'), { turn: 24 }),
        ) +
        at(
          120 + 8 * swing(t),
          106,
          Array.from({ length: 8 }, (_, i) =>
            at(0, 0, oval(0, -50 * open, 20, 33, i % 2 ? '#ff7fa5' : '#ff9dbb'), { turn: 45 * i }),
          ).join('') +
            circle(0, 0, 36, '#ffd23f') +
            at(0, -5, eyes(13, { closed: 'joy', r: 6 }) + smile(9, 7, 8) + cheeks(24, 8)),
          { turn: 8 * swing(t) },
        )
      );
    },
  },
];
