import { isValidDocumentId, parseNonNegative, sanitizeForCloudWrite } from "../../core/rules/cloudValues";
import { firstText, toText } from "../../core/rules/text";
import type { ComponentItem, InventoryProduct, ProductVariant, ServedUnits } from "../model/productRecord";
import { getVariantKey } from "../model/selectableVariants";
import { getProductAvailableStock, getVariantAvailableStock, roundStock } from "./availableStock";
import { getComponentItemKey, readComponentStock } from "./componentStock";
import { findProductById } from "./findProduct";
import { sellsWithoutStock } from "./lineAvailability";
import { getLineBarcode, type LineSource, nameLineGoods, type StockLine } from "./lineMatching";
import { findLinePlace, type LineComponent } from "./linePlace";
import { isManualCartItem } from "./manualLines";
import { countUntaken, type MissingUnits } from "./missingUnits";
import { convertToStockUnit, getLineStockQuantity } from "./productWeightPricing";
import { listServedLines } from "./servedUnits";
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
  /** Changes by variant or component. A product without variants has a single one, under the empty text. */
  changes: Map<string, UnitChange>;
}

interface MovedLines {
  itemsToSell?: readonly StockLine[];
  itemsToRestore?: readonly StockLine[];
  activeInventory: readonly InventoryProduct[];
}

/** What the lines make of the stock. Those that are returned come first, so that an edit can sell what it gives back. */
export function buildInventoryPlan(lines: MovedLines): InventoryPlanEntry[] {
  return planStock(lines).inventoryPlan;
}

/** What a line notes of units that weren't in stock: its own, if they are made to order, and those it is served with. */
export type Backorder = Pick<StockLine, "backorderQuantity" | "servedUnits">;

/** The lines of a sale, where those that are made to order say how many of their units are still to be made. */
export function noteBackorders<Line extends StockLine>(
  itemsToSell: readonly Line[],
  stock: Omit<MovedLines, "itemsToSell">,
): Line[] {
  const { backorders } = planStock({ ...stock, itemsToSell });
  return itemsToSell.map((line) => {
    const backorder = backorders.get(line);
    return backorder ? { ...line, ...backorder } : line;
  });
}

/** The plan, and the units that couldn't be taken or returned because their place is gone or held too few. */
export function planStock({ itemsToSell = [], itemsToRestore = [], activeInventory }: MovedLines): {
  inventoryPlan: InventoryPlanEntry[];
  missingUnits: Map<StockLine, MissingUnits[]>;
  /** The notes of the sold lines that are made to order, or served with something that is counted. */
  backorders: Map<StockLine, Backorder>;
} {
  const touched: TouchedRecords = new Map();
  const missingUnits = new Map<StockLine, MissingUnits[]>();
  const backorders = new Map<StockLine, Backorder>();
  const apply = (line: StockLine, direction: 1 | -1) => {
    const move = (moved: StockLine) =>
      applyLine(touched, activeInventory, moved, direction * getLineStockQuantity(moved));
    const { missing = [], backorder } = move(line);
    const served = listServedLines(line).map(move);
    if (missing.length > 0) missingUnits.set(line, missing);
    if (direction > 0) return;
    const noted: Backorder = {};
    if (backorder !== undefined) noted.backorderQuantity = backorder;
    const noteServed = (units: ServedUnits, place: number) => ({
      ...units,
      backorderQuantity: served[place]?.backorder,
    });
    if (line.servedUnits) noted.servedUnits = line.servedUnits.map(noteServed);
    if (Object.keys(noted).length > 0) backorders.set(line, noted);
  };
  for (const line of itemsToRestore) apply(line, 1);
  // Lines with a code go first: one without takes whatever is left, and must not take what another line names.
  const [coded, uncoded] = [itemsToSell.filter(getLineBarcode), itemsToSell.filter((line) => !getLineBarcode(line))];
  for (const line of [...coded, ...uncoded]) apply(line, -1);
  const inventoryPlan = [...touched].map(([productId, { record, isComponentGroup, changes }]) => {
    const { before, after } = isComponentGroup ? patchComponentGroup(record, changes) : patchProduct(record, changes);
    return { productId, before: sanitizeForCloudWrite(before), after: sanitizeForCloudWrite(after) };
  });
  return { inventoryPlan, missingUnits, backorders };
}

/** Units that find no place to go back to, such as those of a variant that is gone. Those of a deleted product went with it. */
export function listUnreturnedStock(
  itemsToRestore: readonly StockLine[],
  activeInventory: readonly InventoryProduct[],
): MissingUnits[] {
  const { missingUnits } = planStock({ itemsToRestore, activeInventory });
  return [...missingUnits.values()].flat().filter(({ productId }) => findProductById(activeInventory, productId));
}

