// Draws a room by following light through it. Everything in a room is a box or a ball, stretched and turned.

/** The picture, as three bytes for each pixel. */
export function trace({ things, lamps, windows, camera, ambient }, { width, height, samples }) {
  const tree = treeOf(things.map((thing) => ({ ...thing, ...placed(thing) })));
  const lights = [...lamps, ...windows];
  const random = randomFrom(7);
  const pixels = Buffer.alloc(width * height * 3);
  const forward = unit(minus(camera.target, camera.position));
  const right = unit(cross([0, 1, 0], forward));
  const up = cross(forward, right);
  const scale = Math.tan((camera.angle * Math.PI) / 360);
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const sum = [0, 0, 0];
      for (let sample = 0; sample < samples; sample++) {
        const across = ((2 * (x + random())) / width - 1) * scale * (width / height);
        const above = (1 - (2 * (y + random())) / height) * scale;
        const aim = plus(forward, plus(times(right, across), times(up, above)));
        // A wide lens keeps only the person sharp, who sits in front of all this.
        const [radius, angle] = [camera.lens * Math.sqrt(random()), 2 * Math.PI * random()];
        const shift = plus(times(right, radius * Math.cos(angle)), times(up, radius * Math.sin(angle)));
        const direction = unit(minus(times(aim, camera.focus), shift));
        const light = follow(tree, lights, ambient, plus(camera.position, shift), direction, random);
        for (let c = 0; c < 3; c++) sum[c] += Math.min(light[c], 6);
      }
      for (let c = 0; c < 3; c++) {
        pixels[(y * width + x) * 3 + c] = 255 * toned((sum[c] / samples) * camera.exposure);
      }
    }
  }
  return pixels;
}

/** Film's answer to light: soft in the highlights. */
function toned(light) {
  const film = (light * (2.51 * light + 0.03)) / (light * (2.43 * light + 0.59) + 0.14);
  return Math.min(1, Math.max(0, film)) ** (1 / 2.2);
}

const BOUNCES = 3;

function follow(tree, lights, ambient, origin, direction, random) {
  const sum = [0, 0, 0];
  let weight = [1, 1, 1];
  for (let bounce = 0; bounce < BOUNCES; bounce++) {
    const hit = nearest(tree, origin, direction, Infinity);
    if (!hit) break;
    const { thing } = hit;
    const place = plus(origin, times(direction, hit.distance));
    if (thing.glow) {
      // Whatever glows is also among the lights, which are asked below.
      if (bounce === 0) add(sum, weight, thing.glow(place));
      return sum;
    }
    const normal = normalOf(hit, origin, direction);
    const colour = thing.colour(place, normal);
    weight = weight.map((part, c) => part * colour[c]);
    const start = plus(place, times(normal, 1e-3));

    // What the eye sees itself gets every light; for the rest one of them is enough.
    const asked = bounce ? [lights[Math.floor(random() * lights.length)]] : lights;
    for (const light of asked) {
      const to = minus(light.sample(random), start);
      const distance = Math.hypot(...to);
      const toLight = times(to, 1 / distance);
      const facing = dot(normal, toLight);
      const power = facing > 0 ? light.power(toLight) * facing : 0;
      if (power > 0 && !nearest(tree, start, toLight, distance - 0.05, true)) {
        const share = lights.length / asked.length;
        add(sum, weight, times(light.colour, (power * share) / (Math.PI * Math.max(0.05, distance ** 2))));
      }
    }
    if (bounce === BOUNCES - 1) add(sum, weight, ambient);
    origin = start;
    direction = unit(plus(normal, ball(random)));
  }
  return sum;
}

function add(sum, weight, light) {
  for (let c = 0; c < 3; c++) sum[c] += weight[c] * light[c];
}

/** A point on the unit ball. */
function ball(random) {
  const z = 2 * random() - 1;
  const angle = 2 * Math.PI * random();
  const r = Math.sqrt(1 - z * z);
  return [r * Math.cos(angle), r * Math.sin(angle), z * 0.999];
}

/** The way from the room into the thing's own space, where it is a cube or a ball around 0, and its bounds. */
function placed({ at, size, turn = [0, 0, 0] }) {
  const [a, b, c] = turn;
  const [sa, ca, sb, cb, sc, cc] = [a, b, c].flatMap((angle) => [Math.sin(angle), Math.cos(angle)]);
  // The columns are the thing's own axes.
  const axes = [
    [cb * cc, sa * sb * cc + ca * sc, -ca * sb * cc + sa * sc],
    [-cb * sc, -sa * sb * sc + ca * cc, ca * sb * sc + sa * cc],
    [sb, -sa * cb, ca * cb],
  ];
  const reach = [0, 1, 2].map((i) => axes.reduce((sum, axis, j) => sum + Math.abs(axis[i]) * size[j], 0));
  return {
    rows: axes.map((axis, j) => times(axis, 1 / size[j])),
    low: minus(at, reach),
    high: plus(at, reach),
  };
}

