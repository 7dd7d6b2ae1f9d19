// What the rooms are furnished with. Lengths are in metres; the floor is at 0, and z grows away from the viewer.
import { randomFrom } from './trace.mjs';

/**
 * Takes a '#rrggbb' string and gives red, green and blue from 0 to 1 as linear light, since the
 * tracer multiplies and adds colours. The power of 2.2 undoes the curve that toned puts back at
 * the end: '80' is 128 / 255 = 0.5, which becomes about 0.22.
 */
export const rgb = (hex) => [1, 3, 5].map((at) => (parseInt(hex.slice(at, at + 2), 16) / 255) ** 2.2);

/**
 * Gives the same fraction from 0 up to 1 for the same value. A board or brick must keep its shade
 * for every ray that meets it, so this can't come from the room's random numbers.
 */
const hash = (value) => {
  const mixed = Math.sin(value * 127.1) * 43758.5453;
  return mixed - Math.floor(mixed);
};

/**
 * The colour is worked out once, and every call hands out that same array, so callers may read it
 * but must not change it.
 */
export const plain = (hex) => {
  const colour = rgb(hex);
  return () => colour;
};

/** Boards side by side along one axis (0 to 2), each a little lighter or darker, with dark joints. */
export const boards = (hex, axis, width) => {
  const colour = rgb(hex);
  // Boards laid out along x run along z; those laid out along y or z run along x.
  const along = axis === 0 ? 2 : 0;
  return (place) => {
    // Places are in the room's metres, not the thing's own, so boards carry on from one box to the
    // next. Rounding down also works left of the middle: -0.05 with a width of 0.16 is board -1,
    // 0.69 of the way across.
    const board = Math.floor(place[axis] / width);
    const inside = place[axis] / width - board;
    const grain = 0.06 * Math.sin(place[along] * 3 + 40 * hash(board) + 14 * inside);
    // The joint takes 3% at both edges, so two boards of 0.2 have 12 mm of dark between them.
    // Elsewhere the shade lies between 0.69 and 1.16.
    const shade = inside < 0.03 || inside > 0.97 ? 0.35 : 0.75 + 0.35 * hash(board) + grain;
    return colour.map((part) => part * shade);
  };
};

export const bricks = (hex, joint = '#cfc6ba') => {
  const [colour, gap] = [rgb(hex), rgb(joint)];
  return ([x, y, z]) => {
    const row = Math.floor(y / 0.08);
    // Adding x and z lets one pattern serve walls that run either way, as one of the two stays
    // constant on a flat wall. Odd rows are shifted by half a brick.
    const at = (x + z) / 0.24 + (row % 2) / 2;
    const isJoint = y / 0.08 - row < 0.12 || at - Math.floor(at) < 0.05;
    // The row is multiplied by 91 so that bricks above each other get different numbers, and with
    // them different shades.
    return isJoint ? gap : colour.map((part) => part * (0.7 + 0.5 * hash(row * 91 + Math.floor(at))));
  };
};

/**
 * Lets callers give either a hex string or a function of the place, such as boards or bricks
 * return.
 */
const paint = (colour) => (typeof colour === 'string' ? plain(colour) : colour);

/** A box by the middle of its bottom. */
export const box = ([x, y, z], [width, height, depth], colour, turn) => ({
  at: [x, y + height / 2, z],
  size: [width / 2, height / 2, depth / 2],
  colour: paint(colour),
  turn,
});

/**
 * Unlike box, this takes the middle of the thing and its half sizes, and passes both on as they
 * are.
 */
export const ball = (at, size, colour, turn) => ({ at, size, colour: paint(colour), turn, isBall: true });

/**
 * Collects what trace needs except the camera. Furnishing methods append and return the room for
 * chaining, but books, thing, pot and leaves return nothing. They share one stream of random
 * numbers, so adding, removing or reordering a call that draws from it changes everything drawn
 * after it.
 */
