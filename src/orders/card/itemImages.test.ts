/*
 * Pins down which pictures a sold line may show and in what order, how the line finds its product,
 * and how the picture's box is sized. The helpers are called directly, without drawing anything.
 */
import { expect, test } from "vitest";
import {
  findInventoryProductForItem,
  getOrderItemImageCandidates,
  getThumbnailEdgeLength,
  getThumbnailWidthRatio,
  pickImage,
} from "./itemImages";

/**
 * shirt.jpg is both the main picture and the first of the list, so the rows also show that a
 * repeated address is kept once.
 */
const shirt = {
  id: "shirt",
  name: "Camisa",
  image: "shirt.jpg",
  images: ["shirt.jpg", "back.jpg"],
  variants: [{ id: "r", name: "Roja", image: "red.jpg" }],
};

test.each([
  { what: "its variant's picture first", item: { variantName: " Roja " }, shown: ["red.jpg", "shirt.jpg", "back.jpg"] },
  { what: "its product's without a variant", item: {}, shown: ["shirt.jpg", "back.jpg"] },
  { what: "each address once", item: { image: "shirt.jpg " }, shown: ["shirt.jpg", "back.jpg"] },
])("a line shows $what", ({ item, shown }) => {
  expect(getOrderItemImageCandidates(item, shirt)).toEqual(shown);
});

test("a line whose product is gone shows what was stored with it, until nothing loads", () => {
  const item = { productId: "gone", productSnapshot: { image: "old.jpg", images: ["older.jpg"] } };
  expect(findInventoryProductForItem(item, [shirt])).toBeUndefined();
  const candidates = getOrderItemImageCandidates(item);
  // The snapshot's image is read before its images, so older.jpg follows once old.jpg has failed.
  expect(pickImage(candidates, ["old.jpg"])).toBe("older.jpg");
  expect(pickImage(candidates, candidates)).toBeUndefined();
});

test("a line finds its product by any of its references", () => {
  expect(findInventoryProductForItem({ productId: "gone", product: { id: " shirt " } }, [shirt])).toBe(shirt);
});

// 100 / 300 is about 0.33 and is lifted to 0.45, and 300 / 100 is 3 and is cut to 1. Without a
// size nothing is divided and the box stays square.
test.each([
  { naturalWidth: 100, naturalHeight: 300, ratio: 0.45 },
  { naturalWidth: 300, naturalHeight: 400, ratio: 0.75 },
  { naturalWidth: 300, naturalHeight: 100, ratio: 1 },
  { naturalWidth: 0, naturalHeight: 0, ratio: 1 },
])("a picture of $naturalWidth by $naturalHeight gets a box of $ratio", ({ ratio, ...picture }) => {
  expect(getThumbnailWidthRatio(picture)).toBe(ratio);
});

test("a thumbnail has one of a few sizes", () => {
  expect([3, 2, 7].map(getThumbnailEdgeLength)).toEqual([3, 2, 2.5]);
});
