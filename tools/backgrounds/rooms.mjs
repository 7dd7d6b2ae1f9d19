// The rooms that come with the client, by the names of their files.
import { BOOKS, PALE_BOOKS, Room, boards, box, bricks } from './furniture.mjs';

/**
 * Floors use axis 0, so their boards run away from the viewer. These patterns keep no state, so
 * rooms can share them.
 */
const OAK = boards('#b98a5a', 0, 0.16);
const DARK_FLOOR = boards('#7a5233', 0, 0.14);
/** The walls of a cabin: boards that lie on each other. */
const PINE = boards('#dcbc94', 1, 0.2);
/**
 * With axis 1 the boards are stacked upwards and the grain follows x. On a side wall x doesn't
 * change, so a board looks the same along its whole length there.
 */
const LOGS = boards('#c8a27a', 1, 0.24);
const BEAM = '#94704e';

const beams = (room) => {
  // The beam's top touches the ceiling. The distances are fixed and suit the default depth of 4.6;
  // a deeper room would have none near its back wall.
  for (const z of [1.6, 3, 4.4]) room.add(box([0, room.height - 0.18, z], [room.width, 0.18, 0.16], BEAM));
  return room;
};

const fireplace = (room, x) => {
  // Half the hearth's depth of 0.5, so its back meets the wall. The chimney is thinner and is
  // moved back by 0.08 to do the same.
  const z = room.depth - 0.25;
  // The chimney ends at 2.75, just past a ceiling at 2.7, so no gap shows in a room of the default
  // height. The dark panel stands 1 cm out from the bricks.
  room.add(
    box([x, 0, z], [1.5, 1.15, 0.5], bricks('#8d8276', '#b9b0a4')),
    box([x, 1.15, z + 0.08], [0.9, 1.6, 0.34], bricks('#8d8276', '#b9b0a4')),
    box([x, 1.12, z - 0.05], [1.75, 0.09, 0.6], BEAM),
    box([x, 0.1, z - 0.24], [0.8, 0.6, 0.04], '#15120f'),
  );
  for (const [dx, turn] of [
    [-0.12, 0.2],
    [0.12, -0.2],
    [0, 0.05],
  ]) {
    room.add(box([x + dx, 0.12, z - 0.3], [0.5, 0.09, 0.09], '#5a3b23', [0, turn, 0]));
  }
  room.lamp({ x, y: 0.28, z: z - 0.32, size: 0.1, stand: false, colour: '#ff9a3d', power: 1 });
  // Relies on lamp adding its cord last and as one box. Any call put between the two lines would
  // lose its own last thing instead, and the glowing ball and its light stay.
  room.things.pop(); // nothing holds a fire
  return room;
};

/**
 * Each entry is a function, so a room is built only when asked for, and afresh each time. Its own
 * seed makes it come out the same again.
 */
