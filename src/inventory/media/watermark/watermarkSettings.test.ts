/*
 * Checks how stored watermark settings, whatever shape they have, become complete ones. Missing or
 * unusable values take a default, numbers are brought within their bounds, and the list of layers
 * is cut to two.
 */
import { expect, test } from "vitest";
import { normalizeCatalogWatermark } from "./watermarkSettings";

test("a store that never chose a mark has one that is switched off", () => {
  // This record has no watermark field at all, so everything is a default. The mark as a whole is
  // off, while its one layer counts as enabled and would show once the mark is switched on and
  // given a text.
  const { layers, ...settings } = normalizeCatalogWatermark({ id: "s1", name: "El Faro" });
  expect(settings).toMatchObject({ enabled: false, embedded: false, merchantEnabled: true, textSize: 22 });
  expect(layers).toEqual([expect.objectContaining({ enabled: true, text: "", position: "bottom-right" })]);
});

test.each([
  ["a number for a weight", { fontWeight: 700 }, { fontWeight: "700" }],
  ["a weight and a font that don't exist", { fontWeight: 650, fontFamily: "arial" }, { fontWeight: "800" }],
  [
    "numbers out of their bounds",
    { opacity: 1, textSize: 100, shadowBlur: -1 },
    { opacity: 0.9, textSize: 72, shadowBlur: 0 },
  ],
  ["halves", { outlineWidth: 1.5, opacity: 0.125 }, { outlineWidth: 2, opacity: 0.13 }],
  ["turns", { rotation: -90.04 }, { rotation: 270 }],
  ["a full turn", { rotation: 360 }, { rotation: 360 }],
  ["colours", { color: "rgb(255, 0, 0)", shadowColor: "red" }, { color: "#ff0000", shadowColor: "#000000" }],
  ["a text of several lines", { text: " El\n\tFaro " }, { text: "El Faro" }],
  ["an address that runs a script", { imageUrl: "javascript:alert(1)" }, { imageUrl: "" }],
  ["a picture under its older name", { image: "data:image/png;base64,AA" }, { imageUrl: "data:image/png;base64,AA" }],
])("reads %s", (_, stored, read) => {
  // Without a list of layers, the stored fields themselves become the first layer. The font is
  // checked in each case, which also covers the unknown "arial".
  const [layer] = normalizeCatalogWatermark({ catalogWatermark: { enabled: true, ...stored } }).layers;
  expect(layer).toMatchObject({ fontFamily: "montserrat", ...read });
});

test("the first two layers count, also one that is switched off", () => {
  // The list is cut before anyone looks at what is enabled, so C doesn't move up to replace A.
  const settings = { enabled: true, layers: [{ text: "A", enabled: false }, { text: "B" }, { text: "C" }] };
  const { layers, text } = normalizeCatalogWatermark({ settings: { catalogWatermark: settings } });
  expect(layers).toMatchObject([
    { text: "A", enabled: false },
    { text: "B", enabled: true },
  ]);
  // The settings repeat the fields of the first layer, even when that layer is switched off.
  expect(text).toBe("A");
});
