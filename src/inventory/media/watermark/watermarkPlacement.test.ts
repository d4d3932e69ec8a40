/*
 * Checks which layers of a watermark are drawn over a photo, and where their centres lie. The
 * settings go in as a store would hold them, so the normalizing of stored values is exercised too.
 */
import { expect, test } from "vitest";
import {
  getVisibleWatermarkLayers,
  getWatermarkPosition,
  needsWatermarkOverlay,
  releaseWatermarkLayer,
} from "./watermarkPlacement";
import { normalizeCatalogWatermarkLayer } from "./watermarkSettings";

const text = { text: "El Faro" };
// Where a case leaves out "needs", an overlay is expected exactly when something is drawn.
// Settings without a list of layers are themselves read as the single layer, and one of type
// "image" ignores its text.
test.each([
  { what: "a text", settings: { enabled: true, layers: [text] }, drawn: 1, needs: true },
  { what: "nothing written", settings: { enabled: true, layers: [{ text: " " }] }, drawn: 0, needs: false },
  { what: "a picture's layer without one", settings: { enabled: true, type: "image", ...text }, drawn: 0 },
  { what: "one layer of two", settings: { enabled: true, layers: [{ ...text, enabled: false }, text] }, drawn: 1 },
  { what: "a mark that is switched off", settings: { enabled: false, layers: [text] }, drawn: 0, needs: false },
  { what: "photos that carry it", settings: { enabled: true, embedded: true, layers: [text] }, drawn: 1, needs: false },
])("of $what, $drawn layers are drawn", ({ settings, drawn, needs = drawn > 0 }) => {
  const store = { catalogWatermark: settings };
  expect(getVisibleWatermarkLayers(store)).toHaveLength(drawn);
  expect(needsWatermarkOverlay(store)).toBe(needs);
});

// The margin is 600 / 30 = 20, so bottom-right gives x = 900 - 20 - 50 = 830 and y = 600 - 20 - 20
// = 560. The custom case uses the default offsets of 86 percent.
test.each([
  ["bottom-right", { x: 830, y: 560 }],
  ["top-center", { x: 450, y: 40 }],
  ["center-left", { x: 70, y: 300 }],
  ["center", { x: 450, y: 300 }],
  ["custom", { x: 774, y: 516 }],
])("a mark at %s stands within the photo's margin", (position, centre) => {
  const layer = normalizeCatalogWatermarkLayer({ position });
  const [photo, box] = [
    { width: 900, height: 600 },
    { width: 100, height: 40 },
  ];
  expect(getWatermarkPosition(layer, photo, box)).toEqual(centre);
  const released = releaseWatermarkLayer(layer, photo, box);
  expect(released.position).toBe("custom");
  const moved = getWatermarkPosition(released, photo);
  // Released offsets are rounded to one decimal, so the centre may shift slightly: 830 of 900
  // becomes 92.2 percent, which gives 829.8.
  expect(Math.hypot(moved.x - centre.x, moved.y - centre.y)).toBeLessThan(1);
});
