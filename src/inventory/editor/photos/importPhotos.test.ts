/*
 * Checks how photos are taken over from another product: merging the lists, wording the result,
 * and copying the file records that lead to the small versions.
 */
import { expect, test } from "vitest";
import { getInventoryThumbnailUrl } from "../../../goods/model/productPhotos";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { adoptPhotoFiles, describeImportedPhotos, mergeImageLists } from "./importPhotos";

// The source holds B, C, an empty text and D. B and the empty text make up the two duplicates, so
// C and D are new. With a maximum of 3 there is room for C only; with 1 there is none, yet A and B
// both stay.
test.each([
  { maximum: 3, photos: ["A", "B", "C"], addedCount: 1, duplicateCount: 2, skippedCount: 1 },
  { maximum: 1, photos: ["A", "B"], addedCount: 0, duplicateCount: 2, skippedCount: 2 },
  { maximum: undefined, photos: ["A", "B", "C", "D"], addedCount: 2, duplicateCount: 2, skippedCount: 0 },
])("of four photos, $addedCount fit into $maximum", ({ maximum, ...merged }) => {
  expect(mergeImageLists(["A", "B"], ["B", " C", "", "D"], maximum)).toEqual(merged);
});

test.each([
  [0, false, "Las fotos seleccionadas ya están añadidas."],
  [1, true, "1 foto añadida desde otro plato."],
  [3, false, "3 fotos añadidas desde otro producto."],
])("%i photos are told", (count, restaurantMode, text) => {
  expect(describeImportedPhotos(count, restaurantMode)).toBe(text);
});

test("a photo of another product brings its small copy along", () => {
  const [url, thumbUrl] = ["https://files.test/bread.jpg", "https://files.test/small.webp"];
  const bread = { id: "bread", name: "Pan", inventoryMediaStorage: { refs: [{ url, thumbUrl }] } } as InventoryProduct;
  // The data URL comes first to show that it is passed over, while the web address keeps its
  // position, 1, in the adopted record.
  const cake: InventoryProduct = { id: "cake", name: "Torta", images: ["data:image/png;base64,AA", url] };
  const files = adoptPhotoFiles(cake, [cake, bread]);
  expect(getInventoryThumbnailUrl({ ...cake, ...files }, url)).toBe(thumbUrl);
  expect(files.inventoryMediaStorage?.refs).toMatchObject([{ scope: "product", ownerId: "main", index: 1 }]);
  // Once the record is merged in, the photo has a file of its own, so a second run returns an
  // empty patch.
  expect(adoptPhotoFiles({ ...cake, ...files }, [bread])).toEqual({});
});
