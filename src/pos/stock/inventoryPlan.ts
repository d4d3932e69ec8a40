import { isValidDocumentId, parseNonNegative, sanitizeForCloudWrite } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import type { InventoryProduct } from "../../inventory/model/productRecord";
import { isManualCartItem } from "../records/saleItems";
import { getPrimaryComponentGroupId, getRecipeLinesForLine, usesComponentStock } from "./componentRecipes";
import { findComponentItem, findLineComponentGroup, getComponentItemKey } from "./componentStock";
import { findProductById } from "./inventoryIndex";
import { sellsWithoutStock } from "./lineAvailability";
import {
  findLineProduct,
  findLineSource,
  getLineBarcode,
  getVariantAvailableStock,
  getVariantKey,
  type LineSource,
  type StockLine,
} from "./lineMatching";
import { getLineStockQuantity } from "./productWeightPricing";
import type { StockPatch } from "./stockFields";
import { patchComponentGroup, patchProduct } from "./stockPatches";
import {
  changeCode,
  countUnitsOfCode,
  createUnitChange,
  getTotalChange,
  takeUnits,
  type UnitChange,
} from "./unitChanges";

/** What a sale, an edit or a cancellation makes of one record. */
export interface InventoryPlanEntry {
  productId: string;
  before: StockPatch;
  after: StockPatch;
}

/** The records that a plan touches, in the order in which its lines reach them. */
type TouchedRecords = Map<string, TouchedRecord>;

interface TouchedRecord {
  record: InventoryProduct;
  isComponentGroup: boolean;
  /** By variant or component; a product without variants has one, under the empty text. */
  changes: Map<string, UnitChange>;
}

/** Returned lines come first, so that an edit can sell what it gives back. */
export function buildInventoryPlan({
  itemsToSell = [],
  itemsToRestore = [],
  activeInventory,
}: {
  itemsToSell?: readonly StockLine[];
  itemsToRestore?: readonly StockLine[];
  activeInventory: readonly InventoryProduct[];
}): InventoryPlanEntry[] {
  const touched: TouchedRecords = new Map();
  for (const line of itemsToRestore) applyLine(touched, activeInventory, line, getLineStockQuantity(line));
  // A line without a code takes whatever is left: it must not take what another one names.
  const [coded, uncoded] = [itemsToSell.filter(getLineBarcode), itemsToSell.filter((line) => !getLineBarcode(line))];
  for (const line of [...coded, ...uncoded]) applyLine(touched, activeInventory, line, -getLineStockQuantity(line));
  return [...touched].map(([productId, { record, isComponentGroup, changes }]) => {
    const { before, after } = isComponentGroup ? patchComponentGroup(record, changes) : patchProduct(record, changes);
    return { productId, before: sanitizeForCloudWrite(before), after: sanitizeForCloudWrite(after) };
  });
}

/** The records as they are after it. A plan holds their stock alone, so records that aren't there stay out. */
export function applyInventoryPlan<Product extends { id: string }>(
  products: readonly Product[],
  inventoryPlan: readonly InventoryPlanEntry[],
): Product[] {
  const patches = new Map(inventoryPlan.map(({ productId, after }) => [productId, after]));
  return products.map((product) => {
    const after = patches.get(product.id);
    return after ? { ...product, ...after } : product;
  });
}

/** Lines that can't be told apart or found are left out: the search for conflicts reports them. */
function applyLine(
  touched: TouchedRecords,
  activeInventory: readonly InventoryProduct[],
  line: StockLine,
  amount: number,
): void {
  if (amount === 0 || isManualCartItem(line)) return;
  const { product } = findLineProduct(activeInventory, line);
  const source = product && findLineSource(product, line);
  if (!product || !source || source.needsVariant) return;
  if (usesComponentStock(product, line, source.variant)) {
    applyRecipe(touched, activeInventory, product, line, source, amount);
  } else {
    applyUnits(touched, product, line, source, amount);
  }
}

