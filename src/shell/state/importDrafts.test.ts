/*
 * Queues imported products, then switches stores to empty the list in memory and read it again
 * from a simulated IndexedDB. List and database outlive each test, so every test works with store
 * ids of its own.
 */
import "fake-indexeddb/auto";
import { afterEach, expect, test, vi } from "vitest";
import type { ImportedProductDraft } from "../../inventory/editor/importReview/importDraft";
import {
  forgetImportDraft,
  forgetImportedGoods,
  keepImportDraft,
  queueImportDrafts,
  useImportDrafts,
} from "./importDrafts";
import { useSession } from "./session";

afterEach(() => vi.restoreAllMocks());

const listNames = () => useImportDrafts.getState().drafts.map(({ draft }) => draft.name);
/** Whoever comes back to a store finds what the device has kept, as after a reload. */
async function openStore(activeStoreId: string, names: string[]) {
  // Drafts are read again only when the active store's id changes. Without this step, opening s4
  // while it is open would reload nothing.
  useSession.setState({ activeStoreId: "" });
  useSession.setState({ activeStoreId });
  // The list empties at once, before the device answers, so names that appear later were really
  // kept.
  expect(listNames()).toEqual([]);
  await vi.waitFor(() => expect(listNames()).toEqual(names));
}

test("products wait over a reload until each was saved, those that came last before the others", async () => {
  await openStore("s1", []);
  expect(await queueImportDrafts([{ name: "Té" }, { name: " " }, { name: "Café" }, { name: "Pan" }])).toBe(true);
  expect(useImportDrafts.getState().requested).toBe(3);
  const [tea, coffee] = useImportDrafts.getState().drafts;
  // A minute later, so that "Sal" gets a higher receivedAt than the first three even if all run
  // within one millisecond.
  vi.spyOn(Date, "now").mockReturnValue(Date.now() + 60_000);
  await queueImportDrafts([{ name: "Sal" }]);
  keepImportDraft(coffee?.key ?? "", { name: "Café molido", price: "9000" });
  forgetImportDraft(tea?.key ?? "");
  // The key has left the list, so this returns before it writes; otherwise the tea would be back
  // after the reload.
  keepImportDraft(tea?.key ?? "", { name: "Té que se guardó" });

  await openStore("s2", []);
  await openStore("s1", ["Sal", "Café molido", "Pan"]);
  expect(useImportDrafts.getState()).toMatchObject({ requested: 0, drafts: [{}, { draft: { price: "9000" } }, {}] });
});

test("what another window of the device has finished isn't offered again", async () => {
  await openStore("s5", []);
  await queueImportDrafts([{ name: "Té" }, { name: "Pan" }]);
  const newValue = useImportDrafts.getState().drafts[0]?.key;
  // Browsers send this event only to the other windows, so the test plays the other window itself.
  dispatchEvent(Object.assign(new Event("storage"), { key: "quorvi-import-draft-finished", newValue }));
  expect(listNames()).toEqual(["Pan"]);
});

test("goods that an import hands over again wait once, and not at all once they are in the inventory", async () => {
  await openStore("s3", []);
  const context = { importId: "may", importCode: "IMP-1", quantity: 1, queueIndex: 0, queueSize: 1 };
  const lamp = (receiptId: string): ImportedProductDraft => ({
    name: `Lámpara ${receiptId}`,
    __importReceiptContext: { ...context, importItemId: "lamp", receiptId },
  });
  await queueImportDrafts([lamp("r1"), { name: "Pan" }]);
  // Same importId and importItemId as r1, so r1 goes before r2 is added; the differing receiptId
  // doesn't count.
  await queueImportDrafts([lamp("r2")]);
  expect(listNames()).toEqual(["Lámpara r2", "Pan"]);
  forgetImportedGoods("june", ["lamp"]);
  expect(listNames()).toEqual(["Lámpara r2", "Pan"]);
  forgetImportedGoods("may", ["lamp"]);
  expect(listNames()).toEqual(["Pan"]);
});

test("where photos are too much for the device, it keeps the rest and says so", async () => {
  await openStore("s4", []);
  const put = IDBObjectStore.prototype.put;
  vi.spyOn(console, "warn").mockReturnValue();
  // Refuses only records with images: the first write fails, the second attempt without photos
  // succeeds.
  vi.spyOn(IDBObjectStore.prototype, "put").mockImplementation(function (this: IDBObjectStore, record) {
    if (record.draft.images.length > 0) throw new DOMException("full", "QuotaExceededError");
    return put.call(this, record);
  });
  expect(await queueImportDrafts([{ name: "Té", price: 900, images: ["data:image/png;base64,AA"] }])).toBe(false);
  // The open page still has the photo; only the device's copy lost it.
  expect(useImportDrafts.getState().drafts).toMatchObject([{ draft: { images: [expect.any(String)] } }]);
  await openStore("s4", ["Té"]);
  expect(useImportDrafts.getState().drafts).toMatchObject([{ draft: { price: 900, images: [] } }]);
});
