import { type Pixels, readLuma } from "./whitePage";

/** How many tiles the longer side of a page is cut into. A letter is much smaller than a tile, a shadow much larger. */
const TILES = 40;
/** So much of a tile is darker than its paper: letters, and the lines of a table. */
const PAPER_FRACTION = 0.85;
/** What is hardly darker than its paper becomes white, and what is half as bright becomes black. */
const WHITE_FROM = 0.88;
const BLACK_TO = 0.4;

/**
 * Letters on white, as if the light had been the same everywhere: each pixel is compared with the paper around it. In grey,
 * since the engine reads soft edges better than hard ones.
 */
export function correctShadowsAndContrast(pixels: Pixels): Uint8ClampedArray {
  const { data, width, height } = pixels;
  const paper = measurePaper(pixels);
  const corrected = new Uint8ClampedArray(data.length);
  for (let y = 0; y < height; y += 1) {
    const row = paper.rowAt(y);
    for (let x = 0; x < width; x += 1) {
      const pixel = y * width + x;
      const share = readLuma(data, pixel) / Math.max(1, row(x));
      corrected.fill(((share - BLACK_TO) / (WHITE_FROM - BLACK_TO)) * 255, 4 * pixel, 4 * pixel + 3);
      corrected[4 * pixel + 3] = 255;
    }
  }
  return corrected;
}

/** How bright the paper is at each place, between the middles of the tiles. */
function measurePaper({ data, width, height }: Pixels) {
  const size = Math.max(8, Math.ceil(Math.max(width, height) / TILES));
  const columns = Math.ceil(width / size);
  const rows = Math.ceil(height / size);
  const tiles = Float32Array.from({ length: columns * rows }, (_, tile) => {
    const left = (tile % columns) * size;
    const top = Math.floor(tile / columns) * size;
    const histogram = new Uint32Array(256);
    let total = 0;
    for (let y = top; y < Math.min(height, top + size); y += 1) {
      for (let x = left; x < Math.min(width, left + size); x += 1) {
        const luma = Math.round(readLuma(data, y * width + x));
        histogram[luma] = (histogram[luma] ?? 0) + 1;
        total += 1;
      }
    }
    return histogramPercentileIndex(histogram, total, PAPER_FRACTION);
  });
  const tileAt = (column: number, row: number) => tiles[row * columns + column] ?? 0;
  const place = (position: number, count: number) => {
    const middle = Math.min(count - 1, Math.max(0, position / size - 0.5));
    const first = Math.floor(middle);
    return { first, second: Math.min(count - 1, first + 1), share: middle - first };
  };
  const mix = (first: number, second: number, share: number) => first + (second - first) * share;
  return {
    rowAt(y: number) {
      const { first, second, share } = place(y, rows);
      const line = Float32Array.from({ length: columns }, (_, column) =>
        mix(tileAt(column, first), tileAt(column, second), share),
      );
      return (x: number) => {
        const between = place(x, columns);
        return mix(line[between.first] ?? 0, line[between.second] ?? 0, between.share);
      };
    },
  };
}

/** The first step at which so large a part of all is reached. */
export function histogramPercentileIndex(histogram: ArrayLike<number>, total: number, fraction: number): number {
  const wanted = Math.max(1, Math.round(total * fraction));
  let sum = 0;
  for (let index = 0; index < histogram.length; index += 1) {
    sum += histogram[index] ?? 0;
    if (sum >= wanted) return index;
  }
  return 255;
}
