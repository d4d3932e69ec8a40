/*
 * Runs the import stores against an in-memory IndexedDB, which the first import installs. The
 * tests follow an import through saving, receipts, inventory changes, the agent's quote and
 * deletion, and check both the returned records and what is read back afterwards. Each write
 * commits in its own transaction, so a later step sees what the earlier ones stored. The database
 * is shared by all tests, which is why the imports of "s1" are deleted before each one.
 */
import "fake-indexeddb/auto";
import { beforeEach, expect, test } from "vitest";
import { listLocalDbRecords, putLocalDbRecord } from "../../local-first/localDatabase";
import type { LocalStoreName } from "../../local-first/localDatabaseSchema";
import { writeLocalDb } from "../../local-first/localTransaction";
import type { LocalTransaction } from "../../local-first/localWork";
import { saveImportAgentQuote } from "./agentQuote";
import { isImportOpen } from "./importRecord";
import {
  deleteImportLocally,
  importStoreNames,
  listImportActivity,
  listImportReceipts,
  listImports,
  logImportActivity,
  saveImportLocally,
} from "./importStore";
import { applyImportReceiptToInventory, reverseImportReceiptInventory, saveImportReceipt } from "./receiptStore";
import { recordImportProductConfiguration, updateImportInventoryTransfer } from "./transferStore";

/** Runs each write in a transaction of its own. */
function commit<Given extends unknown[], Result>(
  write: (transaction: LocalTransaction, ...given: Given) => Promise<Result>,
) {
  // The transaction covers all import stores, because one write can touch several of them, and
  // IndexedDB needs their names when it begins.
  return (...given: Given) => writeLocalDb(importStoreNames, (transaction) => write(transaction, ...given));
}
const saveImport = commit(saveImportLocally);
const deleteImport = commit(deleteImportLocally);
const logActivity = commit(logImportActivity);
const saveReceipt = commit(saveImportReceipt);
const applyReceipt = commit(applyImportReceiptToInventory);
const reverseReceipt = commit(reverseImportReceiptInventory);
const changeTransfer = commit(updateImportInventoryTransfer);
const recordProduct = commit(recordImportProductConfiguration);

const lamp = { id: "lamp", name: "Lámpara", quantity: 10, unitPriceUsd: 2 };
const fan = { id: "fan", name: "Ventilador", quantity: 5, unitPriceUsd: 6 };
/**
 * Without shared costs, an item's unit cost is its price times this rate: 2 x 4000 = 8000 pesos
 * for the lamp and 6 x 4000 = 24,000 for the fan.
 */
const may = { id: "may", name: "Mayo", exchangeRate: { officialTrm: 4000 }, items: [lamp, fan] };

/**
 * Counts the rows of every shop and import together, so leftovers of an earlier test would change
 * the result.
 */
const countRows = async (storeName: LocalStoreName) => (await listLocalDbRecords(storeName)).length;

beforeEach(async () => {
  for (const { storeId, id } of await listImports("s1")) await deleteImport(storeId, id);
});

test("an import that is saved twice is there once, newest first, with its history", async () => {
  // The last change can come from a device whose clock is ahead.
  const first = await saveImport({ ...may, updatedAt: "2999-01-01T00:00:00.000Z" }, "s1");
  // June gets the present time, so May's stamp in 2999 has to put it first in the list.
  await saveImport({ name: "Junio" }, "s1");
  const status = { type: "status_changed", label: "Estado cambiado a Recibida completa" };
  // The last two arguments are history entries that are stored along with the import.
  const second = await saveImport({ ...may, status: "received" }, "s1", null, { type: "import_updated" }, status);
  // Both saves push the stamp on by a millisecond instead of falling back to this device's earlier
  // clock, so the newer version also has the later time.
  expect(second).toMatchObject({ key: "s1:may", updatedAt: "2999-01-01T00:00:00.002Z", syncMode: "local" });
  expect((await listImports("s1")).map(({ name }) => name)).toEqual(["Mayo", "Junio"]);
  // The second save replaces May's rows: two items remain, not four, and there is one row of costs
  // for each of the two imports.
  expect(await Promise.all(["import_items", "import_costs"].map((name) => countRows(name as LocalStoreName)))).toEqual([
    ...[2, 2],
  ]);
  const history = (await listImportActivity("s1", "may")).map(({ type }) => type);
  // The first save was given no entry and is logged as "import_saved". Of two entries from one
  // save, the one passed last comes first.
  expect(history).toEqual(["status_changed", "import_updated", "import_saved"]);
  // An import saved without a status counts as open, and capitals in a status make no difference.
  expect([isImportOpen(first), isImportOpen(second), isImportOpen({ status: "Received" })]).toEqual([
    true,
    false,
    false,
  ]);
});