export const rooms = {
  'book-cafe': () => {
    const room = new Room({
      seed: 11,
      wall: bricks('#a4553c'),
      side: '#e6d8c3',
      floor: DARK_FLOOR,
      ceiling: '#4a4038',
    });
    // Reaches from -2.4 to -0.5, clear of the left wall at -2.5 and of the window, which starts at
    // 0.25.
    room.shelf({ x: -1.45, width: 1.9, rows: 6, columns: 2, wood: '#5b3d27' });
    room.window({ x: 1.1, width: 1.7, height: 1.5, power: 8, frame: '#2c2a27' });
    for (const x of [-0.5, 0.9, 2]) room.lamp({ x, y: 1.95, z: 3.3, size: 0.12, stand: false });
    room
      .table({ x: 0.3, z: 3.7, width: 0.8, depth: 0.7, height: 0.74 })
      .chair({ x: 1.1, z: 3.9 })
      .chair({ x: -0.45, z: 3.9 });
    // The cups stand at 0.74, the height given to the table above; change both together.
    return room.cup(0.2, 0.74, 3.6).cup(0.45, 0.74, 3.75, '#c9714f').plant({ x: 2.15, z: 4.1, height: 1.3 });
  },
  bookshelf: () => {
    const room = new Room({ seed: 23, wall: '#ddd3c3', floor: OAK });
    // Seven rows of five make 35 compartments, of which about nine hold an object instead of
    // books.
    room.shelf({
      x: 0,
      width: 4.6,
      height: 2.55,
      rows: 7,
      columns: 5,
      wood: '#f0e9dd',
      colours: [...PALE_BOOKS, ...BOOKS],
      objects: 0.26,
    });
    // The shelf nearly fills the back wall, so daylight has to come from the side.
    return room
      .window({ wall: -1, z: 2, width: 1.6, height: 1.6, power: 14 })
      .lamp({ x: 2.1, z: 3.7, y: 1.55 });
  },
  'cabin-living-room': () => {
    const room = beams(
      new Room({ seed: 31, wall: PINE, floor: DARK_FLOOR, ceiling: boards('#cfae86', 0, 0.2) }),
    );
    // The chain works because fireplace returns the room. The mantel ends at -0.225 and the window
    // begins at 0.45.
    fireplace(room, -1.1).window({ x: 1.2, width: 1.5, height: 1.35, sky: ['#eef4fb', '#7f9a78'] });
    room
      .sofa({ x: 1.3, z: 3.7, width: 1.7, colour: '#b9765a', pillows: ['#efe5d3', '#40594f'] })
      .rug({ x: 0, z: 2.9 });
    return room
      .lamp({ x: 2.25, z: 4.2, y: 1.5 })
      .window({ wall: -1, z: 2, power: 7 })
      .plant({ x: 0.1, z: 4.3, height: 1.1 });
  },
  'cabin-living-room-2': () => {
    const room = beams(new Room({ seed: 37, wall: LOGS, floor: OAK, ceiling: boards('#d3b48e', 0, 0.2) }));
    // Power counts for each square metre: 2.6 by 1.75 at 6 gives 27.3, more than a default
    // window's 17.64 in spite of the lower number.
    room.window({
      x: 0,
      y: 0.55,
      width: 2.6,
      height: 1.75,
      frame: BEAM,
      sky: ['#f2f6fb', '#6f8f74'],
      power: 6,
    });
    room.sofa({
      x: -1.35,
      z: 3.6,
      width: 1.5,
      colour: '#e3d8c5',
      pillows: ['#8c3f32', '#5d7466'],
      turn: 0.35,
    });
    // A width of 1.2 or less gives one seat, so this is an armchair. Its single pillow sits 0.095
    // left of the middle.
    room.sofa({ x: 1.5, z: 3.6, width: 0.75, colour: '#6d7f78', pillows: ['#e0b16b'], turn: -0.4 });
    return room
      .table({ x: 0.2, z: 3.1 })
      .cup(0.1, 0.45, 3.1)
      .rug({ x: 0.1, z: 3.1, colour: '#b9674a' })
      .lamp({ x: -2.25, z: 4.2, y: 1.6 })
      .lamp({ x: 2.25, z: 4.3, y: 1.5 });
  },
  'cabin-reading-bench': () => {
    const room = new Room({ seed: 41, wall: PINE, floor: OAK, ceiling: boards('#d8bb96', 0, 0.2) });
    room.window({ x: 0.2, y: 0.95, width: 2, height: 1.4, sky: ['#f4f7fb', '#88a37c'] });
    // The bench ends at 0.46, where the cushion starts, and the cushion at 0.56. The pillows below
    // are placed at 0.57, so they follow any change of these heights.
    room.add(
      box([0.2, 0, 4.25], [2.4, 0.46, 0.65], '#e9dfcd'),
      box([0.2, 0.46, 4.25], [2.36, 0.1, 0.6], '#5e7a74'),
    );
    for (const [x, colour] of [
      [-0.75, '#d79a55'],
      [-0.4, '#efe7d8'],
      [1.1, '#a5523d'],
    ]) {
      room.add(box([x, 0.57, 4.36], [0.42, 0.4, 0.13], colour, [-0.25, 0, 0.06]));
    }
    // The shelves leave -1.15 to 1.55 free, enough for the bench from -1 to 1.4.
    room
      .shelf({ x: -1.75, width: 1.2, rows: 6, wood: '#8f633b' })
      .shelf({ x: 2, width: 0.9, rows: 6, wood: '#8f633b' });
    return room.lamp({ x: 1.35, z: 3.9, y: 1.55 }).window({ wall: 1, z: 1.6, power: 6 });
  },
  houseplants: () => {
    const room = new Room({ seed: 53, wall: '#e9ebe2', floor: OAK });
    room
      .window({ x: -0.9, width: 1.7, height: 1.6, y: 0.8 })
      .window({ wall: 1, z: 2.2, width: 1.6, power: 8 });
    // Its height of 0.8 is also the y of the three plants that follow, which stand on it.
    room.table({ x: 1.2, z: 4.2, width: 1.6, depth: 0.4, height: 0.8 });
    for (const [x, height] of [
      [0.6, 0.55],
      [1.1, 0.8],
      [1.75, 0.6],
    ])
      room.plant({ x, z: 4.2, y: 0.8, height, size: 0.1, count: 45 });
    room
      .plant({ x: -2.1, z: 4, height: 2.1, size: 0.22, count: 120 })
      .plant({ x: 0.15, z: 4.2, height: 1.3, count: 80 });
    // The cords reach the ceiling by themselves; y only sets how low a pot hangs.
    return room
      .plant({ x: 2.25, z: 3.5, height: 1.8, size: 0.2, count: 100 })
      .hanging({ x: 0.2, z: 4 })
      .hanging({ x: 1.6, z: 4.1, y: 2.2 })
      .hanging({ x: -1.9, z: 3.7, y: 2.25 });
  },
  'kitchen-cabin': () => {
    const room = beams(new Room({ seed: 61, wall: PINE, floor: OAK, ceiling: boards('#d3b48e', 0, 0.2) }));
    room.window({ x: 0.1, y: 1.15, width: 1.4, height: 1 }).window({ wall: -1, z: 2, power: 9 });
    // Makes nine cupboards from -2.2 to 2.2, with 0.03 between them. The limit is 2.3 rather than
    // 2.2, so that rounding in the repeated sum can't drop or double the last.
    for (let x = -2.2; x < 2.3; x += 0.55) {
      room.add(
        box([x, 0.08, 4.28], [0.52, 0.78, 0.6], '#6f8a80'),
        box([x + 0.18, 0.55, 3.97], [0.02, 0.14, 0.02], '#d8b46a'),
      );
    }
    // Lies from 0.87 to 0.92, just above the cupboards, which end at 0.86. The small plants
    // further down use 0.92 as their y.
    room.add(box([0, 0.87, 4.27], [4.9, 0.05, 0.66], '#ead9c0'));
    for (const x of [-1.75, 1.75]) {
      // The boards are 0.04 thick, so their tops are at 1.54 and 1.99, where the cups are put.
      room.add(box([x, 1.5, 4.42], [1.3, 0.04, 0.28], BEAM), box([x, 1.95, 4.42], [1.3, 0.04, 0.28], BEAM));
      // Seven steps, from -0.5 to 0.52, give seven cups on each board.
      for (let at = -0.5; at < 0.55; at += 0.17) {
        room
          .cup(x + at, 1.54, 4.4, room.pick(['#f4efe6', '#c9714f', '#6d8791']))
          .cup(x + at, 1.99, 4.4, room.pick(['#f4efe6', '#e0c08a']));
      }
    }
    room
      .plant({ x: 0.95, z: 4.3, y: 0.92, height: 0.45, size: 0.08, count: 30 })
      .plant({ x: -0.85, z: 4.3, y: 0.92, height: 0.4, size: 0.07, count: 26 });
    // At z 3 the cords run up into the middle beam.
    for (const x of [-0.8, 0.8]) room.lamp({ x, y: 1.9, z: 3, size: 0.13, stand: false });
    return room;
  },
  'library-nook': () => {
    const room = new Room({
      seed: 71,
      wall: '#2f4a48',
      floor: DARK_FLOOR,
      ceiling: '#e9e2d4',
      light: '#6f6c66',
    });
    // Between them the shelves leave -0.6 to 1.05, and the picture and armchair stand near the
    // middle of that gap.
    room
      .shelf({ x: -1.5, width: 1.8, height: 2.6, rows: 7, columns: 2, wood: '#2c4340' })
      .shelf({ x: 1.75, width: 1.4, height: 2.6, rows: 7, columns: 2, wood: '#2c4340' });
    room
      .picture({ x: 0.22, y: 1.3, width: 0.7, height: 0.9, frame: '#c79a4e' })
      .sofa({ x: 0.25, z: 3.9, width: 0.8, colour: '#b0703e', pillows: ['#efe5d3'] });
    return room
      .lamp({ x: 1, z: 4, y: 1.45, power: 2.4 })
      .lamp({ x: -0.55, z: 3.9, y: 1.1, power: 1.6 })
      .window({ wall: -1, z: 1.6, width: 1.6, power: 9 });
  },
  'living-room-plants': () => {
    const room = new Room({ seed: 83, wall: '#e3ddd0', floor: OAK });
    room
      .sofa({ x: 0, z: 3.9, width: 2.1, colour: '#5f7a6c', pillows: ['#e0a963', '#f0e8da'] })
      .rug({ x: 0, z: 3 });
    // Both have the default width of 0.6, which leaves 0.25 of wall between them.
    room.picture({ x: -0.45 }).picture({ x: 0.4, colours: ['#dfe4da', '#40594f', '#d7a45a'] });
    room
      .plant({ x: -1.75, z: 4.1, height: 2, size: 0.2, count: 110 })
      .plant({ x: 1.7, z: 4.1, height: 1.6, size: 0.18, count: 90 })
      .hanging({ x: 2.1, z: 3.8 });
    return room
      .window({ wall: -1, z: 2.4, width: 1.9, height: 1.7, power: 13 })
      .lamp({ x: 1.35, z: 4.2, y: 1.65 });
  },
  'open-living-room': () => {
    // Windows, curtains, pictures and shelves find the back wall from depth, but other furniture
    // has fixed places, so its z values are larger here.
    const room = new Room({
      seed: 97,
      width: 6.4,
      depth: 6,
      height: 2.9,
      wall: '#f0ece4',
      floor: boards('#c9a577', 0, 0.18),
    });
    // The curtains need the same x and width as the window. Their default top of 2.45 is also
    // where this window ends, 0.15 + 2.3.
    room.window({ x: -1.1, y: 0.15, width: 2.6, height: 2.3, power: 6 }).curtains({ x: -1.1, width: 2.6 });
    room
      .sofa({ x: -1.2, z: 4.7, width: 2.2, colour: '#d6cec0', pillows: ['#7d958c', '#c98d6b'] })
      .rug({ x: -0.6, z: 3.8, width: 3, colour: '#e6dccb' });
    // The second table stands under the picture; its height of 0.7 is the y of the small plant
    // below.
    room
      .table({ x: -0.7, z: 3.9 })
      .picture({ x: 1.75, width: 1, height: 0.8 })
      .table({ x: 1.75, z: 5.7, width: 1.5, depth: 0.4, height: 0.7 });
    room
      .plant({ x: 2.75, z: 5.5, height: 1.9, size: 0.2, count: 100 })
      .plant({ x: 1.3, z: 5.7, y: 0.7, height: 0.5, size: 0.08, count: 30 });
    return room.lamp({ x: 0.75, z: 5.3, y: 1.7 }).window({ wall: 1, z: 2.5, width: 2, power: 10 });
  },
  'sunny-cafe': () => {
    const room = new Room({
      seed: 101,
      width: 6,
      depth: 5.2,
      height: 2.9,
      wall: '#f3e3c8',
      floor: boards('#d2a979', 0, 0.2),
      light: '#9c948a',
    });
    room
      .window({ x: -1.2, y: 0.5, width: 2, height: 1.9, frame: '#3d5a50' })
      .window({ x: 1.4, y: 0.5, width: 2, height: 1.9, frame: '#3d5a50' });
    // Groups are 1.8 apart and reach 0.81 to either side with their chairs, so 0.18 stays free
    // between neighbours.
    for (const x of [-1.7, 0.1, 1.9]) {
      room
        .table({ x, z: 4.1, width: 0.7, depth: 0.7, height: 0.74, wood: '#c08a55' })
        .chair({ x: x - 0.6, z: 4.3 })
        .chair({ x: x + 0.6, z: 4.3 })
        .cup(x, 0.74, 4);
      room.lamp({ x, y: 2.05, z: 3.9, size: 0.15, stand: false, power: 1 });
    }
    return room
      .plant({ x: 0.1, z: 4.85, height: 1.5, count: 80 })
      .plant({ x: -2.6, z: 4.6, height: 1.8, size: 0.2 })
      .window({ wall: -1, z: 2, width: 1.8, power: 10 })
      .hanging({ x: 2.6, z: 4.5 });
  },
};
