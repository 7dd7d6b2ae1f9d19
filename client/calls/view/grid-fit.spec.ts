/*
 * Checks the choice of grid with a table of areas and wanted tiles, including areas too small for
 * a full tile and limits on one axis.
 */
import { describe, expect, it } from 'vitest';

import { GridFitLimit, determineTilesPerPage } from './grid-fit';

describe('determineTilesPerPage', () => {
  it.each<[size: string, wanted: number, grid: string, tile: string, limit?: GridFitLimit]>([
    ['1280 × 600', 1, '1 × 1', '1066 × 600'],
    ['1280 × 600', 2, '2 × 1', '634 × 600'],
    ['1280 × 600', 5, '3 × 2', '418 × 294'],
    ['1280 × 600', 7, '4 × 2', '311 × 294'],
    ['1280 × 600', 30, '6 × 5', '195 × 110'],
    ['800 × 450', 4, '2 × 2', '389 × 219'],
    ['300 × 200', 3, '2 × 1', '144 × 144'],
    ['200 × 100', 3, '1 × 1', '104 × 100'],
    ['0 × 0', 3, '1 × 1', '0 × 0'],
    ['1000 × 140', 6, '6 × 1', '156 × 140', { maxRows: 1 }],
    ['180 × 700', 6, '1 × 6', '180 × 106', { maxCols: 1 }],
  ])('%s with %i tiles has %s of %s', (size, wanted, grid, tile, limit) => {
    // In 1280 × 600, two columns share 1268 pixels beside the gap, so each tile is 634 wide.
    const [width = 0, height = 0] = size.split(' × ').map(Number);
    const fit = determineTilesPerPage(width, height, wanted, limit);
    expect(`${fit.cols} × ${fit.rows}`).toBe(grid);
    expect(`${fit.tileWidth} × ${fit.tileHeight}`).toBe(tile);
    // Holds for the fallback too: 200 × 100 has capacity 1, so one of three fits.
    expect(fit.tilesThatFit).toBe(Math.min(wanted, fit.capacity));
  });
});
