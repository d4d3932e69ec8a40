/*
 * Checks how given values become a valid layer, how finger moves change that layer, and how text
 * breaks into lines. The normalizer and gesture tables name only the fields that should differ and
 * spread them over a base layer, so a field that changes unexpectedly fails the test too.
 */
import { expect, test } from "vitest";
import { wrapPhotoText } from "./drawProductPhotoText";
import { applyWatermarkGesture, type Point } from "./layerPlacement";
import { normalizeProductPhotoText } from "./productPhotoText";

/**
 * On the frame of 300 by 300 pixels used below, its centre lies at 150, 150.
 */
const plain = normalizeProductPhotoText();

test("a new text is white, in the middle, and says so", () => {
  expect(plain).toEqual({
    text: "Texto",
    fontFamily: "montserrat",
    color: "#ffffff",
    textSize: 36,
    rotation: 0,
    offsetXPercent: 50,
    offsetYPercent: 50,
  });
});

// An empty size counts as zero and rises to the minimum of 10, whereas "left" is no number and
// gives the default of 50. A rotation of 360 stays, but 720 wraps to 0.
test.each([
  [
    { text: "", color: "#ABCDEF", fontFamily: "mono" },
    { text: "", color: "#ABCDEF", fontFamily: "mono" },
  ],
  [{ text: "x".repeat(81), color: "red", fontFamily: "arial" }, { text: "x".repeat(80) }],
  [
    { textSize: 200, offsetXPercent: -4, offsetYPercent: "120" },
    { textSize: 72, offsetXPercent: 0, offsetYPercent: 100 },
  ],
  [{ textSize: "", offsetXPercent: "left" }, { textSize: 10 }],
  [{ rotation: -90 }, { rotation: 270 }],
  [{ rotation: 360 }, { rotation: 360 }],
  [{ rotation: 720 }, { rotation: 0 }],
])("%j becomes %j", (given, kept) => {
  expect(normalizeProductPhotoText(given)).toEqual({ ...plain, ...kept });
});

const at = (...places: [x: number, y: number][]): Point[] => places.map(([x, y]) => ({ x, y }));
test.each([
  {
    what: "one finger moves it",
    before: at([10, 10]),
    after: at([40, 4]),
    moved: { offsetXPercent: 60, offsetYPercent: 48 },
  },
  { what: "it stays on the photo", before: at([10, 10]), after: at([400, 10]), moved: { offsetXPercent: 100 } },
  {
    what: "two fingers scale it around their middle",
    before: at([100, 100], [100, 200]),
    after: at([100, 50], [100, 250]),
    moved: { textSize: 72, offsetXPercent: 66.7 },
  },
  {
    what: "two fingers turn it, the short way round",
    before: at([50, 151], [250, 149]),
    after: at([50, 149], [250, 151]),
    moved: { rotation: 1.1 },
  },
  {
    what: "fingers side by side turn it and leave its size",
    before: at([150, 150], [157, 150]),
    after: at([150, 150], [150, 250]),
    moved: { rotation: 90, offsetYPercent: 65.5 },
  },
])("$what", ({ before, after, moved }) => {
  expect(applyWatermarkGesture(plain, { before, after, width: 300, height: 300 })).toEqual({ ...plain, ...moved });
});

// The scale is the new distance over 100. At 400 it is 4, so 22 would become 88 and 24 would
// become 96, and both stop at their maximum.
test.each([
  { spread: 200, grown: { textSize: 44, imageSizePercent: 48 } },
  { spread: 400, grown: { textSize: 72, imageSizePercent: 70 } },
  { spread: 20, grown: { textSize: 10, imageSizePercent: 8 } },
])("fingers that go from 100 to $spread pixels apart give $grown", ({ spread, grown }) => {
  const mark = { ...plain, textSize: 22, imageSizePercent: 24 };
  const move = { before: at([100, 150], [200, 150]), after: at([150 - spread / 2, 150], [150 + spread / 2, 150]) };
  expect(applyWatermarkGesture(mark, { ...move, width: 300, height: 300 })).toEqual({ ...mark, ...grown });
});

// After a long word is cut, its rest stays open for the next word: "ina pan" has 7 characters and
// fits into 8, but "inario pan" has 10 and doesn't.
test.each([
  ["Pan de  queso", ["Pan de", "queso"]],
  ["Extraordinario pan", ["Extraord", "inario", "pan"]],
  ["Extraordina pan", ["Extraord", "ina pan"]],
  ["  ", []],
])("%j is written in the lines %j", (text, lines) => {
  expect(wrapPhotoText(text, 8, (part) => part.length)).toEqual(lines);
});
