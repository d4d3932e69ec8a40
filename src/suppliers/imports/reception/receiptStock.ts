/*
 * Stores the movement of an import's goods into the inventory, out of it, or into a queue for
 * completion by hand. Each action passes through `commit`, which settles the dependencies of the
 * operations, opens the transaction, and shows the changed products once it has succeeded. Inside
 * the transaction, products and receipts are read again and a plan is made from them, so what the
 * screen held doesn't decide the stock. The products and their outbox operations are written
 * first, then the receipt, then the import's transfer record. A thrown error carries the text for
 * the person.
 */
import { firstText } from "../../../core/rules/text";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { sendRestoredProducts } from "../../../inventory/sync/restoredProduct";
import type { LocalTransaction } from "../../../local-first/localWork";
import type { OutboxOperationInput } from "../../../local-first/outboxTypes";
import { prepareRecord } from "../../../local-first/recordCache";
import { markWaiting } from "../../../local-first/recordStamps";
import type { createImportActions } from "../importActions";
import { listEnteredUnits } from "../importedStock";
import type { AppliedImportEntry, ImportReceipt, ImportRecord } from "../importRecord";
import { type ImportStockChange, planImportStockOperations } from "../importStockChange";
import { buildImportRowKey, type ImportActivity, type LocalImportRecord, saveImportLocally } from "../importStore";
import { listIds } from "../normalizeImport";
import {
  applyImportReceiptToInventory,
  type ImportReceiptInput,
  reverseImportReceiptInventory,
  saveImportReceipt,
} from "../receiptStore";
import { type ImportTransferChange, updateImportInventoryTransfer } from "../transferStore";
import { listDamagedUnits } from "./enteredGoods";
import { buildImportProductId, type ImportEntryPlan, isApplied, planImportInventoryEntry } from "./entryPlan";
import { describePlanFault } from "./planTexts";
import { isEntering, startReceipt } from "./receiptLine";
import { planImportInventoryReversal } from "./reversalPlan";

/**
 * What these actions need from their surroundings: a way to commit a change to an import, and the
 * author and screen of the current change.
 */
interface ReceiptShell extends Pick<ReturnType<typeof createImportActions>, "commitImportChange"> {
  /** Returns who is working, and how to show changed products on the screen. */
  beginLocalChange(): {
    author: Pick<OutboxOperationInput, "profileId" | "userId">;
    show(collection: "inventory", ...products: InventoryProduct[]): void;
  };
}

/** The import, the receipt and the products as the device holds them after the change. */
export interface MovedReceipt {
  importRecord: LocalImportRecord;
  receipt: ImportReceipt;
  /**
   * Empty after a receipt was queued, because no stock moves then.
   */
  products: readonly InventoryProduct[];
}

interface ReceiptEntry {
  /** How the goods came in, for the record of the import's inventory entries and for its history. */
  transfer: Pick<ImportTransferChange, "mode" | "activityType" | "activityLabel">;
  /** Returns the changes to the import itself, if the entry causes any. `opened` is the version that was edited. */
  describeImport?: (
    plan: ImportEntryPlan,
    receiptId: string,
  ) => { importRecord: ImportRecord; opened: ImportRecord | null; activity: ImportActivity };
}

/**
 * Creates the actions that bring the goods of an import into the inventory and take them out again. The products, their
 * operations for the cloud, the receipt and the import change in one transaction. Each action rejects with a text for
 * the person when the goods can't be moved.
 */
