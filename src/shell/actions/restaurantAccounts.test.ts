/*
 * Pays a table's check by transfer and looks at which wallet the request names. The restaurant's
 * one bank goes into the device's cache, and the lists of finances and sales are shown before the
 * payment is made. The cloud call is replaced by a spy that answers with an empty object.
 */
import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import { restaurantClient } from "../../core/backend/backendClients";
import { cacheStoreScopedRecords } from "../../local-first/recordCache";
import { readRestaurantOrder } from "../../restaurant/orders/restaurantOrder";
import { showDeviceList } from "../loading/deviceLists";
import { mergeRowsIntoState } from "../state/collections";
import { useSession } from "../state/session";

// Vitest lifts this above the imports, so the modules loaded below get the empty object instead of
// the real sign-in.
vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: {} }));
const { accountActions } = await import("./restaurantAccounts");

test("what a table transfers goes to the restaurant's only bank, also at a till that never sold for a transfer", async () => {
  const storeId = "oven";
  mergeRowsIntoState("stores", [{ id: storeId, businessType: "restaurant", restaurant: { enabled: true } }]);
  const selectedProfile = { id: "ana", name: "Ana", role: "master", storeId } as const;
  useSession.setState({ activeStoreId: storeId, isOnline: true, selectedProfile });
  const bank = { id: "nequi", storeId, type: "payment_wallet", name: "Nequi", createdAt: "2026-03-02T09:00:00.000Z" };
  await cacheStoreScopedRecords("finances", storeId, [bank]);
  await Promise.all([showDeviceList("finances", storeId), showDeviceList("sales", storeId)]);

  const record = vi.spyOn(restaurantClient, "restaurantAccountRecordPayment").mockResolvedValue({});
  // The breakdown covers the whole balance of 50,000 and names no wallet, so the id in the request
  // has to come from the cached bank.
  await accountActions.onAccountPay(readRestaurantOrder({ id: "o1", balanceDue: 50_000 }), {
    checkId: "check-1",
    breakdown: [{ method: "transfer", amount: 50_000, reference: "" }],
    tipAccepted: false,
    tipAmount: 0,
    settleViaPos: false,
  });
  expect(record).toHaveBeenCalledWith(expect.objectContaining({ financeWalletId: bank.id }));
});
