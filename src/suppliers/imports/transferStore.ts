/*
 * Keeps two records in step while the goods of an import enter the inventory: the transfer on the
 * import and the configuration on a receipt. Recording a product's outcome moves its item between
 * the receipt's lists, saves the receipt, and then passes the new status and pending ids on to the
 * import. The transfer can also be changed directly, without a receipt being touched. All reads
 * and writes go through the transaction that the caller passes in.
 */
import type { LocalTransaction } from "../../local-first/localWork";
import type {
  AppliedImportEntry,
  ImportInventoryApplication,
  ImportInventoryConfiguration,
  ImportInventoryTransfer,
  ImportReceipt,
  ImportRecord,
} from "./importRecord";
import { buildImportRowKey, type LocalImportRecord, writeChangedImport } from "./importStore";
import { listIds, normalizeImportTransfer } from "./normalizeImport";
import { normalizeConfiguration, saveImportReceipt } from "./receiptStore";

/**
 * A change of what an import has in the inventory. `pendingItemIds` replaces the known ids, and `damagedUnits` what was
 * known of the same receipt. The other lists are added to the known ones.
 */
export interface ImportTransferChange extends Partial<Omit<ImportInventoryTransfer, "updatedAt">> {
  storeId: string;
  importId: string;
  /**
   * Taken out after `importedItemIds` has been added, so an id that is in both lists ends up
   * removed.
   */
  removeImportedItemIds?: string[];
  removeInventoryProductIds?: string[];
  activityType?: string;
  activityLabel?: string;
}

/** Returns null when the device doesn't have the import. */
export async function updateImportInventoryTransfer(
  transaction: LocalTransaction,
  { storeId, importId, activityType, activityLabel, ...change }: ImportTransferChange,
): Promise<LocalImportRecord | null> {
  if (!storeId || !importId) return null;
  const stored = await transaction.get<ImportRecord>("imports", buildImportRowKey(storeId, importId));
  if (!stored) return null;
  const inventoryTransfer = changeTransfer(stored.inventoryTransfer, change);
  const { status, mode, importedItemIds, pendingItemIds } = inventoryTransfer;
  // The counts come from the changed transfer, so the activity shows the state after this step.
  return writeChangedImport(transaction, { ...stored, inventoryTransfer }, storeId, {
    type: activityType || "inventory_transfer_updated",
    label: activityLabel || "Ingreso de importacion a inventario actualizado",
    metadata: { status, mode, importedCount: importedItemIds.length, pendingCount: pendingItemIds.length },
  });
}

function changeTransfer(
  stored: ImportInventoryTransfer | null,
  change: Omit<ImportTransferChange, "storeId" | "importId">,
): ImportInventoryTransfer {
  const known = normalizeImportTransfer(stored ?? {});
  const without = (ids: string[], removed: string[] = []) => ids.filter((id) => !removed.includes(id));
  // Builds a whole new transfer instead of altering the stored one. An empty status, mode or
  // receipt id in the change keeps the known value. The new `updatedAt` matters beyond this store:
  // `resumeReceipt` compares it with the receipt's own time to decide whether to leave out goods
  // that were entered meanwhile.
  return {
    status: change.status || known.status,
    mode: change.mode || known.mode,
    receiptId: change.receiptId || known.receiptId,
    importedItemIds: without(listIds(known.importedItemIds, change.importedItemIds), change.removeImportedItemIds),
    pendingItemIds: listIds(change.pendingItemIds),
    skippedItemIds: listIds(known.skippedItemIds, change.skippedItemIds),
    inventoryProductIds: without(
      listIds(known.inventoryProductIds, change.inventoryProductIds),
      change.removeInventoryProductIds,
    ),
    damagedUnits: [
      ...known.damagedUnits.filter(({ receiptId }) => receiptId !== change.receiptId),
      ...(change.damagedUnits ?? []),
    ],
    updatedAt: new Date().toISOString(),
  };
}

export interface ConfiguredImportProduct {
  storeId: string;
  importId: string;
  receiptId: string;
  importItemId: string;
  /**
   * The ids of other items that were skipped together with this one. They are recorded together, because each
   * transaction writes the whole import with its photos.
   */
  otherItemIds?: readonly string[];
  /**
   * Without this id, the outcome "saved" is treated like "skipped", because there is no product to
   * refer to.
   */
  inventoryProductId?: string;
  /** The number of units with which the product was saved. */
  stockToEnter?: number;
  /** "skipped" means put off for later, "reverted" means undone after it was saved. */
  outcome?: "saved" | "skipped" | "reverted";
}

interface ConfiguredImport {
  receipt: ImportReceipt;
  /**
   * Null when the device has the receipt but not its import. The receipt has been saved even then.
   */
  importRecord: LocalImportRecord | null;
}

/**
 * Records what happened to a product that is completed in the inventory's own form. Returns null when the device
 * doesn't know the receipt.
 */
export async function recordImportProductConfiguration(
  transaction: LocalTransaction,
  product: ConfiguredImportProduct,
): Promise<ConfiguredImport | null> {
  const { storeId, importId, receiptId, importItemId } = product;
  if (!storeId || !importId || !receiptId || !importItemId) return null;

  const key = `${buildImportRowKey(storeId, importId)}:receipt:${receiptId}`;
  const stored = await transaction.get<ImportReceipt>("import_receipts", key);
  if (!stored) return null;
  // Serves only to look up the unit costs. If the import isn't on the device, the work goes on and
  // the costs become 0.
  const importRecord = await transaction.get<ImportRecord>("imports", buildImportRowKey(storeId, importId));
  const configuration = noteOutcome(stored.inventoryConfiguration, product);
  const receipt = await saveImportReceipt(
    transaction,
    { id: importId, storeId },
    {
      ...stored,
      status: configuration.status === "applied" ? "inventory_applied" : "inventory_configuration_pending",
      inventoryConfiguration: configuration,
      inventoryApplication: describeConfigured(stored, configuration, importRecord),
    },
    { log: false },
  );
  // The transfer update reads the import again within the same transaction, so it starts from the
  // row as it is after the receipt was saved.
  return {
    receipt,
    importRecord: await updateImportInventoryTransfer(transaction, describeTransfer(product, configuration)),
  };
}

