/*
 * Draws emotions and gestures as SVG markup, mostly with a round yellow head whose face string is
 * supplied by the scene, and otherwise with hands, a heart or a skull. A scene first derives a few
 * progress values from t, such as how far a hand has travelled, then feeds the same values into
 * several parts so that they move as one. Paint order does the hiding, for instance of a cloud
 * behind a head. Two scenes also patch the markup returned by the drawing helpers, and so depend
 * on its exact text.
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
  heart,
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

/**
 * Beyond being the default head colour, this fills the loose skull cap and the closed seam in the
 * exploding head, which must match the head around them.
 */
const SKIN = '#ffd23f';
const SHADE = '#f2b01e';

/** The round fellow who shows most feelings. */
const fellow = (face: string, colour = SKIN, shade = SHADE) =>
  oval(0, 4, 74, 72, shade) + circle(0, -1, 72, colour) + face;

/** A hand with its thumb up, or flat. */
const thumb = (colour: string, shade: string) =>
  shape(
    'M-34 -4h22q16 -18 14 -50 18 -6 24 12 4 14 -4 34h32q14 2 12 16 4 10 -4 18 2 12 -8 16 0 12 -14 14H-12l-22 -6z',
    colour,
  ) +
  line('M24 10h22M22 27h20M20 43h14', shade, 5) +
  box(-64, -10, 34, 66, '#4f6bff', 8);

