/*
 * Checks how a picture's file name is built from an order, down to the two fallbacks.
 */
import { expect, test } from "vitest";
import { buildGuideImageFilename } from "./guideImage";

// "#" is a number but leaves no usable character, hence "pedido"; "guia" stands in when the order
// has no name at all.
test.each([
  [{ orderNumber: "Nº 1.234 / Ñandú", id: "o1" }, "guia-99envios-N-1-234-Nandu.png"],
  [{ shipping: { guideNumber: "240" }, id: "o1" }, "guia-99envios-240.png"],
  [{ orderNumber: "#" }, "guia-99envios-pedido.png"],
  [{}, "guia-99envios-guia.png"],
])("the picture of %j is called %s", (order, filename) => {
  expect(buildGuideImageFilename(order)).toBe(filename);
});