export function createReceiptStockActions({ beginLocalChange, commitImportChange }: ReceiptShell) {
  // Frames the three actions. `work` gets the open transaction and must do all its reading and
  // writing through it.
  async function commit(
    importRecord: ImportRecord,
    productIds: readonly string[],
    work: (goods: MovingGoods) => Promise<MovedReceipt>,
  ) {
    const { author, show } = beginLocalChange();
    const { storeId } = importRecord;
    // This is awaited before the transaction starts. The result goes into the operations of the
    // change as their dependencies.
    const dependencies = await sendRestoredProducts(productIds, storeId, author);
    const operation = { ...author, storeId, dependencies };
    const moved = await commitImportChange(
      importRecord,
      (transaction) => {
        // Binds the transaction and the author, so the work can save products only together with
        // the operations that describe their change.
        const keepProducts: KeepProducts = (...changed) => writeProducts(transaction, operation, ...changed);
        return work({ transaction, importRecord, keepProducts });
      },
      ["inventory"],
    );
    // Reached only if the commit succeeded. A rejected change leaves the screen as it was.
    show("inventory", ...moved.products);
    return moved;
  }

  return {
    /** Enters the goods of a receipt. One that was taken back before is entered as a new receipt. */
    enterReceipt: (importRecord: ImportRecord, receipt: ImportReceiptInput, entry: ReceiptEntry) =>
      commit(importRecord, listProductIds(importRecord, receipt), (goods) =>
        enterGoods(goods, startReceipt(receipt), entry),
      ),
    // Takes just the receipt's id, since the receipt itself is read inside the transaction. An
    // import without a transfer record passes no product ids.
    reverseReceipt: (importRecord: ImportRecord, receiptId: string) =>
      commit(importRecord, importRecord.inventoryTransfer?.inventoryProductIds ?? [], (goods) =>
        takeBackGoods(goods, receiptId),
      ),
    /** Registers a receipt whose products are completed by hand, one after the other. */
    queueReceipt: (importRecord: ImportRecord, receipt: ImportReceiptInput) =>
      commit(importRecord, [], (goods) => queueGoods(goods, receipt)),
  };
}

interface MovingGoods {
  transaction: LocalTransaction;
  importRecord: ImportRecord;
  keepProducts: KeepProducts;
}

/**
 * Checks, plans and stores an entry. The receipt has already passed through `startReceipt`, so one
 * that was reversed earlier arrives with a new id and isn't mistaken for a known one.
 */
async function enterGoods(
  { transaction, importRecord, keepProducts }: MovingGoods,
  receipt: ImportReceiptInput,
  { transfer, describeImport }: ReceiptEntry,
): Promise<MovedReceipt> {
  const { storeId, id: importId } = importRecord;
  await refuseKnownGoods(transaction, importRecord, receipt);
  // The ids include those that new products would get. A product created by an earlier entry is
  // therefore found and receives the units instead of being created again.
  const inventory = await readProducts(transaction, listProductIds(importRecord, receipt));
  const plan = planImportInventoryEntry(importRecord, receipt, inventory);
  // Refuses "noop" and "already_applied" as well as "blocked". The first two carry no errors, so
  // they get the general text.
  if (plan.status !== "ready") throw new Error(describePlanFault(plan) || "no hay stock listo para ingresar");

  const origin = { mode: "apply", importId, receiptId: firstText(receipt.id) } as const;
  // One stock change for each ready line. Deduplicated lines are left out because their units are
  // in the product already. Two lines for one product give two changes, each with the product as
  // it was after that line.
  const lines = plan.entries.flatMap(({ status, after, itemId, stockToEnter }): ImportStockChange[] => {
    const orderedQuantity = importRecord.items.find(({ id }) => id === itemId)?.quantity;
    // Also true when the import has no transfer record yet.
    const isFirstEntry = !importRecord.inventoryTransfer?.importedItemIds.includes(itemId);
    const line = { ...origin, receiptEntry: { itemId, stockToEnter }, orderedQuantity, isFirstEntry };
    return status === "ready" && after ? [{ ...line, product: after }] : [];
  });
  // The patches hold the final state of each product, while the lines hold the steps that led
  // there.
  const products = await keepProducts(plan.inventoryPatches, lines);
  const applied = await applyImportReceiptToInventory(transaction, importRecord, receipt, plan);
  const changed = describeImport?.(plan, applied.id);
  // The import's own changes are stored before the transfer is updated, because the version
  // returned at the end comes from that update.
  if (changed) {
    await saveImportLocally(transaction, changed.importRecord, storeId, changed.opened, changed.activity);
  }
  // In a ready plan these are the ready and the deduplicated lines. Both have their goods in the
  // inventory, so both items count as imported.
  const entered = plan.entries.filter(({ after }) => after);
  const saved = await updateImportInventoryTransfer(transaction, {
    ...transfer,
    storeId,
    importId,
    status: "applied",
    receiptId: applied.id,
    pendingItemIds: [],
    importedItemIds: entered.map(({ itemId }) => itemId),
    inventoryProductIds: entered.map(({ inventoryProductId }) => inventoryProductId),
    damagedUnits: listDamagedUnits(applied),
  });
  return { importRecord: requireImport(saved), receipt: applied, products };
}

/**
 * Undoes one receipt. The difficult part is the import's transfer record: an item or product may
 * be removed from it only if no other receipt brought it in.
 */
