import { type Pixels, readLuma } from "../../core/documents/whitePage";
import type { SlicedWork } from "../../core/runtime/slices";

/**
 * The number of tiles along the longer side of a page. A letter is much smaller than a tile, and a shadow much larger.
 */
const TILES = 40;
/** The part of a tile's pixels that can be darker than its paper, because of letters and the lines of a table. */
const PAPER_FRACTION = 0.85;
/**
 * Fractions of the paper's brightness. Pixels above the first become white, and those below the second become black.
 */
const WHITE_FROM = 0.88;
const BLACK_TO = 0.4;

/**
 * Turns the page into dark letters on white, as if it had been lit evenly: each pixel is compared with the paper around
 * it. The edges of letters stay grey, because the recognition engine reads them better than hard edges.
 */
export function* correctShadowsAndContrast({ data, width, height }: Pixels): SlicedWork<void> {
  const luma = new Uint8ClampedArray(width * height);
  for (let y = 0; y < height; y += 1) {
    for (let pixel = y * width; pixel < (y + 1) * width; pixel += 1) luma[pixel] = readLuma(data, pixel);
    yield;
  }
  const paperOfRow = yield* measurePaper(luma, width, height);
  for (let y = 0; y < height; y += 1) {
    const paper = paperOfRow(y);
    for (let x = 0; x < width; x += 1) {
      const pixel = y * width + x;
      const share = (luma[pixel] ?? 0) / Math.max(1, paper[x] ?? 0);
      const shade = (255 * (share - BLACK_TO)) / (WHITE_FROM - BLACK_TO);
      for (let colour = 4 * pixel; colour < 4 * pixel + 3; colour += 1) data[colour] = shade;
    }
    yield;
  }
}

/**
 * Measures how bright the paper is along each row. The values change gradually between the centres of the tiles, so
 * that no tile's border shows.
 */
function* measurePaper(
  luma: Uint8ClampedArray,
  width: number,
  height: number,
): SlicedWork<(y: number) => Float32Array> {
  const size = Math.max(8, Math.ceil(Math.max(width, height) / TILES));
  const tiles: number[][] = [];
  for (let top = 0; top < height; top += size) {
    const row: number[] = [];
    for (let left = 0; left < width; left += size) row.push(measureTile(luma, width, { left, top, size }));
    tiles.push(row);
    yield;
  }
  const tileRows = takeMiddleOfNeighbours(tiles).map((row) =>
    Float32Array.from({ length: width }, (_, x) => readBetween(row, x / size - 0.5)),
  );
  return (y) => {
    const { first, second, share } = findBetween(tileRows.length, y / size - 0.5);
    const [above, below] = [tileRows[first], tileRows[second]];
    return Float32Array.from({ length: width }, (_, x) => mix(above?.[x] ?? 0, below?.[x] ?? 0, share));
  };
}

/**
 * Replaces each tile by the median of its surroundings, since a tile may lie in the dark header of a table and contain
 * no paper. A median keeps the edges of shadows where they are.
 */
function takeMiddleOfNeighbours(tiles: number[][]): number[][] {
  return tiles.map((row, y) =>
    row.map((_, x) => {
      const around = tiles.slice(Math.max(0, y - 2), y + 3).flatMap((near) => near.slice(Math.max(0, x - 2), x + 3));
      return around.sort((one, other) => one - other)[Math.floor(around.length / 2)] ?? 0;
    }),
  );
}

function measureTile(
  luma: Uint8ClampedArray,
  width: number,
  { left, top, size }: { left: number; top: number; size: number },
): number {
  const histogram = new Uint32Array(256);
  let total = 0;
  const right = Math.min(width, left + size);
  const bottom = Math.min(luma.length / width, top + size);
  for (let y = top; y < bottom; y += 1) {
    for (let pixel = y * width + left; pixel < y * width + right; pixel += 1) {
      const step = luma[pixel] ?? 0;
      histogram[step] = (histogram[step] ?? 0) + 1;
      total += 1;
    }
  }
  return histogramPercentileIndex(histogram, total, PAPER_FRACTION);
}

const mix = (first: number, second: number, share: number) => first + (second - first) * share;

function findBetween(count: number, place: number) {
  const inside = Math.min(count - 1, Math.max(0, place));
  const first = Math.floor(inside);
  return { first, second: Math.min(count - 1, first + 1), share: inside - first };
}

function readBetween(values: number[], place: number): number {
  const { first, second, share } = findBetween(values.length, place);
  return mix(values[first] ?? 0, values[second] ?? 0, share);
}

/** Returns the first value of the histogram at which the given fraction of all pixels is reached. */
function histogramPercentileIndex(histogram: ArrayLike<number>, total: number, fraction: number): number {
  const wanted = Math.max(1, Math.round(total * fraction));
  let sum = 0;
  for (let index = 0; index < histogram.length; index += 1) {
    sum += histogram[index] ?? 0;
    if (sum >= wanted) return index;
  }
  return 255;
}
