/*
 * Works out, without storing anything, what a receipt would do to the inventory. The import is
 * normalized, each receipt line is matched to its item, and the line then creates a product, adds
 * units to one, or leaves the inventory alone. A map of changed products runs through the lines,
 * so a later line starts from what an earlier one left. Faults are collected per line rather than
 * thrown, and one fault blocks the whole plan. Callers must therefore check `status` before they
 * use the patches, which are filled in even when another line is blocked.
 */
import { shortenId } from "../../../core/rules/recordIds";
import { roundTo } from "../../../core/rules/rounding";
import { firstText } from "../../../core/rules/text";
import { rememberPerRecord } from "../../../core/runtime/rememberPerRecord";
import type { ImportSource, InventoryProduct } from "../../../goods/model/productRecord";
import { findProductById } from "../../../goods/stock/findProduct";
import { buildImportStockLot, knowsImport, receiveImport } from "../importedStock";
import type { CalculatedImportItem, ImportReceiptLine, ImportRecord, Typed } from "../importRecord";
import { type ImportRecordInput, normalizeImportRecord } from "../normalizeImport";
import type { ImportReceiptInput } from "../receiptStore";
import { type CountedReceiptLine, isEntering, normalizeReceiptLine } from "./receiptLine";

/**
 * Each code has its text in `describePlanFault`, which looks it up by exactly this spelling.
 */
type ImportPlanError = "receipt_missing_id" | "import_item_missing" | "inventory_product_missing";

export interface ImportInventoryEntry extends CountedReceiptLine {
  /**
   * The product after the change, or else the one before it. Empty when neither exists, as for a
   * blocked line without a product.
   */
  inventoryProductId: string;
  /**
   * Whole pesos. It is 0 when the item is gone from the import or the exchange rate is unknown.
   */
  finalUnitCostCop: number;
  /** The difference between the expected and the received units. */
  differenceQuantity: number;
  /** The product before and after the line's units enter it. */
  before: InventoryProduct | null;
  after: InventoryProduct | null;
  errors: ImportPlanError[];
  /**
   * A deduplicated line found its goods in the product already and adds nothing. A skipped line
   * has no units to enter or an action that doesn't enter them.
   */
  status: "ready" | "deduplicated" | "skipped" | "blocked";
}

export interface ImportEntryPlan {
  status: "ready" | "noop" | "blocked" | "already_applied";
  idempotencyKey: string;
  /** The changed products in their final state. Each appears once. */
  inventoryPatches: InventoryProduct[];
  /**
   * One entry for each receipt line, in the same order, skipped and blocked lines included.
   */
  entries: ImportInventoryEntry[];
  /** The faults, each with the name of its line. */
  errors: string[];
  /**
   * `stockToEnter` sums the ready lines alone. `productsToPatch` includes the products that
   * `productsToCreate` counts: two existing products and one new one give 3 and 1.
   */
  totals: { stockToEnter: number; productsToPatch: number; productsToCreate: number };
}

const NOTHING = { stockToEnter: 0, productsToPatch: 0, productsToCreate: 0 };

/** The import is normalised once. It doesn't change while its products are counted, and there can be hundreds. */
const normalizeOnce = rememberPerRecord((given: ImportRecordInput) => normalizeImportRecord(given));

/**
 * Plans what entering a receipt does to the inventory. The lines are applied one after the other, because two of them
 * can bring units of the same product.
 */
export function planImportInventoryEntry(
  given: ImportRecordInput,
  receipt: ImportReceiptInput,
  activeInventory: readonly InventoryProduct[],
  now = new Date().toISOString(),
): ImportEntryPlan {
  const importRecord = normalizeOnce(given);
  const receiptId = firstText(receipt.id);
  // For store s1, import i1 and receipt r1 this gives "s1:i1:r1:inventory-receipt". A receipt
  // without an id gets "draft" here, but such a plan is blocked just below.
  const idempotencyKey = `${importRecord.storeId}:${importRecord.id}:${receiptId || "draft"}:inventory-receipt`;
  const empty = { idempotencyKey, inventoryPatches: [], entries: [], errors: [], totals: NOTHING };
  // The import's id is checked on the given record, not on the normalized one.
  if (!importRecord.storeId || !firstText(given.id) || !receiptId) {
    return { ...empty, status: "blocked", errors: ["receipt_missing_id"] };
  }
  // This stops an applied receipt alone. One with the status "reversed" passes, and `startReceipt`
  // gives it a new id before it is entered again.
  if (isApplied(receipt)) return { ...empty, status: "already_applied" };

  const changed = new Map<string, InventoryProduct>();
  const entries = (receipt.items ?? []).map((line) => {
    // The changed products come first. If two lines bring units of one product, the second must
    // build on the result of the first, or its patch would overwrite those units.
    const findProduct = (id: string) => changed.get(id) ?? findProductById(activeInventory, id) ?? null;
    const entry = planLine({ importRecord, receiptId, findProduct, now }, line);
    // A deduplicated line puts its unchanged product here too, so a plan made up of such lines is
    // still "ready", with 0 units to enter.
    if (entry.after && !entry.errors.length) changed.set(entry.after.id, entry.after);
    return entry;
  });
  // The code follows the last colon, so a name may contain colons itself. `describePlanFault`
  // splits the text at that place.
  const errors = entries.flatMap((entry) => entry.errors.map((error) => `${entry.name || entry.itemId}:${error}`));
  const isNew = ({ id }: InventoryProduct) => !findProductById(activeInventory, id);
  const inventoryPatches = [...changed.values()];
  const entering = entries.filter(({ status }) => status === "ready");
  return {
    status: errors.length ? "blocked" : inventoryPatches.length ? "ready" : "noop",
    idempotencyKey,
    inventoryPatches,
    entries,
    errors,
    totals: {
      stockToEnter: roundTo(
        entering.reduce((sum, { stockToEnter }) => sum + stockToEnter, 0),
        3,
      ),
      productsToPatch: inventoryPatches.length,
      productsToCreate: inventoryPatches.filter(isNew).length,
    },
  };
}