function normalOf({ thing, distance }, origin, direction) {
  const from = minus(plus(origin, times(direction, distance)), thing.at);
  const local = thing.rows.map((row) => dot(row, from));
  let own = local;
  if (!thing.isBall) {
    const side = local.map(Math.abs).indexOf(Math.max(...local.map(Math.abs)));
    own = local.map((part, i) => (i === side ? Math.sign(part) : 0));
  }
  const normal = unit([0, 1, 2].map((i) => own.reduce((sum, part, j) => sum + part * thing.rows[j][i], 0)));
  return dot(normal, direction) > 0 ? times(normal, -1) : normal;
}

/** Boxes within boxes, so that each ray asks only few things. */
function treeOf(things) {
  const low = [0, 1, 2].map((i) => Math.min(...things.map((thing) => thing.low[i])));
  const high = [0, 1, 2].map((i) => Math.max(...things.map((thing) => thing.high[i])));
  if (things.length <= 3) {
    return { low, high, things };
  }
  const spread = minus(high, low);
  const axis = spread.indexOf(Math.max(...spread));
  const sorted = [...things].sort((a, b) => a.at[axis] - b.at[axis]);
  const half = sorted.length >> 1;
  return { low, high, parts: [treeOf(sorted.slice(0, half)), treeOf(sorted.slice(half))] };
}

/** With `any`, the first thing in the way will do, and what glows isn't in the way. */
function nearest(tree, origin, direction, limit, any = false) {
  const [ox, oy, oz] = origin;
  const [ix, iy, iz] = [1 / direction[0], 1 / direction[1], 1 / direction[2]];
  const waiting = [tree];
  let found;
  while (waiting.length) {
    const { low, high, parts, things } = waiting.pop();
    const x1 = (low[0] - ox) * ix,
      x2 = (high[0] - ox) * ix;
    const y1 = (low[1] - oy) * iy,
      y2 = (high[1] - oy) * iy;
    const z1 = (low[2] - oz) * iz,
      z2 = (high[2] - oz) * iz;
    const enter = Math.max(Math.min(x1, x2), Math.min(y1, y2), Math.min(z1, z2), 0);
    const leave = Math.min(Math.max(x1, x2), Math.max(y1, y2), Math.max(z1, z2), limit);
    if (enter > leave) continue;
    if (parts) {
      waiting.push(parts[0], parts[1]);
      continue;
    }
    for (const thing of things) {
      if (any && thing.glow) continue;
      const distance = meet(thing, origin, direction);
      if (distance > 1e-4 && distance < limit) {
        limit = distance;
        found = { thing, distance };
        if (any) return found;
      }
    }
  }
  return found;
}

/** Written out, since nearly all the time is spent here. */
function meet({ rows: [r, s, t], at: [x, y, z], isBall }, [ox, oy, oz], [dx, dy, dz]) {
  const [px, py, pz] = [ox - x, oy - y, oz - z];
  const o0 = r[0] * px + r[1] * py + r[2] * pz;
  const o1 = s[0] * px + s[1] * py + s[2] * pz;
  const o2 = t[0] * px + t[1] * py + t[2] * pz;
  const d0 = r[0] * dx + r[1] * dy + r[2] * dz;
  const d1 = s[0] * dx + s[1] * dy + s[2] * dz;
  const d2 = t[0] * dx + t[1] * dy + t[2] * dz;
  let enter;
  let leave;
  if (isBall) {
    const a = d0 * d0 + d1 * d1 + d2 * d2;
    const b = o0 * d0 + o1 * d1 + o2 * d2;
    const root = b * b - a * (o0 * o0 + o1 * o1 + o2 * o2 - 1);
    if (root < 0) return Infinity;
    enter = (-b - Math.sqrt(root)) / a;
    leave = (-b + Math.sqrt(root)) / a;
  } else {
    const [a0, b0] = [(-1 - o0) / d0, (1 - o0) / d0];
    const [a1, b1] = [(-1 - o1) / d1, (1 - o1) / d1];
    const [a2, b2] = [(-1 - o2) / d2, (1 - o2) / d2];
    enter = Math.max(Math.min(a0, b0), Math.min(a1, b1), Math.min(a2, b2));
    leave = Math.min(Math.max(a0, b0), Math.max(a1, b1), Math.max(a2, b2));
    if (enter > leave) return Infinity;
  }
  return enter > 1e-4 ? enter : leave;
}

/** The same numbers each time, so that a picture can be drawn again. */
export function randomFrom(seed) {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296;
  };
}

const plus = (a, b) => [a[0] + b[0], a[1] + b[1], a[2] + b[2]];
const minus = (a, b) => [a[0] - b[0], a[1] - b[1], a[2] - b[2]];
const times = (a, factor) => [a[0] * factor, a[1] * factor, a[2] * factor];
const dot = (a, b) => a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
const unit = (a) => times(a, 1 / Math.hypot(a[0], a[1], a[2]));
const cross = (a, b) => [a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]];
