/*
 * Looks for photos that still lie in a product as text, in the product itself and in its variants,
 * add-ons and parts, under both `image` and `images`.
 */
import { expect, test } from "vitest";
import { hasInlineProductImage } from "./inlineImages";

const stored = "https://photos.quorvi.co/pan.png";
/**
 * The space in front and the capitals still match, as the pattern skips leading white space and
 * ignores case.
 */
const inline = " data:image/PNG;base64,iVBORw0KGgo=";

test.each([
  ["stored photos only", { image: stored, images: [stored], variants: [{ image: stored }] }, false],
  ["a drawing that isn't uploaded", { image: "data:image/svg+xml;base64,PHN2Zz4=" }, false],
  ["a photo among its others", { image: stored, images: [stored, inline] }, true],
  ["a photo of its second variant", { variants: [{}, { image: inline }] }, true],
  ["a photo among those of an add-on", { addons: [{ images: [inline] }] }, true],
  ["a photo of a part", { componentItems: [{ image: inline }] }, true],
])("a product with %s: photos to upload %s", (_, product, hasPhotos) => {
  expect(hasInlineProductImage(product)).toBe(hasPhotos);
});
