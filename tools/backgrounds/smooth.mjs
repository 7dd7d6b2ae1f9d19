const REACH = 4;
const PASSES = 2;
/** Differences up to about this, of 255, are grain and not an edge. */
const GRAIN = 26;

/** Takes the grain out of a traced picture. Edges stay, since only similar neighbours are mixed. */
export function smooth(pixels, width, height) {
  let picture = pixels;
  for (let pass = 0; pass < PASSES; pass++) {
    const next = Buffer.alloc(picture.length);
    for (let y = 0; y < height; y++) {
      for (let x = 0; x < width; x++) {
        mix(picture, next, x, y, width, height);
      }
    }
    picture = next;
  }
  return picture;
}

function mix(from, to, x, y, width, height) {
  const at = 3 * (y * width + x);
  const sum = [0, 0, 0];
  let weights = 0;
  for (let row = Math.max(0, y - REACH); row <= Math.min(height - 1, y + REACH); row++) {
    for (let column = Math.max(0, x - REACH); column <= Math.min(width - 1, x + REACH); column++) {
      const other = 3 * (row * width + column);
      let difference = 0;
      for (let c = 0; c < 3; c++) difference += (from[other + c] - from[at + c]) ** 2;
      const distance = (row - y) ** 2 + (column - x) ** 2;
      const weight = Math.exp(-difference / (2 * GRAIN ** 2) - distance / (REACH * 2.5));
      weights += weight;
      for (let c = 0; c < 3; c++) sum[c] += weight * from[other + c];
    }
  }
  for (let c = 0; c < 3; c++) to[at + c] = Math.round(sum[c] / weights);
}
