import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { buildCatalogStoreSettings } from "../../src/catalog/snapshot/storeSettings";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { priceCart } from "./priceCart";

// As on the servers of a Firebase project.
beforeAll(() => void vi.stubEnv("TZ", "UTC"));
afterAll(() => void vi.unstubAllEnvs());

const store = {
  id: "s1",
  name: "Café Alma",
  promotionCampaigns: [{ id: "mayo", percentage: 10, startsAt: "2026-05-31", endsAt: "2026-05-31" }],
};
const soap: InventoryProduct = { id: "soap", storeId: "s1", name: "Jabón", price: 5_000, stock: 5 };

test.each([
  { now: "2026-05-31T04:59:00.000Z", total: 5_000 },
  { now: "2026-05-31T05:00:00.000Z", total: 4_500 },
  { now: "2026-06-01T04:59:00.000Z", total: 4_500 },
  { now: "2026-06-01T05:00:00.000Z", total: 5_000 },
])("a campaign's days are the store's own, wherever the server is: $total at $now", ({ now, total }) => {
  const place = { ownerUid: "ana", storeId: "s1" };
  const settings = buildCatalogStoreSettings(store);
  const shop = { store, settings, place, now, isRestaurant: false, listProducts: () => [soap] };
  expect(priceCart(shop, { items: [{ productId: "soap", quantity: 1 }] }, { channel: "pickup" }).subtotal).toBe(total);
});