export class Room {
  things = [];
  /**
   * Lamps and windows hold entries of the same shape (colour, sample, power), because trace joins
   * them into one list of lights.
   */
  lamps = [];
  windows = [];
  constructor({
    seed,
    width = 5,
    depth = 4.6,
    height = 2.7,
    wall,
    floor,
    ceiling = '#f3efe8',
    side = wall,
    light,
  }) {
    this.random = randomFrom(seed);
    Object.assign(this, { width, depth, height, ambient: rgb(light ?? '#8d8a86') });
    // The boxes lie outside the room, so their inner faces are exactly at 0, height, depth and
    // half the width to either side. The side towards the viewer stays open; a ray that leaves
    // there brings back no more light.
    this.add(
      box([0, -0.1, 1], [width + 1, 0.1, 2 * depth], floor),
      box([0, height, 1], [width + 1, 0.1, 2 * depth], ceiling),
      box([0, 0, depth + 0.05], [width + 1, height, 0.1], wall),
      box([-width / 2 - 0.05, 0, 1], [0.1, height, 2 * depth], side),
      box([width / 2 + 0.05, 0, 1], [0.1, height, 2 * depth], side),
      box([0, 0, depth - 0.01], [width, 0.12, 0.03], '#f5f2ec'),
    );
  }

  /**
   * Flattens one level, so single things and arrays of them can be mixed, as lamp does with its
   * stand.
   */
  add(...things) {
    this.things.push(...things.flat());
    return this;
  }

  pick(list) {
    return list[Math.floor(this.random() * list.length)];
  }

  between(low, high) {
    return low + (high - low) * this.random();
  }

  /** Daylight from the back wall, or from the left (-1) or right (1) one. */
  window({
    x = 0,
    z = 2.5,
    y = 0.9,
    width = 1.4,
    height = 1.4,
    wall = 0,
    power = 9,
    frame = '#f7f4ee',
    sky = ['#e9f3ff', '#b9cfa4'],
  }) {
    const [top, bottom] = sky.map(rgb);
    const glow = ([, height_]) => {
      // The lowest quarter of the pane shows only the bottom colour, and the top colour is reached
      // at about 70% of the height. In a pane of 1.4 that is 0.35 and 0.99 above its lower edge.
      const part = Math.min(1, Math.max(0, ((height_ - y) / height - 0.25) * 2.2));
      return top.map((light, c) => (light * part + bottom[c] * (1 - part)) * 2.6);
    };
    // On a side wall x is ignored, and on the back wall z is. In both cases y is the lower edge of
    // the pane.
    const at = wall ? [wall * (this.width / 2 - 0.02), y, z] : [x, y, this.depth - 0.02];
    const flat = (wide, high, deep) => (wall ? [deep, high, wide] : [wide, high, deep]);
    // Turns a step along the wall, up and out into the room into a place, so the frame and the
    // light below need not know which wall they are on.
    const shift = (along, up, out = 0) =>
      wall ? [at[0] - wall * out, y + up, z + along] : [x + along, y + up, at[2] - out];
    this.add({ ...box(at, flat(width, height, 0.02), frame), glow });
    for (const along of [-width / 2, 0, width / 2]) {
      this.add(box(shift(along, -0.04, 0.03), flat(0.05, height + 0.08, 0.06), frame));
    }
    for (const up of [-0.05, height * 0.62, height]) {
      this.add(box(shift(0, up, 0.03), flat(width + 0.05, 0.05, 0.06), frame));
    }
    this.add(box(shift(0, -0.09, 0.07), flat(width + 0.2, 0.04, 0.18), frame));
    const out = wall ? [-wall, 0, 0] : [0, 0, -1];
    this.windows.push({
      colour: rgb('#f4f6ff'),
      // Points are taken 0.1 in front of the pane, because the bars reach 0.06 and would otherwise
      // shade the window's own light.
      sample: (random) => shift((random() - 0.5) * width, random() * height, 0.1),
      // The direction runs from the lit place to the window, hence the minus. Power grows with the
      // area and falls off to the side: 1.4 by 1.4 at 9 gives 17.64 straight ahead and 0 from
      // behind.
      power: (direction) =>
        Math.max(0, -(direction[0] * out[0] + direction[1] * out[1] + direction[2] * out[2])) *
        width *
        height *
        power,
    });
    return this;
  }

