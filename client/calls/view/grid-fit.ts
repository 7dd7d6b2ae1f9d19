/** The distance between two tiles, in pixels. */
const GRID_GAP = 12;

const SMALLEST_SIDE = 104;
const WIDEST = 16 / 9;

/** How many tiles a grid shows on one page, and how big. Sizes are whole pixels. */
export interface GridFit {
  readonly cols: number;
  readonly rows: number;
  /** The number of tiles on one page. */
  readonly capacity: number;
  readonly tileWidth: number;
  readonly tileHeight: number;
  /** The number of wanted tiles that have room. */
  readonly tilesThatFit: number;
}

export interface GridFitLimit {
  readonly maxCols?: number;
  readonly maxRows?: number;
}

/**
 * Finds the columns and rows that show most of the wanted tiles, and those as big as possible. A tile is never taller
 * than wide and never wider than 16:9.
 */
export function determineTilesPerPage(
  width: number,
  height: number,
  wanted: number,
  { maxCols = Infinity, maxRows = Infinity }: GridFitLimit = {},
): GridFit {
  const mostCols = Math.min(maxCols, mostAlong(width));
  const mostRows = Math.min(maxRows, mostAlong(height));
  let best: GridFit | undefined;
  for (let cols = 1; cols <= mostCols; cols++) {
    for (let rows = 1; rows <= mostRows; rows++) {
      const candidate = fitOf(cols, rows, width, height, wanted);
      if (Math.min(candidate.tileWidth, candidate.tileHeight) >= SMALLEST_SIDE && isBetter(candidate, best)) {
        best = candidate;
      }
    }
  }
  return (
    best ?? {
      cols: 1,
      rows: 1,
      capacity: 1,
      tileWidth: clampSide(width),
      tileHeight: clampSide(height),
      tilesThatFit: 1,
    }
  );
}

const mostAlong = (length: number) =>
  Math.max(1, Math.floor((length + GRID_GAP) / (SMALLEST_SIDE + GRID_GAP)));

const clampSide = (length: number) => Math.max(0, Math.min(Math.floor(length), SMALLEST_SIDE));

function fitOf(cols: number, rows: number, width: number, height: number, wanted: number): GridFit {
  const cellWidth = Math.floor((width - GRID_GAP * (cols - 1)) / cols);
  const cellHeight = Math.floor((height - GRID_GAP * (rows - 1)) / rows);
  const tileHeight = Math.min(cellHeight, cellWidth);
  const tileWidth = Math.min(cellWidth, Math.floor(tileHeight * WIDEST));
  const capacity = cols * rows;
  return { cols, rows, capacity, tileWidth, tileHeight, tilesThatFit: Math.min(capacity, wanted) };
}

/** Whether a grid is better than the best one so far. Of equally good ones the first stays, which has fewer columns. */
function isBetter(candidate: GridFit, best: GridFit | undefined): boolean {
  if (!best || candidate.tilesThatFit !== best.tilesThatFit) {
    return !best || candidate.tilesThatFit > best.tilesThatFit;
  }
  return candidate.tileWidth * candidate.tileHeight > best.tileWidth * best.tileHeight;
}