async function takeBackGoods(
  { transaction, importRecord, keepProducts }: MovingGoods,
  receiptId: string,
): Promise<MovedReceipt> {
  const { storeId, id: importId } = importRecord;
  // The receipt is read from the device, because another window may have taken it back already.
  const receipt = await readReceipt(transaction, importRecord, receiptId);
  if (!receipt) throw new Error("la recepción ya no está en este dispositivo");
  // A receipt that was never entered has no entries here.
  const applied = receipt.inventoryApplication?.entries ?? [];
  const productIds = applied.map(({ inventoryProductId }) => inventoryProductId);
  const plan = planImportInventoryReversal(receipt, await readProducts(transaction, productIds));
  if (plan.status !== "ready") throw new Error("no hay nada de esta recepción en el inventario");

  // Entries whose product is gone, or is still the same object as before, changed nothing and send
  // no operation.
  const lines = plan.entries.flatMap(({ before, after: product, entered }): ImportStockChange[] =>
    product && product !== before ? [{ mode: "reversal", product, importId, receiptId, receiptEntry: entered }] : [],
  );
  const products = await keepProducts(plan.inventoryPatches, lines);
  const reversed = await reverseImportReceiptInventory(transaction, importRecord, receipt, plan);
  // Items that also came in with another receipt are still in the inventory, even if another device entered them.
  const left = new Map(plan.entries.flatMap(({ after }) => (after ? [[after.id, after] as const] : [])));
  // Two sources are joined: lots of this import that remain in the products, and entries of its
  // other applied receipts on this device. Either one is enough to keep an item.
  const others = [...listLinesIn([...left.values()], importId), ...(await listEnteredElsewhere(transaction, receipt))];
  // If item A came with receipts r1 and r2, taking back r1 still finds A through r2. A then stays
  // imported and doesn't become pending.
  const itemIds = applied.map(({ itemId }) => itemId).filter((id) => !others.some(({ itemId }) => itemId === id));
  // The same test by product, because two items can share one product.
  const isAlone = (id: string) => !others.some(({ inventoryProductId }) => inventoryProductId === id);
  const saved = await updateImportInventoryTransfer(transaction, {
    storeId,
    importId,
    status: "pending",
    mode: "receipt_reversed",
    receiptId,
    pendingItemIds: itemIds,
    removeImportedItemIds: itemIds,
    removeInventoryProductIds: productIds.filter(isAlone),
    activityType: "inventory_transfer_reversed",
    activityLabel: "Productos de importación retirados del inventario",
  });
  return { importRecord: requireImport(saved), receipt: reversed, products };
}

/**
 * Registers the receipt without touching any product. The same pending items are written to the
 * receipt and to the import's transfer record, so the two agree.
 */
async function queueGoods(
  { transaction, importRecord }: MovingGoods,
  given: ImportReceiptInput,
): Promise<MovedReceipt> {
  const pendingItemIds = listIds(given.items?.map(({ itemId }) => itemId));
  const updatedAt = new Date().toISOString();
  // Storing `inventoryConfiguration` has a later effect: `startReceipt` gives such a receipt a new
  // id if it is entered as a whole afterwards.
  const receipt = await saveImportReceipt(transaction, importRecord, {
    ...given,
    status: "inventory_configuration_pending",
    inventoryConfiguration: { status: "queued", pendingItemIds, savedItems: [], skippedItemIds: [], updatedAt },
  });
  const saved = await updateImportInventoryTransfer(transaction, {
    storeId: importRecord.storeId,
    importId: importRecord.id,
    receiptId: receipt.id,
    pendingItemIds,
    status: "queued",
    mode: "configure_now",
    activityType: "inventory_configuration_queued",
    activityLabel: "Productos enviados a configuración de inventario",
  });
  return { importRecord: requireImport(saved), receipt, products: [] };
}

type KeepProducts = (
  products: readonly InventoryProduct[],
  lines: readonly ImportStockChange[],
) => Promise<InventoryProduct[]>;

/** Saves the products with an operation for each line, and returns them as the device holds them. */
async function writeProducts(
  transaction: LocalTransaction,
  change: Pick<OutboxOperationInput, "storeId" | "profileId" | "userId" | "dependencies">,
  products: readonly InventoryProduct[],
  lines: readonly ImportStockChange[],
): Promise<InventoryProduct[]> {
  // Products and operations are linked by id: an operation's `entityId` is the id of the product
  // it changes.
  const operations = planImportStockOperations(change, lines);
  const saved = products.map((product) => {
    // Several lines can change one product. The product is marked with the last of its operations,
    // the one that completes its final state.
    const last = operations.findLast(({ entityId }) => entityId === product.id);
    // A product without an operation, such as one whose line was deduplicated, isn't marked as
    // waiting.
    const waiting = last ? markWaiting(product, "import-inventory", last.clientMutationId) : product;
    return prepareRecord("inventory", change.storeId, waiting);
  });
  // Both kinds of record go into the same transaction, so a changed product isn't stored without
  // the operation that tells the cloud.
  await Promise.all([
    ...saved.map((product) => transaction.put("inventory", product)),
    ...operations.map((operation) => transaction.put("outbox", operation)),
  ]);
  return saved;
}