  curtains({ x = 0, width = 1.4, colour = '#e8dfd0', top = 2.45 }) {
    for (const side of [-1, 1]) {
      for (let fold = 0; fold < 5; fold++) {
        const at = x + side * (width / 2 + 0.06 + fold * 0.07);
        // The fold reaches 0.6 below the floor and 0.6 above the rod, so its narrowing ends are
        // hidden by floor and ceiling.
        this.add(ball([at, top / 2, this.depth - 0.12], [0.05, top / 2 + 0.6, 0.05], colour));
      }
    }
    return this.add(box([x, top, this.depth - 0.12], [width + 1, 0.03, 0.03], '#6b5a48'));
  }

  /** A glowing shade; without a stand it hangs from the ceiling. */
  lamp({ x, y = 1.5, z, size = 0.16, stand = true, colour = '#ffd9a0', power = 1.6 }) {
    const light = rgb(colour);
    this.add({
      ...ball([x, y, z], [size, size * 0.8, size], colour),
      glow: () => light.map((part) => part * 2.4),
    });
    // The hanging cord has to be a single thing and the last one added, as fireplace in rooms.mjs
    // removes it with one pop.
    this.add(
      stand
        ? [
            box([x, 0, z], [0.03, y - size / 2, 0.03], '#3d3a36'),
            ball([x, 0.02, z], [0.14, 0.03, 0.14], '#3d3a36'),
          ]
        : box([x, y, z], [0.012, this.height - y, 0.012], '#2b2a28'),
    );
    this.lamps.push({
      colour: light,
      // These points lie inside the shade. That works because rays towards a light pass through
      // whatever glows.
      sample: (random) => [
        x + (random() - 0.5) * size,
        y + (random() - 0.5) * size,
        z + (random() - 0.5) * size,
      ],
      power: () => power * 4,
    });
    return this;
  }

  books(x, y, z, width, height, colours) {
    // Stops 0.05 before the end, the greatest thickness, so the last upright book still fits.
    for (let at = x - width / 2; at < x + width / 2 - 0.05;) {
      const thick = this.between(0.02, 0.05);
      const high = height * this.between(0.62, 0.92);
      const lean = this.random() < 0.08 ? 0.12 : 0;
      this.add(box([at + thick / 2, y, z], [thick * 0.94, high, 0.17], this.pick(colours), [0, 0, lean]));
      // A leaning book, tipped to the left, gets 0.024 more room.
      at += thick + lean * 0.2;
      if (this.random() < 0.05) at += this.between(0.05, 0.15);
    }
  }

  /**
   * The default for z can read this.depth, as defaults are worked out at the call. For the same
   * reason BOOKS may be declared below the class.
   */
  shelf({
    x,
    z = this.depth - 0.18,
    width = 1.6,
    height = 2.2,
    rows = 6,
    columns = 1,
    wood = '#8a623f',
    colours = BOOKS,
    objects = 0.2,
    bottom = 0,
  }) {
    const step = (height - bottom) / rows;
    const wide = width / columns;
    this.add(box([x, bottom, z + 0.14], [width, height - bottom, 0.02], wood));
    // Counts up to and including rows, since there is one more board than there are compartments;
    // the uprights do the same with columns.
    for (let row = 0; row <= rows; row++) {
      this.add(box([x, bottom + row * step, z], [width, 0.03, 0.3], wood));
    }
    for (let column = 0; column <= columns; column++) {
      this.add(box([x - width / 2 + column * wide, bottom, z], [0.03, height - bottom + 0.03, 0.3], wood));
    }
    for (let row = 0; row < rows; row++) {
      for (let column = 0; column < columns; column++) {
        const middle = x - width / 2 + (column + 0.5) * wide;
        const y = bottom + row * step + 0.03;
        if (this.random() < objects) {
          this.thing(middle, y, z, step);
        } else {
          const part = this.random() < 0.3 ? 0.6 : 0.92;
          // The middle is moved so that the books start at the left edge whatever their share.
          // With 0.6 of a compartment 0.95 wide, they get 0.57 and leave 0.38 free on the right.
          this.books(middle - ((1 - part) * wide) / 2, y, z - 0.03, wide * part, step, colours);
        }
      }
    }
    return this;
  }

