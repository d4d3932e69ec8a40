/*
 * Checks that findUnuploadedCatalogImages reports photos that exist only on the device, first for
 * a store with its inventory and then for a ready catalog. The search is sliced work, so
 * workAtOnce runs it to its end and returns the result.
 */
import { expect, test } from "vitest";
import { workAtOnce } from "../../../core/runtime/slices";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { findUnuploadedCatalogImages } from "./unsentImages";

const local = "data:image/png;base64,AA";
const sent = "https://fotos.test/a.webp";

test("photos that only this device has are found wherever buyers would miss them", () => {
  // The logo is a blob address and the others are data addresses; both kinds count as local. The
  // text block's image isn't expected, since only image blocks show one.
  const store = {
    id: "s1",
    name: "El Faro",
    storeLogo: "blob:x",
    catalogAboutPhotos: [sent, local],
    catalogAboutBlocks: [
      { type: "text", src: local },
      { type: "image", image: local, images: [sent, local] },
    ],
    catalogCategories: [{ coverImage: local }],
  };
  // The first four are left out: another store's, a hidden, an inactive and an unpublished one.
  // The fifth is therefore "products.0".
  const inventoryItems = [
    { storeId: "s2", image: local },
    { storeId: "s1", image: local, hidden: true },
    { storeId: "s1", image: local, active: false },
    { storeId: "s1", image: local, published: false },
    { storeId: "s1", image: sent, images: [sent, local], variants: [{ image: local }], addons: [{ images: [local] }] },
  ] as unknown as InventoryProduct[];
  const message = "Sube esta imagen a Storage antes de publicar.";
  const paths = [
    "store.logo",
    "store.aboutPhotos.1",
    "store.aboutBlocks.1.src",
    "store.aboutBlocks.1.images.1",
    "categories.0.imageUrl",
    "products.0.images.1",
    "products.0.variants.0.image",
    "products.0.addons.0.images.0",
  ];
  const issues = paths.map((path) => ({ severity: "high", path, message }));
  expect(workAtOnce(findUnuploadedCatalogImages({ store, inventoryItems }))).toEqual(issues);

  // With a catalog, its logo and items are used instead, so the store's local photos give no
  // issue.
  const catalog = { logoUrl: sent, items: [{ image: local }] };
  const ofCatalog = workAtOnce(findUnuploadedCatalogImages({ catalog, store, inventoryItems }));
  expect(ofCatalog).toMatchObject([{ path: "products.0.image" }]);
});
