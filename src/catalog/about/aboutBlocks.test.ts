/*
 * Checks that stored blocks and older fields are read into the same kind of blocks, and that
 * uploaded addresses can replace photos in them.
 */
import { expect, test } from "vitest";
import { buildCatalogAboutBlocks, getAboutBlocksImageUrls, replaceAboutBlocksImageUrls } from "./aboutBlocks";

test("blocks that show nothing are left out, and the others keep their names", () => {
  // The blank first block is dropped, yet the second is still named after its stored place, 1. In
  // the third, url comes before images, so "b" leads and its repetition goes; the unknown frame
  // becomes square, and 90 rises to the least height, 180.
  const catalogAboutBlocks = [
    { type: "image", images: [" "] },
    { type: "text", text: "Hola" },
    { id: "x", type: "image", url: "b", images: ["a", "b"], frame: "circle", height: 90 },
  ];
  expect(buildCatalogAboutBlocks({ catalogAboutBlocks, catalogAboutDescription: "Antes" })).toEqual([
    { id: "about-block-1", type: "text", content: "Hola" },
    { id: "x", type: "image", src: "b", images: ["b", "a"], frame: "square", height: 180, alt: "" },
  ]);
});

test("an older store's photos and text are blocks too", () => {
  // The blank photo is removed before numbering, so "b" gets number 1, not 2.
  const store = { catalogAboutPhotos: ["a", "", "b"], catalogAboutDescription: "Hola", catalogAboutBlocks: [] };
  expect(buildCatalogAboutBlocks(store)).toMatchObject([
    { id: "about-photo-0", src: "a" },
    { id: "about-photo-1", src: "b" },
    { id: "about-text-main", content: "Hola" },
  ]);
});

test("a photo that got an address takes its place", () => {
  const blocks = buildCatalogAboutBlocks({ catalogAboutPhotos: ["a", "b"] });
  // Photos that the map doesn't contain stay as they are.
  const replaced = replaceAboutBlocksImageUrls(blocks, new Map([["b", "https://quorvi.test/b"]]));
  expect(getAboutBlocksImageUrls(replaced)).toEqual(["a", "https://quorvi.test/b"]);
  expect(replaced[1]).toMatchObject({ src: "https://quorvi.test/b" });
});