  /** Something to look at between the books. */
  thing(x, y, z, room) {
    const size = Math.min(0.1, room * 0.32);
    // Drawn before the colour, which is drawn even when a plant comes out and doesn't use it;
    // skipping it there would change everything that follows.
    const kind = this.random();
    const colour = this.pick(['#e8e0d3', '#b5634a', '#4d6a72', '#d9b26a', '#f4efe6']);
    if (kind < 0.35) {
      this.add(ball([x, y + size, z], [size * 0.8, size, size * 0.8], colour));
    } else if (kind < 0.7) {
      this.pot(x, y, z, size * 0.7);
      this.leaves(x, y + size * 1.3, z, size * 1.3, 26);
    } else {
      this.add(box([x, y, z + 0.05], [size * 1.9, size * 2.4, 0.02], colour, [-0.12, 0, 0]));
    }
  }

  /**
   * Without a colour this draws a random number, so giving one also shifts later draws. The ball
   * sinks a little below y, so it seems to stand flat.
   */
  pot(x, y, z, size, colour = this.pick(['#c9714f', '#efe9df', '#55606a', '#d8c7ae'])) {
    this.add(ball([x, y + size * 0.8, z], [size, size * 0.95, size], colour));
  }

  leaves(x, y, z, size, count, colours = LEAVES) {
    for (let leaf = 0; leaf < count; leaf++) {
      const [around, rise] = [this.random() * 6.283, this.between(-0.3, 1.3)];
      const far = size * this.between(0.35, 1);
      // A point around the middle by angle and rise, mostly upwards, and pressed to 0.7 in depth.
      const at = [
        x + Math.cos(around) * Math.cos(rise) * far,
        y + Math.sin(rise) * far,
        z + Math.sin(around) * Math.cos(rise) * far * 0.7,
      ];
      this.add(
        ball(at, [size * 0.3, size * 0.035, size * 0.12], this.pick(colours), [0, -around, rise * 0.8]),
      );
    }
  }

  plant({ x, z, height = 1.4, y = 0, size = 0.16, count = 70, colours }) {
    this.pot(x, y, z, size);
    const top = y + height * 0.62;
    for (let stem = 0; stem < 4; stem++) {
      this.add(
        box([x + this.between(-0.04, 0.04), y + size, z], [0.015, height * 0.55, 0.015], '#6d7a3d', [
          0,
          0,
          this.between(-0.1, 0.1),
        ]),
      );
    }
    // Leaves spread up to 0.42 of the height around a middle at 0.62, so a plant of 1.4 ends near
    // 1.46. Colours left undefined fall back to LEAVES.
    this.leaves(x, top, z, height * 0.42, count, colours);
    return this;
  }

  hanging({ x, y = 2.1, z, count = 60 }) {
    this.pot(x, y - 0.1, z, 0.12);
    this.add(box([x, y, z], [0.01, this.height - y, 0.01], '#cdbfa8'));
    for (let leaf = 0; leaf < count; leaf++) {
      const around = this.random() * 6.283;
      // The power crowds leaves near the pot: half of them hang less than 0.28 down, the longest
      // 0.8.
      const down = this.random() ** 1.5 * 0.8;
      const at = [
        x + Math.cos(around) * (0.13 + 0.05 * this.random()),
        y + 0.12 - down,
        z + Math.sin(around) * 0.14,
      ];
      this.add(ball(at, [0.045, 0.012, 0.035], this.pick(LEAVES), [around, around, 0.6]));
    }
    return this;
  }

  picture({
    x,
    y = 1.45,
    width = 0.6,
    height = 0.8,
    colours = ['#e9d9bd', '#c9714f', '#35525c'],
    frame = '#2f2b27',
  }) {
    // The layers that follow each come a few millimetres or more nearer to the viewer than the
    // last, so no two faces share a plane.
    const z = this.depth - 0.03;
    this.add(
      box([x, y, z], [width, height, 0.04], frame),
      box([x, y + 0.03, z - 0.015], [width - 0.06, height - 0.06, 0.03], '#f7f3ea'),
    );
    const [ground, first, second] = colours;
    this.add(
      box([x, y + 0.1, z - 0.018], [width - 0.2, height - 0.2, 0.03], ground),
      ball([x - width * 0.08, y + height * 0.6, z - 0.03], [width * 0.17, width * 0.17, 0.012], first),
      ball([x + width * 0.06, y + height * 0.28, z - 0.03], [width * 0.24, height * 0.13, 0.012], second),
    );
    return this;
  }