const readReceipt = (
  transaction: LocalTransaction,
  { storeId, id }: ImportRecord,
  receiptId: string,
): Promise<ImportReceipt | undefined> =>
  transaction.get("import_receipts", `${buildImportRowKey(storeId, id)}:receipt:${receiptId}`);

type EnteredLine = Pick<AppliedImportEntry, "itemId" | "inventoryProductId">;

/**
 * Lists which items of the import still have units in the given products. A lot without an item id
 * gives an empty one.
 */
const listLinesIn = (products: readonly InventoryProduct[], importId: string): EnteredLine[] =>
  products.flatMap((product) =>
    listEnteredUnits(product, importId).map(({ importItemId = "" }) => ({
      itemId: importItemId,
      inventoryProductId: product.id,
    })),
  );

async function listEnteredElsewhere(
  transaction: LocalTransaction,
  { storeId, importId, id }: ImportReceipt,
): Promise<EnteredLine[]> {
  const receipts = await transaction.list<ImportReceipt>("import_receipts", "storeId", storeId);
  // Leaves out the receipt being taken back, and those that are reversed or merely queued, since
  // they hold no goods in the inventory.
  const others = receipts.filter((other) => other.importId === importId && other.id !== id && isApplied(other));
  return others.flatMap(({ inventoryApplication }) => inventoryApplication?.entries ?? []);
}

/** Rejects goods that another window or device has entered while somebody was counting here. */
async function refuseKnownGoods(
  transaction: LocalTransaction,
  importRecord: ImportRecord,
  receipt: ImportReceiptInput,
): Promise<void> {
  // The first check is about the receipt: the same one may have been entered from another window.
  const known = await readReceipt(transaction, importRecord, firstText(receipt.id));
  if (known && isApplied(known)) throw new Error("esta recepción ya fue ingresada a inventario");
  const stored = await transaction.get<ImportRecord>(
    "imports",
    buildImportRowKey(importRecord.storeId, importRecord.id),
  );
  const seen = importRecord.inventoryTransfer?.importedItemIds ?? [];
  // The second check is about items. If the person's version knew item a and the stored one has a
  // and b, then b was entered meanwhile. Item a may be entered again, as with a second delivery.
  const entered = stored?.inventoryTransfer?.importedItemIds.filter((id) => !seen.includes(id)) ?? [];
  // Lines that bring no units may name such an item without causing a refusal.
  const line = receipt.items?.find((each) => isEntering(each) && entered.includes(firstText(each.itemId)));
  if (line) throw new Error(`«${firstText(line.name)}» ya entró al inventario desde otro dispositivo`);
}

/**
 * Collects each product the plan might look up: those linked by the items, those the items would
 * create, and those chosen on the lines. Blanks and duplicates are removed in `readProducts`.
 */
const listProductIds = ({ id, items }: ImportRecord, receipt: ImportReceiptInput): string[] => [
  ...items.flatMap((item) => [item.linkedInventoryProductId, buildImportProductId(id, item.id)]),
  ...(receipt.items ?? []).map((line) => firstText(line.linkedInventoryProductId)),
];

/** Reads the products as they are now, since a sale may have changed them meanwhile. */
async function readProducts(transaction: LocalTransaction, ids: readonly string[]): Promise<InventoryProduct[]> {
  const ownIds = [...new Set(ids)].filter(Boolean);
  const products = await Promise.all(ownIds.map((id) => transaction.get<InventoryProduct>("inventory", id)));
  // Products the device doesn't hold are dropped. The entry plan then treats them as missing, or
  // creates them if the line asks for that.
  return products.filter((product) => product !== undefined);
}

/**
 * Turns a missing import into a rejection. It is called inside the transaction's work, so the
 * action fails instead of reporting moved goods.
 */
function requireImport(saved: LocalImportRecord | null): LocalImportRecord {
  if (!saved) throw new Error("guarda la importación primero");
  return saved;
}
