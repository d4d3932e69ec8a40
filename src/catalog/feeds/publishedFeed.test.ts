/*
 * Checks that feeds calculated from a published catalog agree with those calculated from the
 * shop's own records. One store and one product are varied case by case, sent along both paths and
 * compared as finished CSV text. A second test pauses the catalog and looks at the cells that tell
 * what is in stock.
 */
import { expect, test } from "vitest";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { workAtOnce } from "../../core/runtime/slices";
import { buildPublicCatalogSnapshot } from "../snapshot/buildSnapshot";
import type { CatalogProduct } from "../snapshot/snapshotProducts";
import { buildCatalogFeedBaseRows } from "./feedProducts";
import { buildGoogleMerchantCsv } from "./googleMerchantFeed";
import { buildMetaCatalogCsv } from "./metaFeed";
import { buildPublishedFeedRows } from "./publishedFeed";

const store: StoreRecord = { id: "s1", name: "Tienda Sol", catalogCategories: [{ id: "c1", name: "Café & té" }] };
const coffee: CatalogProduct = {
  id: "p1",
  storeId: "s1",
  name: "Café",
  price: 25,
  stock: 3,
  images: ["https://fotos.example/cafe.jpg"],
  categoryId: "c1",
};

// A case states just what differs from the store and the coffee above. The one hidden from Google
// shows that the list of channels survives publication: the snapshot holds it as visibility flags,
// which are turned back into a list.
test.each<{ what: string; product: Partial<CatalogProduct>; store?: object }>([
  { what: "a product", product: { description: "Suave, de la sierra" } },
  { what: "one that is made to order", product: { stock: 0, madeToOrder: true } },
  {
    what: "one with choices",
    product: { price: 0, variants: [{ name: "M", price: 1250.4, stock: 2 }], addons: [{ name: "Moño", price: 500 }] },
  },
  { what: "one that Google may not show", product: { hiddenCatalogChannels: ["google-merchant"] } },
  {
    what: "a restaurant's dish",
    product: { stock: 0 },
    store: { businessType: "restaurant", restaurant: { enabled: true } },
  },
  {
    what: "one in dollars",
    product: { price: 12.5 },
    store: { currencyCode: "usd", currencyDecimalsEnabled: true, currencyDecimalPlaces: 2 },
  },
  { what: "one by weight", product: { weightPricingEnabled: true, weightPricingUnit: "kg" } },
])("of $what the networks fetch what its store can download", ({ product, store: changes }) => {
  const record = { ...store, ...changes };
  const products = [{ ...coffee, ...product }];
  const own = workAtOnce(buildCatalogFeedBaseRows({ store: record, ownerUid: "ana", products, sales: [] }));
  const snapshot = buildPublicCatalogSnapshot({ uid: "ana", store: record, inventoryItems: products });
  // The trip through JSON drops undefined fields, as storing and loading the snapshot would, so
  // the rows can't depend on values that exist in memory alone.
  const published = workAtOnce(
    buildPublishedFeedRows({
      snapshot: JSON.parse(JSON.stringify(snapshot)),
      ownerUid: "ana",
      storeId: "s1",
      isSlugTaken: false,
    }),
  );
  // The replacement further down has no g flag and there is one product, so it empties a single
  // cell: "a,no,b" becomes "a,,b".
  expect(buildMetaCatalogCsv(published)).toBe(buildMetaCatalogCsv(own));
  // Only the shop knows whether the product has a trade number, so that cell differs.
  expect(buildGoogleMerchantCsv(published)).toBe(buildGoogleMerchantCsv(own).replace(/,no(?=,|$)/m, ","));
});

test("while the catalog is paused, nothing of it is in stock", () => {
  const paused = buildPublicCatalogSnapshot({
    uid: "ana",
    store: { ...store, catalogPaused: true },
    inventoryItems: [coffee],
  });
  const rows = workAtOnce(
    buildPublishedFeedRows({ snapshot: paused, ownerUid: "ana", storeId: "s1", isSlugTaken: false }),
  );
  // The coffee has a stock of 3, but neither that number nor its availability may show. The
  // array's length is compared too, so the product must remain as one row.
  expect(rows).toMatchObject([{ row: { availability: "out of stock", quantity_to_sell_on_facebook: "" } }]);
});
