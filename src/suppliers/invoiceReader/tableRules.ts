import type { Pixels } from "./whitePage";

const INK = 176;
/** Of the page's longer side. Longer than any letter's stroke, and shorter than a cell. */
const SHORTEST_RULE = 1 / 25;
/** What is thicker is the ground of a table's head, with white letters on it. */
const THICKEST_RULE = 1 / 225;

interface Direction {
  lines: number;
  length: number;
  /** How far the next pixel of a line is, and the next line. */
  step: number;
  stride: number;
  shortest: number;
  thickest: number;
}

/** Wipes the lines between a table's cells out: the engine takes a digit beside one for a part of it. */
export function eraseTableRules({ data, width, height }: Pixels): void {
  const ink = new Uint8Array(width * height);
  for (let pixel = 0; pixel < ink.length; pixel += 1) ink[pixel] = (data[4 * pixel] ?? 0) < INK ? 1 : 0;
  const erase = (pixel: number) => data.fill(255, 4 * pixel, 4 * pixel + 3);
  const side = Math.max(width, height);
  const rule = { shortest: side * SHORTEST_RULE, thickest: Math.round(side * THICKEST_RULE) };
  eraseAlong(ink, { ...rule, lines: height, length: width, step: 1, stride: width }, erase);
  eraseAlong(ink, { ...rule, lines: width, length: height, step: width, stride: 1 }, erase);
}

function eraseAlong(ink: Uint8Array, direction: Direction, erase: (pixel: number) => void): void {
  const { lines, length, step, stride, shortest } = direction;
  for (let line = 0; line < lines; line += 1) {
    let start = 0;
    for (let place = 0; place <= length; place += 1) {
      if (place < length && ink[line * stride + place * step]) continue;
      if (place - start >= shortest && isThin(ink, direction, line, start, place)) {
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
function isThin(ink: Uint8Array, direction: Direction, line: number, start: number, end: number): boolean {
  const { step, stride, thickest } = direction;
  return [line - thickest, line + thickest].every((beside) => {
    let covered = 0;
    for (let place = start; place < end; place += 1) covered += ink[beside * stride + place * step] ?? 0;
    return covered < (end - start) / 2;
  });
}