function applyRecipe(
  touched: TouchedRecords,
  activeInventory: readonly InventoryProduct[],
  product: InventoryProduct,
  line: StockLine,
  { variant }: LineSource,
  amount: number,
): void {
  for (const { groupId, componentId, quantity } of getRecipeLinesForLine(product, line, variant)) {
    const group = findLineComponentGroup(activeInventory, groupId || getPrimaryComponentGroupId(product, line));
    const component = group && findComponentItem(group, componentId);
    if (component) touch(touched, group, getComponentItemKey(component), true).uncoded += quantity * amount;
  }
}

function applyUnits(
  touched: TouchedRecords,
  product: InventoryProduct,
  line: StockLine,
  source: LineSource,
  amount: number,
): void {
  const place = source.variant ? getVariantKey(source.variant) : "";
  const code = source.variantCode ?? source.productCode;
  const soFar = touched.get(product.id)?.changes.get(place) ?? createUnitChange();
  const isBeyondStock = amount < 0 && sellsWithoutStock(product, line);
  const moved = isBeyondStock ? -Math.min(-amount, countUnitsThere(product, source, soFar)) : amount;
  if (moved === 0) return;
  const change = touch(touched, product, place);
  if (code) changeCode(change, code.code, moved);
  else if (moved > 0) change.uncoded += moved;
  else takeUnits(source.variant ?? product, change, -moved, Boolean(source.variant));
}

/** What is made to order takes only what is there, with what this plan has returned. */
function countUnitsThere(
  product: InventoryProduct,
  { variant, variantCode, productCode }: LineSource,
  change: UnitChange,
): number {
  const code = variantCode ?? productCode;
  if (code) return countUnitsOfCode(code, change);
  const stored = variant ? getVariantAvailableStock(variant) : parseNonNegative(product.stock);
  return Math.max(0, stored + getTotalChange(change));
}

function touch(touched: TouchedRecords, record: InventoryProduct, place: string, isComponentGroup = false): UnitChange {
  const { changes } = touched.get(record.id) ?? { changes: new Map<string, UnitChange>() };
  const change = changes.get(place) ?? createUnitChange();
  touched.set(record.id, { record, isComponentGroup, changes: changes.set(place, change) });
  return change;
}

type PlanSide = "before" | "after";

export interface InventoryPlanIssue {
  productId: string;
  name?: string;
  reason:
    | "missing-product-id"
    | "invalid-product-id"
    | "product-not-found"
    | "missing-store-id"
    | "store-mismatch"
    | "invalid-patch";
}

/** Whether a plan can be written: to records that exist, in this store, with something in every patch. */
export function validateInventoryPlan({
  inventoryPlan,
  activeStoreId,
  activeInventory,
  side = "after",
}: {
  inventoryPlan: readonly InventoryPlanEntry[];
  activeStoreId?: string;
  activeInventory: readonly InventoryProduct[];
  side?: PlanSide;
}): { ok: boolean; issues: InventoryPlanIssue[] } {
  const issues = inventoryPlan.flatMap((entry): InventoryPlanIssue[] => {
    const productId = toText(entry.productId).trim();
    if (!productId) return [{ productId, reason: "missing-product-id" }];
    if (!isValidDocumentId(productId)) return [{ productId, reason: "invalid-product-id" }];
    const record = findProductById(activeInventory, productId);
    if (!record) return [{ productId, reason: "product-not-found" }];
    const found: InventoryPlanIssue["reason"][] = [];
    const storeId = toText(record.storeId).trim();
    if (activeStoreId && storeId !== activeStoreId) found.push(storeId ? "store-mismatch" : "missing-store-id");
    if (!isWritablePatch(entry[side])) found.push("invalid-patch");
    return found.map((reason) => ({ productId, name: record.name || "Producto", reason }));
  });
  return { ok: issues.length === 0, issues };
}

/** Plans also come back from the device's storage, where anything may have happened to them. */
export function isWritablePatch(patch: unknown): boolean {
  if (typeof patch !== "object" || patch === null || Array.isArray(patch)) return false;
  return Object.keys(sanitizeForCloudWrite(patch) ?? {}).length > 0;
}