function noteOutcome(
  stored: ImportInventoryConfiguration | null,
  { importItemId, otherItemIds = [], inventoryProductId, stockToEnter, outcome = "saved" }: ConfiguredImportProduct,
): ImportInventoryConfiguration {
  const known = normalizeConfiguration(stored ?? {});
  const itemIds = [importItemId, ...otherItemIds];
  const isOther = (id: string) => !itemIds.includes(id);
  // The ids are first taken out of all three lists and then added where they belong now. That way,
  // recording the same item twice replaces its entry instead of doubling it, and a skipped item
  // can still be saved later.
  const pendingItemIds = known.pendingItemIds.filter(isOther);
  const savedItems = known.savedItems.filter(({ itemId }) => isOther(itemId));
  const skippedItemIds = known.skippedItemIds.filter(isOther);
  const updatedAt = new Date().toISOString();
  // A reverted item also goes to the skipped ones, not back to the pending ones. It therefore
  // doesn't hold up the status of the receipt.
  if (outcome === "saved" && inventoryProductId) {
    savedItems.push({ itemId: importItemId, inventoryProductId, savedAt: updatedAt, stockToEnter });
  } else skippedItemIds.push(...itemIds);
  const status = getConfigurationStatus(pendingItemIds.length > 0, savedItems.length > 0);
  return { status, pendingItemIds, savedItems, skippedItemIds, updatedAt };
}

/**
 * Skipped items don't count here. With a and b pending, saving a gives "partially_applied", and
 * skipping b then gives "applied". Reverting a after that leaves nothing pending and nothing
 * saved, which gives "pending".
 */
function getConfigurationStatus(hasPending: boolean, hasSaved: boolean): ImportInventoryConfiguration["status"] {
  if (hasPending) return hasSaved ? "partially_applied" : "queued";
  return hasSaved ? "applied" : "pending";
}

/** Describes what each saved product brought into the inventory, so that it can be taken back. */
function describeConfigured(
  receipt: ImportReceipt,
  { pendingItemIds, savedItems, updatedAt }: ImportInventoryConfiguration,
  importRecord: ImportRecord | undefined,
): ImportInventoryApplication | null {
  // Reverting the only saved product leads here, and the receipt then has no application any more.
  if (!savedItems.length) return null;
  // The entries are rebuilt from the saved items each time, so a reverted product drops out by
  // itself. They set no `before` or `after`, which `planImportInventoryReversal` takes as the sign
  // of a new product that was configured by hand.
  const entries = savedItems.map(({ itemId, inventoryProductId, stockToEnter }): AppliedImportEntry => {
    const line = receipt.items.find((item) => item.itemId === itemId);
    const item = importRecord?.items.find(({ id }) => id === itemId);
    // The line is spread first so that the fields below win over its own. A given stock is kept
    // even when it is 0. Otherwise the usable units count: 10 received with 2 damaged give 8, and
    // the result never falls below 0.
    return {
      ...line,
      itemId,
      inventoryProductId,
      action: "create_product",
      stockToEnter: stockToEnter ?? Math.max(0, (line?.receivedQuantity ?? 0) - (line?.damagedQuantity ?? 0)),
      finalUnitCostCop: item?.calculated.landedUnitCostCop ?? 0,
    };
  });
  // The key is the same however often the receipt is recorded. `appliedAt` stays empty until no
  // item is pending.
  return {
    status: pendingItemIds.length ? "partially_applied" : "applied",
    idempotencyKey: `${receipt.storeId}:${receipt.importId}:${receipt.id}:configured-products`,
    appliedAt: pendingItemIds.length ? "" : updatedAt,
    totals: {},
    entries,
  };
}

function describeTransfer(
  { storeId, importId, receiptId, inventoryProductId, outcome = "saved", ...product }: ConfiguredImportProduct,
  { status, pendingItemIds }: ImportInventoryConfiguration,
): ImportTransferChange {
  const change = { storeId, importId, receiptId, status, mode: "configure_now", pendingItemIds };
  const itemIds = [product.importItemId, ...(product.otherItemIds ?? [])];
  const productIds = listIds([inventoryProductId]);
  // This condition has to match the one in `noteOutcome`. If they differed, the receipt could call
  // an item skipped while the import lists it as imported.
  if (outcome === "saved" && inventoryProductId) {
    return {
      ...change,
      importedItemIds: itemIds,
      inventoryProductIds: productIds,
      activityType: "inventory_product_configured",
      activityLabel: "Producto de importacion creado en inventario",
    };
  }
  // Undoes what saving added: the items and the product leave the import's lists, and the items
  // count as skipped.
  if (outcome === "reverted") {
    return {
      ...change,
      skippedItemIds: itemIds,
      removeImportedItemIds: itemIds,
      removeInventoryProductIds: productIds,
      activityType: "inventory_product_configuration_reverted",
      activityLabel: "Creacion de producto de importacion deshecha",
    };
  }
  return {
    ...change,
    skippedItemIds: itemIds,
    activityType: "inventory_product_configuration_skipped",
    activityLabel: "Producto de importacion pendiente para despues",
  };
}
