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
  swing,
} from '../scene';

/** A penguin that stands on the origin. */
const penguin = (sway: number, size: number) =>
  at(
    0,
    0,
    oval(-16, -3, 14, 6, '#ff9d2e') +
      oval(16, -3, 14, 6, '#ff9d2e') +
      at(-36, -66, oval(0, 24, 9, 28, '#27304d'), { turn: 18 + 22 * sway }) +
      at(36, -66, oval(0, 24, 9, 28, '#27304d'), { turn: -18 + 22 * sway }) +
      oval(0, -58, 40, 56, '#35406a') +
      oval(0, -44, 28, 40, '#fff') +
      oval(-12, -82, 16, 18, '#fff') +
      oval(12, -82, 16, 18, '#fff') +
      at(0, -84, eyes(12, { r: 5 })) +
      shape('M-9 -75h18l-9 10z', '#ff9d2e') +
      at(0, -72, cheeks(22, 2)),
    { turn: 9 * sway, size },
  );

const bear = (side: number, fur: string, dark: string) =>
  circle(-30, -40, 14, fur) +
  circle(30, -40, 14, fur) +
  circle(-30, -40, 7, dark) +
  circle(30, -40, 7, dark) +
  oval(0, 66, 50, 56, fur) +
  oval(0, -12, 46, 40, fur) +
  at(
    8 * side,
    -10,
    eyes(15, { closed: 'joy', r: 7 }) +
      oval(0, 12, 14, 11, '#ffe8cf') +
      oval(0, 7, 5, 4, INK) +
      cheeks(28, 10),
  );

