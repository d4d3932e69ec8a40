import type { Pixels } from "../../core/documents/whitePage";
import type { SlicedWork } from "../../core/runtime/slices";

/** Pixels darker than this count as ink. The value is high because thin lines are pale in a photo. */
const INK = 225;
/**
 * The shortest line that is erased, as a fraction of the page's longer side. It is longer than any stroke of a letter
 * and shorter than a cell.
 */
const SHORTEST_RULE = 1 / 25;
/** The thickest line that is erased. Anything thicker is the dark background of a header with white letters. */
const THICKEST_RULE = 1 / 225;
/** The part of a line that has to be thin. The rest may cross other lines or touch letters. */
const THIN_SHARE = 0.8;

/** The direction in which lines are searched: along the rows of pixels, or along the columns. */
interface Direction {
  lines: number;
  length: number;
  /** The distance in the array to the next pixel of a line. `stride` is the distance to the next line. */
  step: number;
  stride: number;
}

/**
 * Erases the lines between the cells of a table, because the recognition engine reads a digit beside one as a part of
 * it.
 */
export function* eraseTableRules({ data, width, height }: Pixels): SlicedWork<void> {
  const ink = new Uint8Array(width * height);
  for (let pixel = 0; pixel < ink.length; pixel += 1) ink[pixel] = (data[4 * pixel] ?? 0) < INK ? 1 : 0;
  const side = Math.max(width, height);
  const directions = [
    { lines: height, length: width, step: 1, stride: width },
    { lines: width, length: height, step: width, stride: 1 },
  ];
  for (const direction of directions) {
    for (let line = 1; line < direction.lines - 1; line += 1) {
      for (const path of listPaths(ink, direction, line)) {
        if (path.length < side * SHORTEST_RULE) continue;
        const parts = path.map((pixel) => listAcross(ink, direction.stride, pixel, side * THICKEST_RULE));
        if (parts.filter((part) => part.length > 0).length < THIN_SHARE * path.length) continue;
        for (const pixel of parts.flat()) {
          data.fill(255, 4 * pixel, 4 * pixel + 3);
          ink[pixel] = 0;
        }
      }
      yield;
    }
  }
}

/** Lists the strokes of ink that begin in this line of pixels, each as far as it continues. */
function* listPaths(ink: Uint8Array, direction: Direction, line: number): Generator<number[]> {
  const { length, step, stride } = direction;
  for (let place = 0; place < length; place += 1) {
    const pixel = line * stride + place * step;
    const before = pixel - step;
    const isBegun = place > 0 && (ink[before] || ink[before - stride] || ink[before + stride]);
    if (ink[pixel] && !isBegun) yield followInk(ink, direction, line, place);
  }
}

/** Follows a stroke of ink. On photos a line isn't perfectly straight, so it may move by one pixel at each step. */
function followInk(ink: Uint8Array, direction: Direction, line: number, place: number): number[] {
  const { lines, length, step, stride } = direction;
  const path: number[] = [];
  let current = line;
  for (let next = place; next < length; next += 1) {
    const pixel = current * stride + next * step;
    if (!ink[pixel]) {
      if (current > 1 && ink[pixel - stride]) current -= 1;
      else if (current < lines - 2 && ink[pixel + stride]) current += 1;
      else break;
    }
    path.push(current * stride + next * step);
  }
  return path;
}

/**
 * Lists the pixels across the line, including its soft edges. Returns none when the ink continues, because something
 * else touches the line there.
 */
function listAcross(ink: Uint8Array, stride: number, middle: number, thickest: number): number[] {
  let [first, last] = [middle, middle];
  while (ink[first] && middle - first <= thickest * stride) first -= stride;
  while (ink[last] && last - middle <= thickest * stride) last += stride;
  if (last - first > (thickest + 2) * stride) return [];
  const across: number[] = [];
  for (let pixel = first; pixel <= last; pixel += stride) across.push(pixel);
  return across;
}