export const isApplied = ({ inventoryApplication }: ImportReceiptInput): boolean =>
  (inventoryApplication as { status?: unknown } | null | undefined)?.status === "applied";

interface LineContext {
  importRecord: ImportRecord;
  receiptId: string;
  findProduct: (id: string) => InventoryProduct | null;
  now: string;
}

/**
 * Combines the counted line with the outcome for its product. A line that doesn't enter units
 * still shows its linked product as `before`, but has no `after` and ends as "skipped".
 */
function planLine(context: LineContext, given: Typed<ImportReceiptLine>): ImportInventoryEntry {
  const item = context.importRecord.items.find(({ id }) => id === firstText(given.itemId));
  const line = normalizeReceiptLine(given, item);
  const { before, after, status, error } =
    item && isEntering(line)
      ? enterLine(context, line, item)
      : { before: context.findProduct(line.linkedInventoryProductId) };
  // A line without its item never reaches `enterLine`, so at most one of these two faults occurs.
  const errors = [...(item ? [] : (["import_item_missing"] as const)), ...(error ? [error] : [])];
  return {
    ...line,
    inventoryProductId: firstText(after?.id, before?.id),
    finalUnitCostCop: item ? getUnitCost(item) : 0,
    differenceQuantity: roundTo(line.expectedQuantity - line.receivedQuantity, 3),
    before,
    after: after ?? null,
    errors,
    status: errors.length ? "blocked" : (status ?? "skipped"),
  };
}

interface EnteredLine {
  before: InventoryProduct | null;
  after?: InventoryProduct;
  status?: ImportInventoryEntry["status"];
  error?: ImportPlanError;
}

/**
 * Decides between creating a product, recognizing goods that are already in it, and adding units.
 * The order matters: `knowsImport` is asked before `receiveImport`, so that known goods aren't
 * added a second time.
 */
function enterLine(context: LineContext, line: CountedReceiptLine, item: CalculatedImportItem): EnteredLine {
  const { importRecord, receiptId, findProduct, now } = context;
  const isNew = line.action === "create_product";
  // A linked product wins even when the action is to create one. Linking without a chosen product
  // leaves the id empty, which ends in "inventory_product_missing" when no product is found.
  const productId = line.linkedInventoryProductId || (isNew ? buildImportProductId(importRecord.id, item.id) : "");
  const source: ImportSource = {
    importId: importRecord.id,
    importCode: importRecord.code,
    importItemId: item.id,
    receiptId,
    ...(line.linkedVariantId && { variantId: line.linkedVariantId }),
    ...(line.linkedComponentId && { componentId: line.linkedComponentId }),
    quantity: line.stockToEnter,
    unitCost: getUnitCost(item),
  };
  const before = findProduct(productId);
  // If a product with this id exists already, a "create_product" line goes on below and adds its
  // units there.
  if (!before && isNew) {
    return { before, after: buildImportedProduct(productId, item, source, importRecord.storeId, now), status: "ready" };
  }
  if (before && knowsImport(before, source)) return { before, after: before, status: "deduplicated" };
  const patch = before && receiveImport(before, source, now);
  if (!patch) return { before, error: "inventory_product_missing" };
  return { before, after: { ...before, ...patch, updatedAt: now }, status: "ready" };
}

/**
 * Returns what one unit costs once it has arrived, in whole pesos. Without an exchange rate the cost is unknown. Then
 * it is 0, which leaves the product's cost unchanged.
 */
const getUnitCost = ({ calculated }: CalculatedImportItem) =>
  calculated.effectiveRate > 1 ? Math.round(calculated.landedUnitCostCop) : 0;

/** Builds the id of the product that an item becomes. Every device builds the same one. */
export function buildImportProductId(importId: string, itemId: string): string {
  // Import "Imp 7" and item "A/1" give "import-product-imp-7-a-1".
  const whole = `import-product-${importId}-${itemId}`.toLowerCase().replace(/[^a-z0-9_-]+/g, "-");
  // Runs of hyphens are merged after the replacement, because a replaced character can stand next
  // to a hyphen: "a -b" first becomes "a--b" and then "a-b".
  return shortenId(whole.replace(/-+/g, "-").replace(/^-|-$/g, ""));
}

function buildImportedProduct(
  id: string,
  item: CalculatedImportItem,
  source: ImportSource,
  storeId: string,
  now: string,
): InventoryProduct {
  // The stock and the first stock lot both come from `source`, whose quantity is the line's
  // undamaged units.
  return {
    id,
    storeId,
    ...describeImportedProduct(item),
    stock: source.quantity,
    categoryId: "",
    supplierIds: [],
    importSource: source,
    stockLots: [buildImportStockLot(source, now, 0)],
    createdAt: now,
    updatedAt: now,
  };
}

/** Returns what the import knows about a product. */
export function describeImportedProduct(item: CalculatedImportItem) {
  return {
    name: item.name,
    description: firstText(item.description, item.technicalSpecs),
    cost: getUnitCost(item),
    price: Math.round(item.salePriceCop),
    image: item.imageAsset,
    images: item.imageAsset ? [item.imageAsset] : [],
    supplierNameSnapshot: item.supplierName,
  };
}