test("a deleted import leaves nothing, and others keep theirs", async () => {
  for (const id of ["may", "june"]) {
    // Both imports hold items with the same ids, so the deletion has to go by import and not by
    // item alone.
    const saved = await saveImport({ ...may, id }, "s1");
    await saveImportAgentQuote(saved);
    await saveReceipt(saved, { items: [{ itemId: "lamp", receivedQuantity: "2.5" }] });
    await logActivity({ storeId: "s1", importId: id, type: "status_changed" });
    // Written directly, so that the documents have rows to delete too.
    await putLocalDbRecord("import_documents", { key: `${id}-invoice`, storeId: "s1", importId: id });
  }
  const before = await Promise.all(importStoreNames.map(countRows));
  await deleteImport("s1", "may");
  // Both imports wrote the same rows, so exactly half must remain in each store. An empty store
  // would pass as 0 = 0 / 2, which is why the loop fills them first.
  expect(await Promise.all(importStoreNames.map(countRows))).toEqual(before.map((count) => count / 2));
  expect(await listImportReceipts("s1", "june")).toMatchObject([{ items: [{ receivedQuantity: 2.5 }] }]);
});

test("a receipt remembers what it did to the inventory, and that it was taken back", async () => {
  const saved = await saveImport(may, "s1");
  const receipt = await saveReceipt(saved, { items: [{ itemId: "lamp", receivedQuantity: 10 }] });
  expect(receipt).toMatchObject({ status: "local_pending_inventory", items: [{ action: "receive_later" }] });
  const product = { id: "p1", name: "Lámpara", stock: 10 };
  const entry = { itemId: "lamp", inventoryProductId: "p1", stockToEnter: 10, before: null, after: product };
  // The fan has no product, so it is left out of the entries that the receipt remembers.
  const entries = [entry, { itemId: "fan", inventoryProductId: "", after: null }];
  const plan = { idempotencyKey: "s1:may:r:inventory-receipt", totals: { stockToEnter: 10 }, entries };
  const applied = await applyReceipt(saved, receipt, { ...plan, inventoryPatches: [product] });
  expect(applied).toMatchObject({
    id: receipt.id,
    status: "inventory_applied",
    inventoryApplication: { status: "applied", entries: [entry] },
  });
  // Takes the receipt that `applyReceipt` returned, since that one carries the application to be
  // reversed.
  await reverseReceipt(saved, applied, { entries: [entry], inventoryPatches: [product] });
  // The reversal is stored beside the original entries, which stay as they were, so the receipt
  // shows both what was done and what was undone.
  const reversal = { entries: [{ itemId: "lamp", inventoryProductId: "p1", after: product }], productsCount: 1 };
  expect(await listImportReceipts("s1", "may")).toMatchObject([
    { status: "inventory_reversed", inventoryApplication: { status: "reversed", entries: [entry], reversal } },
  ]);
  const metadata = { receiptId: receipt.id, stockToEnter: 10, productsCount: 1 };
  // The history also holds other entries, so the test looks for this one among them instead of
  // comparing the whole list.
  expect(await listImportActivity("s1", "may")).toEqual(
    expect.arrayContaining([
      expect.objectContaining({ type: "inventory_receipt_applied", metadata: expect.objectContaining(metadata) }),
    ]),
  );
});

