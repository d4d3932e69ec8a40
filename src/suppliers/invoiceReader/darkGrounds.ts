import type { Pixels } from "../../core/documents/whitePage";
import type { SlicedWork } from "../../core/runtime/slices";

const INK = 128;
/**
 * These are fractions of the page's longer side. A row of dark pixels this long is no letter, and a band this thick is
 * no line between cells. A dark background has both, above and below its letters.
 */
const SHORTEST_GROUND = 1 / 25;
const THINNEST_GROUND = 1 / 600;
const TALLEST_LETTER = 1 / 50;

/** Turns white letters on a dark background into dark letters on white. Many tables have such headings. */
export function* lightenDarkGrounds({ data, width, height }: Pixels): SlicedWork<void> {
  const side = Math.max(width, height);
  /**
   * For each column, `depth` counts the rows of dark background that end here, and `lastTurned` is the last row that
   * was inverted.
   */
  const depth = new Uint16Array(width);
  const lastTurned = new Int32Array(width).fill(-side);
  const turnColumn = (x: number, y: number) => {
    const last = lastTurned[x] ?? 0;
    const first = y - last <= side * TALLEST_LETTER ? last + 1 : y - (depth[x] ?? 1) + 1;
    for (let row = first; row <= y; row += 1) {
      const pixel = 4 * (row * width + x);
      for (let colour = pixel; colour < pixel + 3; colour += 1) data[colour] = 255 - (data[colour] ?? 0);
    }
    lastTurned[x] = y;
  };
  for (let y = 0; y < height; y += 1) {
    let start = 0;
    for (let x = 0; x <= width; x += 1) {
      if (x < width && (data[4 * (y * width + x)] ?? 0) < INK) continue;
      const isGround = x - start >= side * SHORTEST_GROUND;
      for (let place = start; place < x; place += 1) {
        depth[place] = isGround ? (depth[place] ?? 0) + 1 : 0;
        if ((depth[place] ?? 0) >= side * THINNEST_GROUND) turnColumn(place, y);
      }
      if (x < width) depth[x] = 0;
      start = x + 1;
    }
    yield;
  }
}