  sofa({ x, z, width = 2, colour = '#7d8a84', pillows = ['#d9a45f', '#efe7d9'], turn = 0 }) {
    const [sin, cos] = [Math.sin(turn), Math.cos(turn)];
    // Turns the offset by the same angle as the box itself, so the parts stay joined. With a turn
    // of 0.35 the back, 0.36 behind the middle, moves to 0.12 in x and 0.34 in z.
    const put = ([dx, y, dz], size, paint_) =>
      box([x + dx * cos + dz * sin, y, z - dx * sin + dz * cos], size, paint_, [0, turn, 0]);
    this.add(
      put([0, 0.12, 0], [width, 0.3, 0.85], colour),
      put([0, 0.12, 0.36], [width, 0.72, 0.22], colour),
      put([-width / 2 - 0.06, 0.1, 0], [0.2, 0.52, 0.88], colour),
      put([width / 2 + 0.06, 0.1, 0], [0.2, 0.52, 0.88], colour),
    );
    const seats = width > 1.2 ? 2 : 1;
    for (let seat = 0; seat < seats; seat++) {
      // Spreads the seats evenly around the middle: two on a width of 2 sit at -0.5 and 0.5, a
      // single one at 0.
      const dx = (seat + 0.5 - seats / 2) * (width / seats);
      const soft = (y, dz, size, tilt) =>
        ball([x + dx * cos + dz * sin, y, z - dx * sin + dz * cos], size, colour, [tilt, turn, 0]);
      this.add(
        soft(0.45, -0.06, [width / seats / 1.9, 0.1, 0.42], 0),
        soft(0.68, 0.24, [width / seats / 1.95, 0.26, 0.13], -0.15),
      );
    }
    pillows.forEach((pillow, at) => {
      // The first pillow goes left and any later one right, so a third would land on the second.
      const dx = (at ? 1 : -1) * (width / 2 - 0.28);
      this.add(
        ball([x + dx * cos + 0.1 * sin, 0.68, z - dx * sin + 0.1 * cos], [0.22, 0.2, 0.08], pillow, [
          -0.25,
          turn,
          0.15,
        ]),
      );
    });
    return this;
  }

  table({ x, z, width = 1, depth = 0.6, height = 0.45, wood = '#9c7048' }) {
    // The top face is exactly at height, which is therefore the y for anything placed on the
    // table.
    this.add(box([x, height - 0.04, z], [width, 0.04, depth], wood));
    for (const side of [-1, 1]) {
      for (const end of [-1, 1]) {
        this.add(
          box(
            [x + side * (width / 2 - 0.05), 0, z + end * (depth / 2 - 0.05)],
            [0.05, height - 0.04, 0.05],
            wood,
          ),
        );
      }
    }
    return this;
  }

  chair({ x, z, wood = '#7a5436', seat = 0.45 }) {
    // The seat is a small table; the back stands on its far side, so the chair faces the viewer.
    this.table({ x, z, width: 0.42, depth: 0.42, height: seat, wood });
    return this.add(
      box([x - 0.18, seat, z + 0.19], [0.035, 0.45, 0.035], wood),
      box([x + 0.18, seat, z + 0.19], [0.035, 0.45, 0.035], wood),
      box([x, seat + 0.2, z + 0.19], [0.4, 0.22, 0.025], wood),
    );
  }

  cup(x, y, z, colour = '#f4efe6') {
    return this.add(ball([x, y + 0.045, z], [0.04, 0.05, 0.04], colour));
  }

  rug({ x, z, width = 2.4, depth = 1.6, colour = '#d9c9ae' }) {
    return this.add(box([x, 0, z], [width, 0.02, depth], colour));
  }
}

export const BOOKS = [
  '#8f2f2a',
  '#2f4a5c',
  '#d8b46a',
  '#e9dfcc',
  '#43604b',
  '#6b4a37',
  '#b9573a',
  '#26313a',
  '#c9c2b2',
  '#7a8f95',
];
export const PALE_BOOKS = ['#efe8da', '#d8ccb8', '#c7b9a2', '#a9b7b0', '#e3d3c1', '#8f9a98', '#c98d6b'];
const LEAVES = ['#3f6b35', '#558a3f', '#2f5530', '#6f9a4a', '#47784a'];