export const animals: readonly Scene[] = [
  {
    title: 'Happy Dog',
    tags: 'puppy wag tail excited yes friday good boy',
    draw: (t) => {
      const wag = swing(t, 4);
      const hop = pulse(t, 2);
      return (
        ground('#5cc8ff') +
        oval(120, 262, 190, 70, '#7ddc6f') +
        oval(118, 214, 62 - 8 * hop, 8, '#5fbb52') +
        at(
          118,
          168 - 8 * hop,
          at(44, 14, line('M0 0Q26 -6 30 -34', '#b9743a', 14), { turn: 26 * wag }) +
            oval(0, 14, 46, 36, '#d99250') +
            oval(0, 22, 26, 24, '#fff1dc') +
            line('M-22 34v12M22 34v12', '#b9743a', 17) +
            at(
              0,
              -44,
              oval(0, 0, 46, 40, '#d99250') +
                shape('M-12 -38q12 -6 24 0l-4 44h-16z', '#fff1dc') +
                at(-40, -18, oval(-4, 22, 14, 28, '#8d5427'), { turn: 16 + 12 * hop }) +
                at(40, -18, oval(4, 22, 14, 28, '#8d5427'), { turn: -16 - 12 * hop }) +
                at(0, -6, eyes(18, { r: 7 })) +
                oval(0, 15, 21, 15, '#fff1dc') +
                oval(0, 7, 8, 6, INK) +
                laugh(9, 17, 10) +
                oval(0, 31 + 3 * hop, 7, 11, '#ff7d8c'),
              { turn: 7 * swing(t) },
            ),
        )
      );
    },
  },
  {
    title: 'Penguin Parade',
    tags: 'walk team together waddle march follow me',
    width: 320,
    draw: (t) =>
      ground('#bfe9ff', 320) +
      shape('M0 150l50-46 46 36 60-58 70 62 40-30 54 40v86H0z', '#8fd0f2') +
      box(0, 188, 320, 52, '#f4fbff') +
      [0, 1, 2, 3]
        .map((i) =>
          at(
            -10 + 110 * i + 110 * t,
            214 - 6 * pulse(t, 2, i / 4),
            penguin(swing(t, 1, i / 2), i % 2 ? 0.74 : 1),
          ),
        )
        .join('') +
      [0, 1, 2, 3, 4, 5, 6]
        .map((i) =>
          circle((i * 53 + 20 * swing(t, 1, i / 7) + 20) % 320, (i * 67 + 240 * t) % 240, 4, '#fff'),
        )
        .join(''),
  },
  {
    title: 'Slow Snail',
    tags: 'late wait slow loading still on my way patience',
    width: 320,
    draw: (t) => {
      const stretch = pulse(t);
      return (
        ground('#ffe38a', 320) +
        circle(262, 58, 26, '#fff4c9') +
        box(0, 196, 320, 44, '#8ed36b') +
        [0, 1, 2, 3, 4]
          .map((i) => line(`M${((330 + i * 80 - 80 * t) % 400) - 30} 214l5 -10 5 10`, '#6db54c', 4))
          .join('') +
        shape(`M70 198q4 -16 40 -16h${88 + 14 * stretch}q6 -54 30 -54 22 0 20 26 -2 44 -40 44z`, '#ffb38a') +
        at(
          232 + 14 * stretch,
          132,
          line('M-10 4Q-16 -16 -14 -28M10 4Q18 -14 18 -26', '#ffb38a', 8) +
            circle(-14, -30, 9, '#fff') +
            circle(18, -28, 9, '#fff') +
            circle(-11, -29, 5, INK) +
            circle(21, -27, 5, INK) +
            at(6, 12, smile(8, 0, 7)) +
            at(4, 10, cheeks(18, 2)),
        ) +
        at(
          148 + 5 * stretch,
          142,
          circle(0, 0, 52, '#c86bd8') +
            line(
              'M36 18A40 40 0 1 1 30 -24A32 32 0 1 0 14 26A20 20 0 1 0 -6 -14A12 12 0 1 0 4 6',
              '#8e3fa6',
              7,
            ),
          { turn: 4 * swing(t) },
        )
      );
    },
  },
  {
    title: 'Bear Hug',
    tags: 'love friends thank you support miss you sorry',
    draw: (t) => {
      const near = between(t, 0.1, 0.35) - between(t, 0.8, 0.98);
      const squeeze = near * pulse(t, 3) * 0.03;
      return (
        ground('#ffc2d4') +
        oval(120, 232, 110, 12, '#f79ab6') +
        at(66 + 16 * near, 122, bear(1, '#b9794a', '#e9b07f'), { size: 1 - squeeze, turn: 5 * near }) +
        at(174 - 16 * near, 122, bear(-1, '#f5f0ea', '#f7b6c2'), { size: 1 - squeeze, turn: -5 * near }) +
        line(
          `M${52 + 16 * near} 168Q${110 + 20 * near} ${190 - 20 * near} ${104 + 62 * near} ${200 - 34 * near}`,
          '#a3673b',
          20,
        ) +
        line(
          `M${188 - 16 * near} 176Q${140 - 20 * near} ${200 - 10 * near} ${136 - 50 * near} ${206 - 16 * near}`,
          '#e6ddd2',
          20,
        ) +
        [-34, 0, 34]
          .map((x, i) => {
            const rise = Math.max(0, Math.min(1, (t - 0.34 - i * 0.05) * 2.2));
            return rise > 0 && rise < 1
              ? at(120 + x, 66 - 60 * rise, heart(13 * Math.sin(Math.PI * rise)))
              : '';
          })
          .join('')
      );
    },
  },
  {
    title: 'Duck Afloat',
    tags: 'bath rubber duck calm chill relax weekend debugging',
    draw: (t) => {
      const roll = swing(t);
      const wave = (y: number, colour: string, shift: number) =>
        shape(`M${-80 + shift} ${y}${'q20 -14 40 0t40 0'.repeat(5)}V240H-80z`, colour);
      return (
        ground('#e6f7ff') +
        [0, 1, 2, 3, 4]
          .map((i) => {
            const rise = (t + i / 5) % 1;
            return `<circle cx="${28 + i * 46}" cy="${(190 - 180 * rise).toFixed(1)}" r="${6 + (i % 3) * 4}" fill="#fff" stroke="#a9dcf5" stroke-width="3" opacity="${(1 - rise).toFixed(2)}"/>`;
          })
          .join('') +
        wave(164, '#8fd6f7', 80 * t) +
        at(
          120,
          150 + 6 * swing(t, 1, 0.25),
          shape('M-66 0q-16 -20 -10 -38 22 16 44 14h50q44 0 44 28 0 38 -58 38 -60 0 -70 -42z', '#ffd23f') +
            circle(30, -48, 36, '#ffd23f') +
            shape('M58 -50q28 -4 32 8 -14 12 -34 4z', '#ff8a2b') +
            circle(40, -58, 6.5, INK) +
            circle(42, -60, 2.4, '#fff') +
            oval(34, -38, 8, 5, '#ffb01f') +
            shape('M-36 -2q30 -12 48 2 -8 24 -34 18z', '#f5b51b'),
          { turn: 7 * roll },
        ) +
        wave(184, '#52bdf0', 80 * (1 - t)) +
        wave(208, '#2ea3de', 80 * t)
      );
    },
  },
  {
    title: 'Waving Sloth',
    tags: 'hello hi good morning bye hey welcome slow',
    draw: (t) => {
      const wave = swing(t, 2);
      return (
        ground('#b6e3a1') +
        [26, 210, 60, 186]
          .map((x, i) =>
            at(x, i < 2 ? 150 : 216, oval(0, 0, 34, 13, i % 2 ? '#7cc06a' : '#8fcf7b'), {
              turn: i % 2 ? -32 : 32,
            }),
          )
          .join('') +
        line('M-10 44Q120 62 250 36', '#8a5a35', 20) +
        at(
          118,
          128,
          line('M-30 10Q-62 -30 -42 -78', '#9c7a5b', 24) +
            oval(0, 46, 48, 56, '#a98867') +
            oval(0, 58, 28, 36, '#c9ab89') +
            at(
              38,
              22,
              line('M0 0Q34 6 44 -30', '#9c7a5b', 24) +
                at(44, -34, line('M-7 0v-13M1 -2v-15M9 0v-13', '#f6ead8', 5)),
              { turn: 16 * wave },
            ) +
            line('M-52 -88v14M-43 -90v15M-34 -88v14', '#f6ead8', 5) +
            at(
              0,
              -18,
              oval(0, 0, 46, 40, '#a98867') +
                oval(0, 3, 37, 30, '#f6ead8') +
                at(-17, -1, oval(0, 0, 15, 9, '#7a5a41'), { turn: -24 }) +
                at(17, -1, oval(0, 0, 15, 9, '#7a5a41'), { turn: 24 }) +
                at(0, -2, eyes(15, { r: 5 })) +
                oval(0, 9, 7, 5, INK) +
                smile(13, 15, 10),
              { turn: 5 * swing(t) },
            ),
        )
      );
    },
  },
];
