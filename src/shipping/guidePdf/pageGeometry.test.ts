/*
 * Checks the page calculations with plain numbers, without drawing a PDF. The cases follow a
 * label's way: finding it on the carrier's page, choosing its slot, and scaling and turning it to
 * fit. The last test covers the sheet that joins two pages.
 */
import { degrees } from "pdf-lib";
import { expect, test } from "vitest";
import { computeGuidePlacement, getLabelSlot, planGuideLabelCrop, planTccGuideSheet } from "./pageGeometry";

// On letter paper the label is 0.62 × 612 = 379.44 high, so its lower edge is at 792 − 379.44 =
// 412.56, and 0.008 × 612 = 4.896 is trimmed from each side. The small sheet is exactly at the
// smallest width and height that count as a sheet. An angle of 44 rounds to no turn.
test.each([
  { text: "letter", size: [612, 792], crop: [4.896, 607.104, 412.56, 792], turn: 90 },
  { text: "A4", size: [595.28, 841.89], crop: [4.76224, 590.51776, 472.8164, 841.89], turn: 90 },
  { text: "letter, stored on its side", size: [792, 612], angle: 90, crop: [4.896, 607.104, 412.56, 792], turn: 90 },
  { text: "a small sheet", size: [500, 700], crop: [4, 496, 390, 700], turn: 90 },
  { text: "a label", size: [288, 432], crop: [0, 288, 0, 432], turn: 0 },
  { text: "a label, turned by a little", size: [288, 432], angle: 44, crop: [0, 288, 0, 432], turn: 0 },
  { text: "a broad label", size: [792, 612], crop: [0, 792, 0, 612], turn: 90 },
  { text: "a broad label, stored upright", size: [612, 792], angle: -90, crop: [0, 792, 0, 612], turn: 90 },
])("the label on $text is found", ({ size: [width = 0, height = 0], angle = 0, crop, turn }) => {
  const page = {
    getSize: () => ({ width, height }),
    getCropBox: () => ({ x: 0, y: 0, width, height }),
    getRotation: () => degrees(angle),
  };
  const { labelCropBox: found, labelRotation } = planGuideLabelCrop(page);
  const sides = [found.left, found.right, found.bottom, found.top];
  for (const [index, side] of sides.entries()) expect(side).toBeCloseTo(crop[index] as number, 4);
  expect(labelRotation).toBe(turn);
});

test("four labels fill a page", () => {
  const size = { width: 284, height: 374 };
  // A slot is (612 − 36 − 8) / 2 = 284 wide and (792 − 36 − 8) / 2 = 374 high.
  expect([0, 1, 2, 3].map(getLabelSlot)).toEqual([
    { x: 18, y: 400, ...size },
    { x: 310, y: 400, ...size },
    { x: 18, y: 18, ...size },
    { x: 310, y: 18, ...size },
  ]);
});

// Turning happens around the page's own lower left corner, so the origin has to move. At 90° the
// page reaches 100 to the left of it, hence 10 + 100 = 110.
test.each([
  { rotation: 0, width: 100, height: 200, origin: [10, 20] },
  { rotation: 90, width: 200, height: 100, origin: [110, 20] },
  { rotation: 180, width: 100, height: 200, origin: [110, 220] },
  { rotation: 270, width: 200, height: 100, origin: [10, 220] },
] as const)("a page that is turned by $rotation° fills its place", ({ rotation, width, height, origin }) => {
  const slot = { x: 10, y: 20, width: 100, height: 200 };
  const { x, y, xScale, shown } = computeGuidePlacement({ width, height }, rotation, slot);
  expect([x, y]).toEqual(origin);
  expect(xScale).toBe(1);
  expect(shown).toEqual(slot);
});

test("the upper parts of a guide's two pages fill one sheet", () => {
  const letter = { width: 612, height: 792 };
  const [first, second] = planTccGuideSheet(letter, letter);
  expect(first?.cropBox).toEqual({ left: 0, right: 612, bottom: 396, top: 792 });
  expect(second?.cropBox.bottom).toBeCloseTo(380.16);
  // The parts are 396 and 411.84 high, and 746 remains after margins and gap: 746 / 807.84 ≈
  // 0.9235. Height is the limit here, so the sides keep more than the margin of 18.
  expect(first?.placement.xScale).toBeCloseTo(0.92349, 4);
  for (const [part, y, top] of [
    [first, 408.314, 774],
    [second, 18, 398.314],
  ] as const) {
    const { shown } = part?.placement ?? {};
    expect(shown).toMatchObject({ x: expect.closeTo(23.424, 2), width: expect.closeTo(565.152, 2) });
    expect(shown?.y).toBeCloseTo(y, 2);
    expect((shown?.y ?? 0) + (shown?.height ?? 0)).toBeCloseTo(top, 2);
  }
});
