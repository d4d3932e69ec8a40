/*
 * Checks that finance movements and the carrier's discount setting reach the page, the device
 * database and the outbox, and that a deletion can be undone. Sending is replaced by a stub, so
 * operations stay in the outbox, where they can be counted. Only the page's state is reset between
 * tests. The database is shared, so tests look for their own ids, and the one about totals has the
 * store s2 to itself.
 */
import "fake-indexeddb/auto";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { getLocalDbRecord } from "../../local-first/localDatabase";
import { listOutboxOperations } from "../../local-first/outbox";
import { getLocalPeriodSummary } from "../../local-first/periodSummaries/summaryChanges";
import { keepSummaries } from "../loading/summaryUpkeep";
import { useNotices } from "../services/notices";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import {
  deleteFinanceMovement,
  persistFinanceLocalFirst,
  removeLocalFinances,
  setCashOnDeliveryAutoDiscount,
} from "./finances";

// Vitest lifts this above the imports, so the actions under test already get the stub.
vi.mock("../sync/outboxSync", () => ({ requestOutboxSync: vi.fn() }));
// Work that waits for an idle browser is run by a timer here.
vi.stubGlobal("requestIdleCallback", (run: () => void) => setTimeout(run));

/**
 * Dated now, so that it falls into the current year, whose totals are read below.
 */
const withdrawal = {
  type: "profit",
  direction: "debit",
  financeDirection: "outflow",
  amount: 20_000,
  date: new Date().toISOString(),
};

beforeEach(() => {
  useSession.setState({ activeStoreId: "s1" });
  useCollections.setState({ finances: [], stores: [{ id: "s1" }] });
});

const listWaiting = async (id: string) => (await listOutboxOperations()).filter(({ entityId }) => entityId === id);
const listShown = () => useCollections.getState().finances.map(({ id }) => id);
/**
 * Undefined until a summary exists, which polling simply waits out.
 */
const getWithdrawn = async () => (await getLocalPeriodSummary("s2", "finance", "year"))?.data.withdrawalsProfit;

test("a withdrawal is on the page, on the device and on the way to the cloud", async () => {
  const saved = await persistFinanceLocalFirst(withdrawal);
  // No id was given, so one of nine lowercase letters or digits was made.
  expect(saved.id).toMatch(/^[a-z0-9]{9}$/);
  expect(saved).toMatchObject({
    ...withdrawal,
    storeId: "s1",
    createdAt: withdrawal.date,
    localFirst: { status: "pending" },
  });
  expect(await getLocalDbRecord("finances", saved.id)).toEqual(saved);

  // Saved again, only what is given changes, and the cloud learns of both.
  await persistFinanceLocalFirst({ id: saved.id, note: "Arriendo" });
  // The second save gave only an id and a note. The amount of 20,000 and the rest come from the
  // record already held.
  expect(useCollections.getState().finances).toMatchObject([{ ...withdrawal, id: saved.id, note: "Arriendo" }]);
  expect(await listWaiting(saved.id)).toHaveLength(2);
});

test("nothing is saved without a store", async () => {
  useSession.setState({ activeStoreId: "" });
  await expect(persistFinanceLocalFirst(withdrawal)).rejects.toThrow("finance-local-first-id-required");
});

// The scope decides the wording: a movement of the wallet is a «Movimiento», anything else a
// «Retiro».
test.each([
  { financeScope: "cash_on_delivery_wallet", deleted: "Movimiento borrado", restored: "Movimiento restaurado" },
  { financeScope: "", deleted: "Retiro borrado", restored: "Retiro restaurado" },
])("before anybody has signed in, «$deleted» can be undone too", async ({ financeScope, deleted, restored }) => {
  const saved = await persistFinanceLocalFirst({ ...withdrawal, financeScope });
  expect(await deleteFinanceMovement(saved)).toBe(true);
  expect(useNotices.getState().notification?.msg).toBe(deleted);
  expect([listShown(), await getLocalDbRecord("finances", saved.id)]).toEqual([[], null]);

  // The undo is the button in the notice itself. It brings back the very record that was saved, on
  // the page and on the device.
  await useNotices.getState().notification?.action?.onClick();
  expect(useNotices.getState().notification?.msg).toBe(restored);
  expect([listShown(), await getLocalDbRecord("finances", saved.id)]).toEqual([[saved.id], saved]);
  // The database outlives the test, so the restored record is taken out by hand.
  await removeLocalFinances(saved.id);
});

test("what is deleted leaves the year's totals", async () => {
  useSession.setState({ activeStoreId: "s2" });
  // Totals are kept from before the first save, and the function that stops this runs even if the
  // test fails.
  onTestFinished(keepSummaries("s2"));
  const saved = await persistFinanceLocalFirst(withdrawal);
  const other = await persistFinanceLocalFirst({ ...withdrawal, amount: 1_000 });
  // 20,000 and 1,000 make 21,000. Deleting the first leaves 1,000, and undoing that returns to
  // 21,000.
  await expect.poll(getWithdrawn).toBe(21_000);
  await deleteFinanceMovement(saved);
  await expect.poll(getWithdrawn).toBe(1_000);
  await useNotices.getState().notification?.action?.onClick();
  await expect.poll(getWithdrawn).toBe(21_000);
  // The same id twice, once with spaces, and an empty one: the 20,000 may be taken off only once,
  // which leaves 1,000.
  await removeLocalFinances([saved.id, ` ${saved.id} `, ""]);
  await expect.poll(getWithdrawn).toBe(1_000);
  expect(listShown()).toEqual([other.id]);
  // An id of nothing but spaces counts as none.
  await expect(deleteFinanceMovement({ id: " " })).rejects.toThrow("finance-withdrawal-id-required");
});

test("the carrier's discount holds at once, and the cloud learns of it", async () => {
  // Answers with the value that now holds.
  expect(await setCashOnDeliveryAutoDiscount(false)).toBe(false);
  const settings = { cashOnDeliveryWalletAutoDiscount99Envios: false };
  expect(useCollections.getState().stores).toMatchObject([settings]);
  // The change is filed under the store's id as a setting and carries only the field that changed.
  expect(await listWaiting("s1")).toMatchObject([{ entityType: "settings", payload: { settings } }]);
  useSession.setState({ activeStoreId: "" });
  await expect(setCashOnDeliveryAutoDiscount()).rejects.toThrow("store-required");
});
