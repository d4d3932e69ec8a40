/*
 * Stores the receipts of an import and records what entering or taking back their goods did to the
 * inventory. Every path ends in saveImportReceipt, which normalizes the receipt and puts it into
 * the transaction of the caller. Applying and reversing first set the status and the
 * `inventoryApplication`, save without the usual log entry, and then log an activity of their own.
 * The stock itself isn't changed here: the plans arrive ready made, and their patches are only
 * counted.
 */
import { isRecord, toFields } from "../../core/rules/cloudValues";
import { asArray, firstText, toText } from "../../core/rules/text";
import type { LocalTransaction } from "../../local-first/localWork";
import { parseImportNumber } from "./importNumbers";
import type {
  AppliedImportEntry,
  ImportInventoryAction,
  ImportInventoryApplication,
  ImportInventoryConfiguration,
  ImportReceipt,
  ImportReceiptLine,
  ImportRecord,
  Typed,
} from "./importRecord";
import { buildImportRowKey, createImportId, logImportActivity } from "./importStore";
import { listIds } from "./normalizeImport";

/** A receipt as it is being typed, or as the device holds it. */
export interface ImportReceiptInput extends Typed<Omit<ImportReceipt, "items">> {
  items?: readonly Typed<ImportReceiptLine>[];
}

/**
 * The least that is needed to tie a receipt to its import, so a caller doesn't have to hold the
 * whole record.
 */
type ImportIdentity = Pick<ImportRecord, "id" | "storeId">;

/**
 * Callers should go on with the receipt that is returned and not with the one they gave, since the
 * id may have been created here and `updatedAt` is new. `log: false` is for callers that write a
 * more exact activity themselves; otherwise one action would appear twice in the history.
 */
export async function saveImportReceipt(
  transaction: LocalTransaction,
  importRecord: ImportIdentity,
  given: ImportReceiptInput,
  { log = true } = {},
): Promise<ImportReceipt> {
  const receipt = normalizeImportReceipt(importRecord, given);
  await transaction.put("import_receipts", receipt);
  if (log) {
    // Two lines with 10 and 5 units received are logged as 2 products and 15 units. Damaged and
    // missing units have their own fields and aren't subtracted here.
    const receivedQuantity = receipt.items.reduce((sum, line) => sum + line.receivedQuantity, 0);
    const metadata = { receiptId: receipt.id, productsCount: receipt.items.length, receivedQuantity };
    const said = { type: "receipt_saved", label: "Recepcion registrada localmente", metadata };
    // The activity takes the time of the receipt, so that both carry the same moment.
    await logImportActivity(transaction, { ...identify(importRecord), ...said, createdAt: receipt.updatedAt });
  }
  return receipt;
}

/**
 * Renames the id of the import to `importId`, because in receipts and activities `id` would mean
 * their own.
 */
const identify = ({ id, storeId }: ImportIdentity) => ({ storeId, importId: id });

function normalizeImportReceipt(importRecord: ImportIdentity, given: ImportReceiptInput): ImportReceipt {
  const now = new Date().toISOString();
  // The key below contains this id. Saving again with the same id therefore gives the same key,
  // while a receipt without one gets a new id and becomes a separate receipt.
  const id = firstText(given.id) || createImportId("import-receipt");
  const { inventoryApplication, inventoryConfiguration } = given;
  // `createdAt` survives later saves, whereas `updatedAt` is set anew each time and ignores the
  // given one. The application is kept whole, so its idempotency key, entries and reversal come
  // through a later save. The configuration is rebuilt field by field instead.
  return {
    id,
    key: `${buildImportRowKey(importRecord.storeId, importRecord.id)}:receipt:${id}`,
    ...identify(importRecord),
    createdAt: firstText(given.createdAt, now),
    updatedAt: now,
    status: firstText(given.status, "local_pending_inventory"),
    items: (given.items ?? []).map(normalizeLine),
    notes: firstText(given.notes),
    inventoryApplication: isRecord(inventoryApplication)
      ? (inventoryApplication as unknown as ImportInventoryApplication)
      : null,
    inventoryConfiguration: isRecord(inventoryConfiguration) ? normalizeConfiguration(inventoryConfiguration) : null,
  };
}

/**
 * A line without an action gets "receive_later", so a missing choice doesn't read as a decision to
 * enter the goods.
 */
function normalizeLine(given: Typed<ImportReceiptLine>): ImportReceiptLine {
  return {
    itemId: firstText(given.itemId),
    name: firstText(given.name),
    expectedQuantity: parseImportNumber(given.expectedQuantity),
    receivedQuantity: parseImportNumber(given.receivedQuantity),
    damagedQuantity: parseImportNumber(given.damagedQuantity),
    missingQuantity: parseImportNumber(given.missingQuantity),
    action: firstText(given.action, "receive_later") as ImportInventoryAction,
    linkedInventoryProductId: firstText(given.linkedInventoryProductId),
    linkedVariantId: firstText(given.linkedVariantId),
    linkedComponentId: firstText(given.linkedComponentId),
    notes: firstText(given.notes),
  };
}

/**
 * Rebuilds the progress of entering the goods. A status other than the three named ones becomes
 * "pending", and the id lists lose empty and repeated entries.
 */
