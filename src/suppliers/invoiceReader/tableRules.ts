import type { Pixels } from "./whitePage";

const INK = 176;
/** Longer than any letter's stroke, shorter than a cell. In pixels of a page that is large enough to read. */
const SHORTEST_RULE = 70;
/** What is thicker is the ground of a table's head, with white letters on it. */
const THICKEST_RULE = 8;

interface Direction {
  lines: number;
  length: number;
  /** How far the next pixel of a line is, and the next line. */
  step: number;
  stride: number;
}

/** Wipes the lines between a table's cells out: the engine takes a digit beside one for a part of it. */
export function eraseTableRules({ data, width, height }: Pixels): void {
  const ink = Uint8Array.from({ length: width * height }, (_, pixel) => ((data[4 * pixel] ?? 0) < INK ? 1 : 0));
  const erase = (pixel: number) => data.fill(255, 4 * pixel, 4 * pixel + 3);
  eraseAlong(ink, { lines: height, length: width, step: 1, stride: width }, erase);
  eraseAlong(ink, { lines: width, length: height, step: width, stride: 1 }, erase);
}

function eraseAlong(ink: Uint8Array, direction: Direction, erase: (pixel: number) => void): void {
  const { lines, length, step, stride } = direction;
  for (let line = 0; line < lines; line += 1) {
    let start = 0;
    for (let place = 0; place <= length; place += 1) {
      if (place < length && ink[line * stride + place * step]) continue;
      if (place - start >= SHORTEST_RULE && isThin(ink, direction, line, start, place)) {
        // Its soft edges lie on both sides.
        for (let beside = Math.max(0, line - 1); beside <= Math.min(lines - 1, line + 1); beside += 1) {
          for (let wiped = start; wiped < place; wiped += 1) erase(beside * stride + wiped * step);
        }
      }
      start = place + 1;
    }
  }
}

/** Whether there is paper on both sides. */
function isThin(ink: Uint8Array, { step, stride }: Direction, line: number, start: number, end: number): boolean {
  return [line - THICKEST_RULE, line + THICKEST_RULE].every((beside) => {
    let covered = 0;
    for (let place = start; place < end; place += 1) covered += ink[beside * stride + place * step] ?? 0;
    return covered < (end - start) / 2;
  });
}