export const feelings: readonly Scene[] = [
  {
    title: 'Thumbs Up',
    tags: 'yes ok good job great approve agreed nice',
    draw: (t) => {
      // Places the hand at y 254 when 0 and at 124 when 1.
      const up = between(t, 0, 0.2) - between(t, 0.85, 1);
      // Two bumps built from four steps. Each step begins where the one before ends, so the value
      // goes up, down, up, down and is back to rest at 0.64, well before the hand starts to leave
      // at 0.85.
      const nod =
        between(t, 0.2, 0.3) - between(t, 0.3, 0.42) + between(t, 0.42, 0.52) - between(t, 0.52, 0.64);
      // Twelve rays stand 30 degrees apart and turn 30 degrees as t goes from 0 to 1, so each ray
      // ends where its neighbour began and the picture closes on itself.
      return (
        ground('#ffe066') +
        Array.from({ length: 12 }, (_, i) =>
          at(120, 120, box(-7, -170, 14, 90, '#ffd02e', 7), { turn: i * 30 + 30 * t }),
        ).join('') +
        at(120, 124 + 130 * (1 - up) - 10 * nod, thumb('#ffb98a', '#ef9460'), {
          size: 1.45 + 0.1 * nod,
          turn: -12 * nod,
        })
      );
    },
  },
  {
    title: 'Mind Blown',
    tags: 'wow amazing what boom surprise genius',
    rating: 'pg',
    draw: (t) => {
      const boom = between(t, 0.25, 0.4) - between(t, 0.86, 1);
      // Scaling by boom keeps the head still until the blast begins and lets the tremble die away
      // with it.
      const shake = boom * 2 * swing(t, 8);
      // Position and radius shrink together, so at boom 0 the puffs collapse to a point at height
      // -20. At boom 0.5 a puff given as 40, -20, 30 is drawn at 20, -30 with radius 15.
      const cloud = (x: number, y: number, r: number, colour: string) =>
        circle(x * boom, y * boom - 20, r * boom, colour);
      // The cloud is painted before the head and so grows out from behind it. The clip removes the
      // head above -38, where a circle of radius 72 is about 61 to each side; the cap path uses
      // that same 61, so radius, clip and cap have to change together. The oval over the cut stays
      // skin coloured until boom passes 0.1, which hides the seam while the head is closed. The
      // clip is found by its id, and that must stay unique within the SVG document.
      return (
        ground('#5b3fd6') +
        Array.from({ length: 10 }, (_, i) =>
          at(120, 96, at(0, -40 - 110 * boom, star(9 * boom, i % 2 ? '#ffd23f' : '#5ce1c6')), {
            turn: i * 36 - 162,
          }),
        ).join('') +
        at(
          120 + shake,
          86,
          cloud(-40, -20, 30, '#ff8a3d') +
            cloud(40, -20, 30, '#ff8a3d') +
            cloud(0, -44, 38, '#ff8a3d') +
            cloud(0, 6, 24, '#ff8a3d') +
            cloud(-24, -26, 20, '#ffe27a') +
            cloud(24, -26, 20, '#ffe27a') +
            cloud(0, -40, 24, '#fff3bf') +
            cloud(0, 0, 17, '#ffe27a'),
        ) +
        at(
          120 + shake,
          160,
          `<clipPath id="low"><rect x="-90" y="-38" width="180" height="140"/></clipPath><g clip-path="url(#low)">${fellow('')}</g>` +
            oval(0, -38, 61, 11, boom > 0.1 ? '#c2761a' : SKIN) +
            at(0, -8, wideEyes(25, 17 + 3 * boom)) +
            oval(0, 32, 13, 8 + 12 * boom, '#7c2338'),
        ) +
        at(120 + shake, 123 - 66 * boom, shape('M-61 0A72 72 0 0 1 61 0z', SKIN), {
          turn: 24 * boom,
          size: 1 - 0.1 * boom,
        })
      );
    },
  },
  {
    title: 'Eye Roll',
    tags: 'whatever really sure not again boring',
    rating: 'pg',
    draw: (t) => {
      // Runs from pi to three pi, one full turn. The cosine starts at -1, so the pupils begin at
      // the left; y grows downwards, so a quarter of the way, where the sine is -1, they are at
      // the top. Start and end angles point the same way, so no jump is needed to close the
      // motion.
      const angle = Math.PI * (1 + 2 * between(t, 0.2, 0.8));
      return (
        ground('#9be7c4') +
        at(
          120,
          124,
          fellow(
            at(0, -14, wideEyes(27, 22, 11 * Math.cos(angle), 11 * Math.sin(angle))) +
              line(
                `M-50 ${-44 - 8 * pulse(t)}q20 -10 40 -2M50 ${-44 - 8 * pulse(t)}q-20 -10 -40 -2`,
                INK,
                5,
              ) +
              line('M-22 36q22 -6 44 4', INK, 6),
          ),
          { size: 1.15, turn: 6 * swing(t) },
        )
      );
    },
  },
  {
    title: 'Laughing Out Loud',
    tags: 'lol haha funny joke hilarious tears',
    draw: (t) => {
      // Moves the whole head up and down, while a slower swing in the options below tilts it.
      const shake = swing(t, 6);
      return (
        ground('#ff9a76') +
        at(
          120,
          124 + 4 * shake,
          fellow(at(0, -14, eyes(28, { closed: 'joy', r: 13 })) + laugh(34, 8, 36)) +
            [-1, 1]
              .map((side) =>
                [0, 0.5]
                  .map((phase) => {
                    // Two drops per side run half a cycle apart. Squaring fall in the height makes
                    // them speed up: y is -12 at the start, 3 halfway and 48 at the end, while x
                    // moves outwards at an even pace.
                    const fall = (t * 2 + phase) % 1;
                    return at(
                      side * (56 + 34 * fall),
                      -12 + 60 * fall * fall,
                      shape('M0 -14q12 16 0 22 -12 -6 0 -22z', '#4fc3ff'),
                      { turn: -side * 36, size: 1.1 },
                    );
                  })
                  .join(''),
              )
              .join(''),
          { size: 1.1, turn: 9 * swing(t, 2) },
        )
      );
    },
  },
  {
    title: 'Crying a River',
    tags: 'sad tears sorry miss you no unhappy',
    draw: (t) => {
      // A broad stroke with a thin dashed one on the same path gives flowing water. The dash
      // pattern repeats every 14 + 22 = 36 units and the offset runs to -72, two whole repeats, so
      // t = 1 matches t = 0. The dashes are added by replacing the first '/>' in the helper's
      // output; if that text changed, the replace would do nothing and raise no error.
      const tear = (side: number) =>
        line(`M${side * 30} -4Q${side * 38} 40 ${side * 40} 110`, '#4fc3ff', 17) +
        line(`M${side * 30} -4Q${side * 38} 40 ${side * 40} 110`, '#a8e4ff', 5).replace(
          '/>',
          ` stroke-dasharray="14 22" stroke-dashoffset="${(-72 * t).toFixed(1)}"/>`,
        );
      // The water is painted last, over the ends of the tears. Its crest is seven waves of 60,
      // from -60 to 360, and it slides from 60 to 0, exactly one wave. The 240 wide picture stays
      // covered at both ends: 0 to 420 at first, -60 to 360 at last. Here too the transform is put
      // in by matching the helper's text.
      return (
        ground('#c9d6ff') +
        at(
          120,
          106 + 2 * swing(t, 4),
          fellow(
            line('M-46 -34l26 -10M46 -34l-26 -10', INK, 6) +
              at(0, -10, eyes(30, { closed: 'sleep', r: 12 })) +
              shape('M-20 42q20 -30 40 0z', '#7c2338') +
              tear(-1) +
              tear(1),
          ),
          { size: 1.05 },
        ) +
        shape(`M-60 ${206 + 3 * swing(t)}${'q15 -10 30 0t30 0'.repeat(7)}V240H-60z`, '#4fc3ff').replace(
          '<path',
          `<path transform="translate(${(-60 * t + 60).toFixed(1)} 0)"`,
        )
      );
    },
  },
  {
    title: 'Beating Heart',
    tags: 'love valentine thank you crush adore',
    draw: (t) => {
      // Cutting off negative values leaves a rest between beats, and cubing sharpens the thump: a
      // swing of 0.5 adds only 0.0175 to the size, a swing of 1 adds 0.14.
      const beat = Math.max(0, swing(t, 2)) ** 3 * 0.14;
      return (
        ground('#ffdbe4') +
        [0, 1]
          .map((i) => {
            // Two echoes run half a cycle apart. Each starts at 80, smaller than the 86 of the
            // main heart painted over it, and has faded to nothing by 150, where it wraps.
            const grow = (t * 2 + i / 2) % 1;
            return at(
              120,
              124,
              `<g opacity="${(0.5 * (1 - grow)).toFixed(2)}">${heart(80 + 70 * grow, '#ff9db3')}</g>`,
            );
          })
          .join('') +
        at(
          120,
          122,
          heart(86) +
            at(0, -14, eyes(24, { closed: 'joy', r: 9 }) + smile(12, 14, 11) + cheeks(42, 12, '#ffb3c1')),
          { size: 1 + beat },
        )
      );
    },
  },
  {
    title: 'High Five',
    tags: 'team success nice yes great job well done',
    draw: (t) => {
      // Brings the hands from x 32 and 208 to 90 and 150, and holds them there from 0.3 to 0.6.
      const hit = between(t, 0.05, 0.3) - between(t, 0.6, 0.95);
      // A triangular spike with its peak at t = 0.4, while the hands are together. It is 0.3 at t
      // = 0.5 and falls below 0 about 0.14 from the peak; the check further down then drops the
      // rays, which a negative value would draw reversed.
      const clap = Math.max(0, 1 - Math.abs(t - 0.4) * 7);
      // Fingers come first so that the palm covers their roots. The thumb points right, so the
      // second hand is mirrored with wide: -1 to make the pair face each other.
      const hand = (colour: string, shade: string, sleeve: string) =>
        [-24, -8, 8, 24].map((x, i) => line(`M${x} 0V${[-34, -48, -46, -32][i]}`, colour, 15)).join('') +
        box(-32, -10, 64, 52, colour, 20) +
        line('M26 22L46 2', colour, 15) +
        line('M-12 16q12 8 24 0', shade, 4) +
        box(-24, 38, 48, 110, sleeve, 6);
      return (
        ground('#33c6b8') +
        (clap > 0
          ? Array.from({ length: 10 }, (_, i) =>
              at(120, 92, line(`M0 ${-58 - 20 * clap}v${-26 * clap}`, '#fff6c9', 7), { turn: 36 * i }),
            ).join('')
          : '') +
        at(32 + 58 * hit, 126, hand('#ffcf9f', '#eaa873', '#ff5f7e'), { turn: -16 + 22 * hit }) +
        at(208 - 58 * hit, 126, hand('#a86a3d', '#844e2a', '#ffd23f'), { turn: 16 - 22 * hit, wide: -1 })
      );
    },
  },
  {
    title: 'Facepalm',
    tags: 'oh no fail why seriously mistake doh',
    rating: 'pg',
    draw: (t) => {
      // Carries the hand from 86, 108 to 12, 4 in the head's own coordinates. Past 0.5 the eyes
      // switch to closed, shortly before the palm arrives.
      const slap = between(t, 0.15, 0.27) - between(t, 0.86, 1);
      // Multiplying by slap keeps the head still before the blow, and the test on t ends the
      // shaking before the hand starts to leave at 0.86.
      const shake = slap * 6 * swing(t, 3) * (t < 0.8 ? 1 : 0);
      return (
        ground('#7fb4ff') +
        at(
          120,
          122,
          fellow(
            at(0, -10, eyes(27, slap > 0.5 ? { closed: 'sleep', r: 11 } : { r: 9 })) +
              line('M-20 42q20 -16 40 0', INK, 6),
          ) +
            at(
              86 - 74 * slap,
              108 - 104 * slap,
              [-22, -7, 8, 23]
                .map((x, i) => line(`M${x} 0v${[-30, -42, -40, -28][i]}`, '#ffe07a', 15))
                .join('') +
                box(-31, -8, 62, 46, '#ffe07a', 20) +
                line('M-26 18l-18 -16', '#ffe07a', 15) +
                line('M-14 -6v-22M1 -6v-28M16 -6v-22', SHADE, 3) +
                line('M8 30Q40 70 66 110', '#ffe07a', 26),
              { turn: -20 * slap },
            ),
          { size: 1.08, turn: shake + 6 * slap },
        )
      );
    },
  },
  {
    title: 'Boiling with Rage',
    tags: 'angry mad furious grrr monday bug production',
    rating: 'r',
    draw: (t) => {
      // Added to the x of both flames and head so that they tremble as one; the steam puffs leave
      // it out.
      const shake = 3 * swing(t, 8);
      return (
        ground('#4a1c2f') +
        [0, 1, 2, 3, 4, 5]
          .map((i) => {
            // Six puffs, a sixth of a cycle apart, alternate between the two sides. They drift
            // outwards, grow from 10 to 28 and reach zero opacity as they wrap.
            const rise = (t * 2 + i / 6) % 1;
            const side = i % 2 ? 1 : -1;
            return `<g opacity="${(1 - rise).toFixed(2)}">${circle(120 + side * (66 + 56 * rise), 106 - 60 * rise, 10 + 18 * rise, '#f7e9e4')}</g>`;
          })
          .join('') +
        [-36, 0, 36]
          .map((x, i) =>
            at(
              120 + x + shake,
              74,
              shape(`M-20 6Q-22 -24 0 ${-62 - 16 * swing(t, 3, i / 3)}Q22 -24 20 6z`, '#ff8a2b') +
                shape(`M-10 6Q-12 -14 0 ${-34 - 10 * swing(t, 3, i / 3)}Q12 -14 10 6z`, '#ffd23f'),
            ),
          )
          .join('') +
        at(
          120 + shake,
          138,
          fellow(
            line('M-52 -34l36 18M52 -34l-36 18', INK, 9) +
              at(0, -6, eyes(27, { r: 8 })) +
              box(-32, 22, 64, 26, '#fff', 8) +
              line('M-32 35h64M-16 22v26M0 22v26M16 22v26', INK, 3.5),
            '#f0413a',
            '#c52b2b',
          ),
          { size: 1.05 },
        )
      );
    },
  },
  {
    title: 'Dead from Laughing',
    tags: 'skull lol haha dead funny bones spooky',
    rating: 'r',
    draw: (t) => {
      // Added to the y of the jaw and the lower teeth only. The jaw is painted before the skull,
      // whose cheek box reaches down to 56. At a value of 14 the jaw's top edge is at 48, so they
      // still overlap; beyond 22 a gap would open.
      const jaw = 14 * pulse(t, 4);
      return (
        ground('#2b2447') +
        [0, 1, 2, 3]
          .map((i) => {
            // Four words a quarter of a cycle apart climb from 210 to 20. The sine fade is 0 at
            // both ends, which hides the wrap, and odd and even words lean 12 degrees in opposite
            // directions.
            const rise = (t + i / 4) % 1;
            return at(
              40 + i * 54,
              210 - 190 * rise,
              `<text font-family="sans-serif" font-weight="800" font-size="26" text-anchor="middle" fill="#b79bff" opacity="${Math.sin(Math.PI * rise).toFixed(2)}">HA</text>`,
              { turn: 24 * (i % 2) - 12 },
            );
          })
          .join('') +
        at(
          120,
          106,
          box(-34, 34 + jaw, 68, 42, '#e2dccd', 16) +
            line(`M-18 ${40 + jaw}v14M-6 ${40 + jaw}v14M6 ${40 + jaw}v14M18 ${40 + jaw}v14`, '#b3aa97', 4) +
            circle(0, -8, 66, '#f8f4e9') +
            box(-40, 26, 80, 30, '#f8f4e9', 10) +
            line('M-24 44v10M-8 44v10M8 44v10M24 44v10', '#cfc6b3', 4) +
            at(0, -4, line('M-44 6q16 -26 32 0M12 6q16 -26 32 0', INK, 11)) +
            shape('M0 12l9 15h-18z', INK),
          { turn: 10 * swing(t, 2) },
        )
      );
    },
  },
];
