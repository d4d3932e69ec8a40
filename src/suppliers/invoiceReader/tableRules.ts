import type { Pixels } from "../../core/documents/whitePage";
import type { SlicedWork } from "../../core/runtime/slices";

/** Thin lines are pale in a photo. */
const INK = 225;
/** Of the page's longer side. Longer than any letter's stroke, and shorter than a cell. */
const SHORTEST_RULE = 1 / 25;
/** What is thicker is the ground of a table's head, with white letters on it. */
const THICKEST_RULE = 1 / 225;
/** The rest of a rule crosses others, or touches letters. */
const THIN_SHARE = 0.8;

/** Rows, or columns, of pixels. */
interface Direction {
  lines: number;
  length: number;
  /** How far the next pixel of a line is, and the next line. */
  step: number;
  stride: number;
}

/** Wipes the lines between a table's cells out: the engine takes a digit beside one for a part of it. */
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

/** The ink that begins in this line, as far as it goes on. */
function* listPaths(ink: Uint8Array, direction: Direction, line: number): Generator<number[]> {
  const { length, step, stride } = direction;
  for (let place = 0; place < length; place += 1) {
    const pixel = line * stride + place * step;
    const before = pixel - step;
    const isBegun = place > 0 && (ink[before] || ink[before - stride] || ink[before + stride]);
    if (ink[pixel] && !isBegun) yield followInk(ink, direction, line, place);
  }
}

/** On a photographed sheet no rule keeps to its row: it may leave it by one pixel at each step. */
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

/** The pixels across the rule, with its soft edges. None where the ink goes on and on: something else touches it there. */
function listAcross(ink: Uint8Array, stride: number, middle: number, thickest: number): number[] {
  let [first, last] = [middle, middle];
  while (ink[first] && middle - first <= thickest * stride) first -= stride;
  while (ink[last] && last - middle <= thickest * stride) last += stride;
  if (last - first > (thickest + 2) * stride) return [];
  const across: number[] = [];
  for (let pixel = first; pixel <= last; pixel += stride) across.push(pixel);
  return across;
}