test("products that are completed one by one are in the inventory once they are saved", async () => {
  const saved = await saveImport(may, "s1");
  const lines = [lamp, fan].map(({ id, quantity }) => ({ itemId: id, receivedQuantity: quantity }));
  // Both items wait in the queue. Each report below takes one out, and the receipt and the
  // import's transfer have to change together.
  const inventoryConfiguration = { status: "queued", pendingItemIds: ["lamp", "fan"] };
  const { id: receiptId } = await saveReceipt(saved, { items: lines, inventoryConfiguration });
  const report = (importItemId: string, outcome: "saved" | "skipped" | "reverted") =>
    recordProduct({
      storeId: "s1",
      importId: "may",
      receiptId,
      importItemId,
      inventoryProductId: `p-${importItemId}`,
      outcome,
    });

  // One of two products is saved, so the receipt stays pending while its application is already
  // partial.
  expect(await report("lamp", "saved")).toMatchObject({
    receipt: { status: "inventory_configuration_pending", inventoryApplication: { status: "partially_applied" } },
    importRecord: { inventoryTransfer: { status: "partially_applied", pendingItemIds: ["fan"] } },
  });
  // The last product empties the queue and completes the receipt. The units come from the
  // receipt's lines, and the unit costs from the prices at 4000 pesos.
  expect(await report("fan", "saved")).toMatchObject({
    receipt: {
      status: "inventory_applied",
      inventoryConfiguration: { status: "applied", pendingItemIds: [] },
      inventoryApplication: {
        status: "applied",
        entries: [
          { itemId: "lamp", inventoryProductId: "p-lamp", stockToEnter: 10, finalUnitCostCop: 8_000 },
          { itemId: "fan", stockToEnter: 5, finalUnitCostCop: 24_000 },
        ],
      },
    },
    importRecord: { inventoryTransfer: { importedItemIds: ["lamp", "fan"], inventoryProductIds: ["p-lamp", "p-fan"] } },
  });
  // Taking a saved product back moves its item from the saved to the skipped ones, and out of the
  // imported ones of the transfer.
  expect(await report("fan", "reverted")).toMatchObject({
    receipt: { inventoryConfiguration: { savedItems: [{ itemId: "lamp" }], skippedItemIds: ["fan"] } },
    importRecord: { inventoryTransfer: { importedItemIds: ["lamp"], skippedItemIds: ["fan"] } },
  });
  // `otherItemIds` lets one call leave out several items. The lamp had been saved, so skipping it
  // must also remove it from `savedItems`.
  const leftOut = { importItemId: "lamp", otherItemIds: ["fan"], outcome: "skipped" } as const;
  // The fan was skipped before, so the transfer appends the lamp after it and doesn't list the fan
  // twice.
  expect(await recordProduct({ storeId: "s1", importId: "may", receiptId, ...leftOut })).toMatchObject({
    receipt: { inventoryConfiguration: { savedItems: [], skippedItemIds: ["lamp", "fan"] } },
    importRecord: { inventoryTransfer: { skippedItemIds: ["fan", "lamp"] } },
  });
  // An unknown receipt gives null instead of an error.
  expect(await recordProduct({ storeId: "s1", importId: "may", receiptId: "x", importItemId: "y" })).toBeNull();
});

test("the trace of what is in the inventory grows, and an edit that knows less of it leaves it alone", async () => {
  const opened = await saveImport(may, "s1");
  const change = { storeId: "s1", importId: "may", pendingItemIds: ["fan"] };
  await changeTransfer({ ...change, importedItemIds: ["lamp"], skippedItemIds: ["fan"] });
  // Imported items are added to the earlier ones, whereas the pending list is replaced, here by an
  // empty one. The skipped items aren't given, so they stay.
  await changeTransfer({ ...change, pendingItemIds: [], importedItemIds: ["fan"] });
  // `opened` was read before both changes. Saving it must take over the new name without putting
  // back its older transfer.
  const edited = await saveImport({ ...opened, name: "Mayo tarde" }, "s1");
  expect(edited.inventoryTransfer).toMatchObject({
    importedItemIds: ["lamp", "fan"],
    skippedItemIds: ["fan"],
    pendingItemIds: [],
  });
  // June isn't stored, so there is nothing to change.
  expect(await changeTransfer({ ...change, importId: "june" })).toBeNull();
});

test("the agent's summary charges by volume or weight, whichever is more, and shows no pesos", async () => {
  const item = { quantity: 10, unitPriceUsd: 2, totalCbm: 0.5, salePriceCop: 5, colombiaFreightUsd: 3 };
  const items = [
    { ...item, factoryContact: "Li", totalWeightKg: 80 },
    { ...item, totalCbm: 0, factoryContact: "Wu" },
  ];
  const { payload } = await saveImportAgentQuote({ ...may, storeId: "s1", items });
  // 0.5 cubic metres are 500,000 cubic centimetres, and divided by 5000 they count as 100 kg, more
  // than the real 80. Two items of 20 dollars and twice 3 dollars of freight make 46.
  expect(payload.summary).toMatchObject({
    supplierCount: 2,
    totalProductsUsd: 40,
    totalShippingUsd: 6,
    totalOperationUsd: 46,
    volumetricDivisor: 5000,
    totalWeightKg: 80,
    totalVolumetricWeightKg: 100,
    estimatedBillableWeightKg: 100,
  });
  // The items do carry a sale price in pesos, so this fails if the quote copies them whole. The
  // quote mark in the pattern ties "Cop" to the end of a field's name.
  expect(JSON.stringify(payload)).not.toMatch(/Cop"|calculated|profit/i);
  const heavy = await saveImportAgentQuote({ items: [{ ...item, totalWeightKg: 120 }] });
  // The same volume still counts as 100 kg, so the real 120 kg decides now.
  expect(heavy.payload.summary.estimatedBillableWeightKg).toBe(120);
});