export function normalizeConfiguration(given: Typed<ImportInventoryConfiguration>): ImportInventoryConfiguration {
  const savedItems = asArray(given.savedItems).map((item) => {
    const { itemId, inventoryProductId, savedAt, stockToEnter } = toFields(item);
    // Spreading `false` adds nothing, so the field is absent when no number was stored. That keeps
    // "not known" apart from a stock of 0.
    return {
      ...(typeof stockToEnter === "number" && { stockToEnter }),
      itemId: firstText(itemId),
      inventoryProductId: firstText(inventoryProductId),
      savedAt: toText(savedAt),
    };
  });
  const status = toText(given.status);
  // A saved item links a line of the import to a product of the inventory. With either id missing
  // it links nothing and is dropped.
  return {
    status: status === "queued" || status === "partially_applied" || status === "applied" ? status : "pending",
    pendingItemIds: listIds(given.pendingItemIds),
    savedItems: savedItems.filter(({ itemId, inventoryProductId }) => itemId && inventoryProductId),
    skippedItemIds: listIds(given.skippedItemIds),
    updatedAt: toText(given.updatedAt),
  };
}

/** What entering the goods of a receipt does to the inventory. */
interface ReceiptApplicationPlan {
  /**
   * Goes into the stored application and also into the activity, so the two can be matched later.
   */
  idempotencyKey: string;
  totals?: ImportInventoryApplication["totals"];
  entries: readonly AppliedImportEntry[];
  /**
   * Only their number is read here, as `productsCount` in the activity and in the reversal.
   */
  inventoryPatches: readonly unknown[];
}

/**
 * Records in the receipt what its goods did to the inventory, so that they are entered only once and can be taken back.
 */
export async function applyImportReceiptToInventory(
  transaction: LocalTransaction,
  importRecord: ImportIdentity,
  receipt: ImportReceiptInput,
  { idempotencyKey, totals = {}, entries, inventoryPatches }: ReceiptApplicationPlan,
): Promise<ImportReceipt> {
  // Keeps only entries that have both a product and a state after the change. The others left
  // nothing in the inventory that could be taken back.
  const inventoryApplication: ImportInventoryApplication = {
    status: "applied",
    idempotencyKey,
    appliedAt: new Date().toISOString(),
    totals,
    entries: entries.filter(({ after, inventoryProductId }) => after && inventoryProductId).map(keepEntry),
  };
  // The spread comes first, so that the new status and application replace those of the given
  // receipt. The caller's object stays as it was.
  const changed = { ...receipt, status: "inventory_applied", inventoryApplication };
  const saved = await saveImportReceipt(transaction, importRecord, changed, { log: false });
  // Runs after the save because it needs `saved.id`: the given receipt may have had no id yet.
  await logImportActivity(transaction, {
    ...identify(importRecord),
    type: "inventory_receipt_applied",
    label: "Recepcion ingresada a inventario",
    metadata: {
      receiptId: saved.id,
      idempotencyKey,
      stockToEnter: totals.stockToEnter ?? 0,
      productsCount: inventoryPatches.length,
    },
  });
  return saved;
}

/** Returns the entry without the fields that only the planning needs. */
function keepEntry(entry: AppliedImportEntry): AppliedImportEntry {
  // The fields are picked by name, so one added to AppliedImportEntry is left out of stored
  // receipts until it is listed here too.
  const { itemId, name, action, expectedQuantity, receivedQuantity, damagedQuantity, missingQuantity } = entry;
  const { stockToEnter, finalUnitCostCop, inventoryProductId, before, after } = entry;
  return {
    itemId,
    name,
    action,
    expectedQuantity,
    receivedQuantity,
    damagedQuantity,
    missingQuantity,
    stockToEnter,
    finalUnitCostCop,
    inventoryProductId,
    before,
    after,
  };
}

/**
 * A reversal brings no key and no totals, as those of the earlier application stay in the receipt.
 */
type ReceiptReversalPlan = Pick<ReceiptApplicationPlan, "entries" | "inventoryPatches">;

/**
 * Marks the application as reversed instead of removing it, so the receipt still shows what was
 * entered, when, and what the reversal did.
 */
export async function reverseImportReceiptInventory(
  transaction: LocalTransaction,
  importRecord: ImportIdentity,
  receipt: ImportReceiptInput,
  { entries, inventoryPatches }: ReceiptReversalPlan,
): Promise<ImportReceipt> {
  const productsCount = inventoryPatches.length;
  // The old application is spread first: `appliedAt`, the totals and the original entries remain,
  // and only the status changes from "applied" to "reversed". The entries of the reversal go under
  // `reversal`, where they can't overwrite the original ones. A receipt without an application
  // starts from what `toFields` makes of the missing value.
  const inventoryApplication = {
    ...toFields(receipt.inventoryApplication),
    status: "reversed",
    reversedAt: new Date().toISOString(),
    reversal: {
      entries: entries.map(({ itemId, name, inventoryProductId, before, after }) => {
        return { itemId, name, inventoryProductId, before, after };
      }),
      productsCount,
    },
  };
  const changed = { ...receipt, status: "inventory_reversed", inventoryApplication };
  // Saves without the usual entry, since the reversal is logged under its own type right after.
  const saved = await saveImportReceipt(transaction, importRecord, changed, { log: false });
  await logImportActivity(transaction, {
    ...identify(importRecord),
    type: "inventory_receipt_reversed",
    label: "Ingreso a inventario reversado localmente",
    metadata: { receiptId: saved.id, productsCount },
  });
  return saved;
}
