// @vitest-environment jsdom
import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { listLocalDbRecords } from "../../local-first/localDatabase";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { openTestShop } from "../../local-first/testing/openTestShop";
import { createInventoryActions } from "../sync/queueProductSync";
import { getInventoryTexts } from "./inventoryTexts";
import { saveProductVisibility } from "./saveProductVisibility";

const { session, cloud } = await openTestShop();
/**
 * A static import would be evaluated before openTestShop runs. This one loads the handlers' module
 * only once the shop is open.
 */
const { inventoryOutboxHandlers } = await import("../sync/inventoryOutboxHandlers");
const { queueInventoryProductSync } = createInventoryActions({
  beginLocalChange: () => ({ storeId: "s1", author: { profileId: "ana" }, show: vi.fn() }),
  sendNow: vi.fn(),
});
const showNotification = vi.fn();
const shell = { texts: getInventoryTexts(true), queueInventoryProductSync, showNotification };

const soup: InventoryProduct = {
  id: "soup",
  storeId: "s1",
  name: "Ajiaco",
  price: 20_000,
  stock: 5,
  hiddenCatalogChannels: ["whatsapp"],
  stockLots: [{ id: "first", quantity: 5, cost: 9_000, price: 20_000 }],
  updatedAt: "2026-03-05T10:00:00.000Z",
};

test("a dish that has run out is marked in the cloud with a new time, and nothing else of it changes", async () => {
  // The cloud's copy differs from the device's soup: stock 2 instead of 5, price 22,000 instead of
  // 20,000. An update that sent the whole soup would bring back the old figures and fail the
  // comparison below.
  const soldMeanwhile = { ...soup, stock: 2, price: 22_000 };
  await cloud((store) => store.set("inventory", "soup", soldMeanwhile));
  expect(await saveProductVisibility(soup, { restaurantSoldOut: true }, shell)).toBe(true);
  expect(showNotification).toHaveBeenLastCalledWith("El elemento se mostrará como agotado.");

  // The mocked sendNow sends nothing, so the test itself passes each queued operation to the
  // handler that would write it to the cloud.
  for (const operation of await listLocalDbRecords<OutboxOperation>("outbox")) {
    await inventoryOutboxHandlers["product:update"]?.(operation, session);
  }
  // Both fields are left out of the exact comparison: localFirst isn't part of soldMeanwhile, and
  // updatedAt has to differ. A record that is missing becomes an empty object, which fails at
  // toEqual.
  const { localFirst, updatedAt, ...synced } = (await cloud((store) => store.get("inventory", "soup"))) ?? {};
  const { updatedAt: before, ...others } = soldMeanwhile;
  expect(synced).toEqual({ ...others, restaurantSoldOut: true });
  // A missing time parses to NaN, and no comparison with NaN holds, so the check fails then too.
  expect(Date.parse(String(updatedAt))).toBeGreaterThan(Date.parse(before ?? ""));
});

test("what the device can't keep is told, and isn't taken for done", async () => {
  // The rejected promise is caught inside saveProductVisibility, so the caller gets false and no
  // exception.
  const full = { ...shell, queueInventoryProductSync: () => Promise.reject(new Error("quota")) };
  vi.spyOn(console, "error").mockReturnValue();
  expect(await saveProductVisibility(soup, { hiddenChannels: [] }, full)).toBe(false);
  const message = "No se pudo actualizar la visibilidad del elemento del menú.";
  expect(showNotification).toHaveBeenLastCalledWith(message, "error");
});
