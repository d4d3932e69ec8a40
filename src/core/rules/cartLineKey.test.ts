/*
 * Pins down which cart lines share a key, and so merge, and which stay apart.
 */
import { expect, test } from "vitest";
import { buildCartLineKey } from "./cartLineKey";

const engraving = { id: "o1", name: "Grabado", description: " Ana ", price: 5_000 };
const line = {
  id: "p1",
  variantId: "v1",
  scannedBarcode: "770",
  addonIds: ["b", "a"],
  customOptions: [{ name: "Cinta", customValue: 800 }, engraving],
};

test("equal lines merge, in whatever order their extras were chosen", () => {
  // There is no barcodeCode, so 770 comes from the scan. Cinta has no id, description or price, so
  // its name, an empty middle and 800 remain. Sorting puts Cinta before o1.
  expect(buildCartLineKey(line)).toBe("p1::v1::770::a|b::Cinta::800|o1:Ana:5000");
  const turned = { ...line, addonIds: ["a", "b"], customOptions: [...line.customOptions].reverse() };
  expect(buildCartLineKey(turned)).toBe(buildCartLineKey(line));
  expect(line.addonIds).toEqual(["b", "a"]);
  // Five parts, four of them empty, leave four separators.
  expect(buildCartLineKey({ id: "p1" })).toBe("p1::::::::");
});

test("another price of an extra and another weighing make another line", () => {
  const dearer = { ...line, customOptions: [{ ...engraving, price: 6_000 }] };
  const cheaper = { ...line, customOptions: [engraving] };
  expect(buildCartLineKey(dearer)).not.toBe(buildCartLineKey(cheaper));
  expect(buildCartLineKey({ id: "p1", weightSaleId: "w1" })).toBe("p1::::::::::w1");
});
