/*
 * Checks the pure calculations behind zooming, swiping and spreading with plain numbers, without a
 * page.
 */
import { expect, test } from "vitest";
import { followFingers, isSpread, limitZoom, readTurn, WHOLE_PHOTO } from "./photoZoom";

test("an enlarged photo stays in reach, and snaps back when it is nearly whole", () => {
  // The reach is 1000 * (2 - 1) * 0.55 = 550 pixels either way.
  expect(limitZoom({ scale: 2, x: 900, y: -900 }, 1_000)).toEqual({ scale: 2, x: 550, y: -550 });
  expect(limitZoom({ scale: 9, x: 0, y: 0 }, 1_000).scale).toBe(4);
  expect(limitZoom({ scale: 1.02, x: 40, y: 0 }, 1_000)).toEqual(WHOLE_PHOTO);
});

test("two fingers scale a photo and take it along", () => {
  const [from, to] = [
    [
      { x: 0, y: 0 },
      { x: 100, y: 0 },
    ],
    [
      { x: 0, y: 10 },
      { x: 150, y: 10 },
    ],
  ];
  // The distance grows from 100 to 150, so the scale is 2 * 1.5 = 3. The middle moves by 25 and
  // 10.
  expect(followFingers({ scale: 2, x: 5, y: 5 }, from, to)).toEqual({ scale: 3, x: 30, y: 15 });
});

test.each([
  { x: -60, y: 10, step: 1 },
  { x: 60, y: 10, step: -1 },
  { x: 40, y: 0, step: 0 },
  { x: -60, y: 50, step: 0 },
])("a finger that goes by $x and $y turns by $step", ({ step, ...way }) => {
  // The last way is too steep, since 60 is less than 1.25 * 50 = 62.5.
  expect(readTurn(way, { leastPx: 44, slant: 1.25 })).toBe(step);
});

test("a photo is enlarged for fingers that clearly part", () => {
  expect([120, 128, 130].map((distance) => isSpread(100, distance))).toEqual([false, false, true]);
  // From 400 pixels, the ten percent outweigh the 28 pixels, so the limit is 440.
  expect([435, 445].map((distance) => isSpread(400, distance))).toEqual([false, true]);
});