/** Units that a changed sale gives back and that find no place. What it still holds of a size that is gone stays sold. */
export function listUnreturnedByEdit({ itemsToSell = [], itemsToRestore = [], activeInventory }: MovedLines) {
  const count = (lines: readonly StockLine[]) => {
    const units = new Map<string, MissingUnits>();
    for (const missing of listUnreturnedStock(lines, activeInventory)) {
      const key = [missing.productId, missing.componentId, missing.name].join("\n");
      units.set(key, { ...missing, quantity: roundStock((units.get(key)?.quantity ?? 0) + missing.quantity) });
    }
    return units;
  };
  const kept = count(itemsToSell);
  return [...count(itemsToRestore)].flatMap(([key, missing]): MissingUnits[] => {
    const quantity = roundStock(missing.quantity - (kept.get(key)?.quantity ?? 0));
    return quantity > 0 ? [{ ...missing, quantity }] : [];
  });
}

/**
 * The records with the stock that the plan gives them. A plan holds nothing else of a record, so it adds none that is
 * missing.
 */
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

/** The units of a line that found no place. What still has to be made counts as a backorder, and not as missing. */
interface LineRest {
  missing?: MissingUnits[];
  backorder?: number;
}

function applyLine(
  touched: TouchedRecords,
  activeInventory: readonly InventoryProduct[],
  line: StockLine,
  amount: number,
): LineRest {
  if (amount === 0 || isManualCartItem(line)) return {};
  const { product, source, isKnown, components } = findLinePlace(activeInventory, line);
  if (components) return { missing: applyRecipe(touched, components, line, amount) };
  const wanted = convertToStockUnit(leaveUntaken(line, amount), line, product);
  const isMadeToOrder = sellsWithoutStock(product, line);
  const moved = isKnown ? applyUnits(touched, product, source, wanted, isMadeToOrder) : 0;
  const quantity = roundStock(Math.abs(wanted - moved));
  if (isMadeToOrder) return amount < 0 ? { backorder: quantity } : {};
  if (quantity === 0) return {};
  return { missing: [{ productId: product.id, name: nameLineGoods(line, product), quantity }] };
}

function applyRecipe(
  touched: TouchedRecords,
  components: readonly LineComponent[],
  line: StockLine,
  amount: number,
): MissingUnits[] {
  return components.flatMap(({ groupId, group, componentId, component, componentName, quantity: perUnit }) => {
    const place = { productId: groupId, componentId };
    const wanted = leaveUntaken(line, perUnit * amount, place);
    const moved = group && component ? applyComponent(touched, group, component, wanted) : 0;
    const quantity = roundStock(Math.abs(wanted - moved));
    return quantity > 0 ? [{ ...place, name: firstText(componentName, component?.name, componentId), quantity }] : [];
  });
}

/** Returns how much it moved: it takes no more than is there. */
function applyComponent(
  touched: TouchedRecords,
  group: InventoryProduct,
  component: ComponentItem,
  wanted: number,
): number {
  const key = getComponentItemKey(component);
  const there = Math.max(0, readComponentStock(component) + getChange(touched, group.id, key).uncoded);
  const moved = Math.max(wanted, -there);
  if (moved !== 0) touch(touched, group, key, true).uncoded += moved;
  return moved;
}

/** Returns how many units it moved. What a code no longer has is taken from the other units. */
function applyUnits(
  touched: TouchedRecords,
  product: InventoryProduct,
  { variant, variantCode, productCode }: LineSource,
  wanted: number,
  isMadeToOrder: boolean,
): number {
  const place = variant ? getVariantKey(variant) : "";
  const code = variantCode ?? productCode;
  const known = getChange(touched, product.id, place);
  const moved = Math.max(wanted, -countUnitsThere(product, variant, known, isMadeToOrder));
  if (moved === 0) return 0;
  const change = touch(touched, product, place);
  const movedByCode = code ? Math.max(moved, -countUnitsOfCode(code, change)) : 0;
  if (code && movedByCode !== 0) changeCode(change, code.code, movedByCode);
  const others = moved - movedByCode;
  if (others > 0) change.uncoded += others;
  else if (others < 0) takeUnits(variant ?? product, change, -others, Boolean(variant));
  return moved;
}

/** The amount without what the sale never took, which doesn't come back when it is voided. */
function leaveUntaken(line: StockLine, amount: number, component?: { productId: string; componentId: string }): number {
  return amount > 0 ? Math.max(0, roundStock(amount - countUntaken(line, component))) : amount;
}

/** How many units are there once this plan's earlier lines have returned and taken theirs. */
function countUnitsThere(
  product: InventoryProduct,
  variant: ProductVariant | undefined,
  change: UnitChange,
  isMadeToOrder: boolean,
): number {
  const stored = isMadeToOrder ? parseNonNegative(product.stock) : getProductAvailableStock(product);
  return Math.max(0, (variant ? getVariantAvailableStock(variant) : stored) + getTotalChange(change));
}

function getChange(touched: TouchedRecords, recordId: string, place: string): UnitChange {
  return touched.get(recordId)?.changes.get(place) ?? createUnitChange();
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
