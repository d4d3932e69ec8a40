/*
 * Checks that what a detector reads becomes the code as printed, also where a leading zero has to
 * stay.
 */
import type { DetectedBarcode } from "barcode-detector/ponyfill";
import { expect, test } from "vitest";
import { getPrintedCode } from "./getPrintedCode";

// In the fifth row the padding goes first, and 012345000065 then shortens to 01234565 by losing
// its four inner zeros.
test.each<[DetectedBarcode["format"], string, string]>([
  ["ean_13", "7701234567897", "7701234567897"],
  ["ean_13", "0036000291452", "036000291452"],
  ["upc_a", "036000291452", "036000291452"],
  ["upc_e", "01234565", "01234565"],
  ["upc_e", "0012345000065", "01234565"],
  ["upc_e", "0012000003455", "01234505"],
  ["upc_e", "0012300000451", "01234531"],
  ["upc_e", "0012340000053", "01234543"],
  ["code_128", " 0036000291452 ", "0036000291452"],
])("a code of format %s read as %s is printed as %s", (format, rawValue, printed) => {
  expect(getPrintedCode({ format, rawValue })).toBe(printed);
});
