/*
 * Checks the lists that the sale screen keeps on a device by saving through their own functions
 * and reading back through localStorage. The tests share one store id, so the storage is cleared
 * after each of them. Together they pin down which entry wins among duplicates, what the limit and
 * the age cut off, and when other windows are told of a change.
 */
import { afterEach, expect, test, vi } from "vitest";
import {
  applyCatalogCustomerEdit,
  type CatalogCustomerEdit,
  loadCatalogCustomerEdits,
  saveCatalogCustomerEdits,
} from "./catalogCustomerEdits";
import {
  forgetCatalogOrderRecoveries,
  listRestoredCatalogOrders,
  loadCatalogOrderRecoveries,
  rememberCatalogOrderForSale,
  restoreCatalogOrderForSale,
} from "./catalogOrderRecovery";
import { loadDeletedCatalogOrders, markCatalogOrderDeleted, saveDeletedCatalogOrders } from "./deletedCatalogOrders";
import { loadLocalSavedCarts, saveLocalSavedCarts } from "./localSavedCarts";
import { onStoredListChange } from "./storedList";

const STORE = "s1";
/**
 * Counts back from now, so that an entry's age against the 21 days of retention is the same
 * whenever the tests run.
 */
const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString();
afterEach(() => localStorage.clear());

test("a device keeps the newest 120 of the carts that were set aside on it", () => {
  const carts = Array.from({ length: 130 }, (_, index) => ({ id: `local-saved-cart-${index}` }));
  // The id "cloud-cart" lacks the local prefix, so its identity is empty and it is dropped before
  // the limit counts. Of the other 130, the first 120 stay: 0 to 119.
  saveLocalSavedCarts(STORE, [{ id: "cloud-cart" }, ...carts]);
  const loaded = loadLocalSavedCarts(STORE);
  expect(loaded).toHaveLength(120);
  expect(loaded[0]).toEqual({ id: "local-saved-cart-0", localOnly: true });
  // What a seller sends is in the cloud too, and makes room for what nobody else has.
  const sent = loaded.map((_, index) => ({ id: `local-saved-cart-sent-${index}`, cloudSynced: true }));
  // These are 121 carts, with the unsynced one last. Saving moves it to the front, so the cut at
  // 120 takes the last sent one instead.
  saveLocalSavedCarts(STORE, [...sent, { id: "local-saved-cart-old" }]);
  expect(loadLocalSavedCarts(STORE)).toContainEqual({ id: "local-saved-cart-old", localOnly: true });
});

test("a deleted order is hidden once, for three weeks", () => {
  const again = markCatalogOrderDeleted({ id: "o1", total: 2 });
  const old = markCatalogOrderDeleted({ id: "o2" }, daysAgo(22));
  const undated = markCatalogOrderDeleted({ id: "o3" }, "");
  // Two entries name o1, and the first one stays, with its total of 2. The 22 days of o2 are past
  // the limit of 21.
  saveDeletedCatalogOrders(STORE, [again, markCatalogOrderDeleted({ id: "o1" }), old, undated]);
  expect(loadDeletedCatalogOrders(STORE)).toEqual([again, undated]);
  expect(loadDeletedCatalogOrders("")).toEqual([]);
});

test("a buyer's corrected data is laid over the order, also where the same form stands twice, until the buyer writes anew", () => {
  const edit: CatalogCustomerEdit = {
    orderId: "o1",
    sourceKey: "o1|f1|2026-01-01",
    publicFormId: "f1",
    customerSnapshot: { phone: "300" },
    orderPatch: { customerName: "Ana" },
    updatedAt: daysAgo(1),
  };
  // Both edits have the same identity, so only the first is stored: Ana, not Eva.
  saveCatalogCustomerEdits(STORE, [edit, { ...edit, orderPatch: { customerName: "Eva" } }]);
  const edits = loadCatalogCustomerEdits(STORE);
  const twin = { id: "o9", formAnswers: { publicFormId: "f1" }, customerSnapshot: { phone: "1", city: "Cali" } };
  expect(applyCatalogCustomerEdit(twin, edits)).toMatchObject({
    id: "o9",
    customerName: "Ana",
    customerSnapshot: { phone: "300", city: "Cali" },
    localCustomerEditOnly: true,
  });
  // The first order matches no edit. The second was created after the edit, which is a day old.
  // Both must come back as the same object, not as a copy.
  for (const order of [{ id: "o2" }, { id: "o1", publicFormId: "f1", createdAt: daysAgo(0) }]) {
    expect(applyCatalogCustomerEdit(order, edits)).toBe(order);
  }
});

test("voiding a sale gives a buyer's order back", () => {
  rememberCatalogOrderForSale(STORE, { saleId: "v1", orderNumber: "QV-1", order: { id: "o1" } });
  // The same order in a second sale replaces the entry of the first, so v1 is no longer listed.
  rememberCatalogOrderForSale(STORE, { saleId: "v2", orderNumber: " QV-2 ", order: { id: "o1" } });
  expect(loadCatalogOrderRecoveries(STORE)).toMatchObject([{ saleId: "v2", order: { localRestoredOnly: false } }]);
  expect(listRestoredCatalogOrders(STORE)).toEqual([]);
  expect(restoreCatalogOrderForSale(STORE, {})).toBeNull();
  // An equal order number isn't enough when the id is another one.
  const stranger = { id: "other", orderNumber: "QV-2" };
  expect(restoreCatalogOrderForSale(STORE, stranger)).toBeNull();
  // The void has put the goods back on the shelf: a second sale can't give them back once more.
  const restored = { id: "o1", localRestoredOnly: true, inventoryReservationState: "consumed" };
  expect(restoreCatalogOrderForSale(STORE, { id: "v2" })).toMatchObject(restored);
  expect(listRestoredCatalogOrders(STORE)).toMatchObject([{ id: "o1", localRestoredOnly: true }]);
  forgetCatalogOrderRecoveries(STORE, ["o1"]);
  expect(listRestoredCatalogOrders(STORE)).toEqual([]);
});

test("a list that can't be read is removed", () => {
  localStorage.setItem(`quorvi-pos-saved-carts-v1:${STORE}`, "{");
  expect(loadLocalSavedCarts(STORE)).toEqual([]);
  // The broken text must be gone from storage, not merely read as an empty list.
  expect(localStorage).toHaveLength(0);
});

test("a window follows the lists that another one changes, and not the cart that is filled there", () => {
  const follow = vi.fn();
  const stop = onStoredListChange(follow);
  // Browsers send a storage event only to the other windows, so the test has to dispatch it
  // itself.
  const tell = (key: string) => window.dispatchEvent(Object.assign(new Event("storage"), { key }));
  tell("quorvi-pos-cart-draft-v1:ana:s1:p1");
  expect(follow).not.toHaveBeenCalled();
  tell(`quorvi-pos-deleted-catalog-orders-v1:${STORE}`);
  stop();
  expect(follow).toHaveBeenCalledOnce();
});
