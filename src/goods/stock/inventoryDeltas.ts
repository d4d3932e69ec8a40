import { isValidDocumentId, parseLocaleNumber, toFields } from "../../core/rules/cloudValues";
import { getProductBarcodeEntries } from "../../core/rules/productCodes";
import { asArray, firstText, toText } from "../../core/rules/text";
import { getVariantKey } from "../model/selectableVariants";
import { roundStock } from "./availableStock";
import { getComponentItemKey, readComponentStock } from "./componentStock";
import { type InventoryPlanEntry, isWritablePatch } from "./inventoryPlan";
import { countLotUnits } from "./stockLots";

/**
 * What one operation takes from a record or gives back to it. The cloud learns differences and never a count: two tills
 * that sell at the same time both take their own units.
 */
export interface InventoryDelta {
  productId: string;
  stockDelta: number;
  variantDeltas: { variantId: string; delta: number }[];
  barcodeDeltas: { code: string; delta: number }[];
  variantBarcodeDeltas: { variantId: string; code: string; delta: number }[];
  componentItemDeltas: { componentId: string; delta: number }[];
  stockLotDeltas: { lotId: string; delta: number }[];
}

/** One for each record that the plan changes. */
export function buildInventoryDeltas(inventoryPlan: readonly InventoryPlanEntry[]): InventoryDelta[] {
  return inventoryPlan
    .map(buildInventoryDelta)
    .filter(({ productId, ...changes }) => productId && Object.values(changes).some((change) => !isEmpty(change)));
}

/** Whether something leaves the shelf. A change can also only bring things back. */
export function takesUnits(inventoryPlan: readonly InventoryPlanEntry[]): boolean {
  return buildInventoryDeltas(inventoryPlan).some(({ stockDelta, variantDeltas, componentItemDeltas }) =>
    [stockDelta, ...[...variantDeltas, ...componentItemDeltas].map(({ delta }) => delta)].some((delta) => delta < 0),
  );
}

function isEmpty(change: number | readonly object[]): boolean {
  return typeof change === "number" ? change === 0 : change.length === 0;
}

function buildInventoryDelta({ productId, before, after }: InventoryPlanEntry): InventoryDelta {
  const variantDeltas = diffQuantities(before.variants, after.variants, getVariantKey, readStock);
  const componentItemDeltas = diffQuantities(
    before.componentItems,
    after.componentItems,
    getComponentItemKey,
    readComponentStock,
  );
  const variantsBefore = new Map(before.variants?.map((variant) => [getVariantKey(variant), variant]));
  // The total of a record with parts is their sum. If none of them changed, the total was wrong before.
  const hasParts = !isEmpty(after.variants ?? after.componentItems ?? []);
  const hasChangedParts = !isEmpty([...variantDeltas, ...componentItemDeltas]);
  return {
    productId: toText(productId).trim(),
    stockDelta: hasParts && !hasChangedParts ? 0 : subtract(readStock(after), readStock(before)),
    variantDeltas: variantDeltas.map(([variantId, delta]) => ({ variantId, delta })),
    barcodeDeltas: diffCodes(before, after),
    variantBarcodeDeltas: (after.variants ?? []).flatMap((variant) => {
      const variantId = getVariantKey(variant);
      return diffCodes(variantsBefore.get(variantId), variant).map((change) => ({ variantId, ...change }));
    }),
    componentItemDeltas: componentItemDeltas.map(([componentId, delta]) => ({ componentId, delta })),
    stockLotDeltas: diffQuantities(before.stockLots, after.stockLots, ({ id }) => firstText(id), countLotUnits).map(
      ([lotId, delta]) => ({ lotId, delta }),
    ),
  };
}

function readStock({ stock }: { stock?: number }): number {
  return parseLocaleNumber(stock);
}

type CodedRecord = Parameters<typeof getProductBarcodeEntries>[0];

function diffCodes(before: CodedRecord | undefined, after: CodedRecord): InventoryDelta["barcodeDeltas"] {
  return diffQuantities(
    getProductBarcodeEntries(before ?? {}),
    getProductBarcodeEntries(after),
    ({ code }) => code,
    ({ quantity }) => quantity,
  ).map(([code, delta]) => ({ code, delta }));
}

/** Compares only what stands in both lists: a sale neither adds nor removes parts. */
function diffQuantities<Item>(
  before: readonly Item[] = [],
  after: readonly Item[] = [],
  readKey: (item: Item) => string,
  readQuantity: (item: Item) => number,
): [key: string, delta: number][] {
  const quantities = new Map(before.map((item) => [readKey(item), readQuantity(item)]));
  return after.flatMap((item): [string, number][] => {
    const key = readKey(item);
    const quantity = readQuantity(item);
    const delta = subtract(quantity, quantities.get(key) ?? quantity);
    return key && delta !== 0 ? [[key, delta]] : [];
  });
}

/** Smaller differences come from fractions that binary numbers can't hold. */
const SMALLEST_DELTA = 0.000001;

function subtract(after: number, before: number): number {
  const delta = roundStock(after - before);
  return Math.abs(delta) > SMALLEST_DELTA ? delta : 0;
}

interface InventoryDeltaIssue {
  productId: string;
  reason:
    | "missing-product-id"
    | "invalid-product-id"
    | "duplicate-product-id"
    | "invalid-before-patch"
    | "invalid-after-patch"
    | "empty-inventory-delta";
}

interface CheckedInventoryDeltas {
  ok: boolean;
  issues: InventoryDeltaIssue[];
  inventoryDeltas: InventoryDelta[];
}

/**
 * Reads a plan that waited on the device. It has to be whole: a sale takes all of its stock in the cloud, or isn't
 * sent.
 */
export function buildCheckedInventoryDeltas(storedPlan: unknown): CheckedInventoryDeltas {
  const inventoryPlan = asArray(storedPlan).map(toFields) as object[] as InventoryPlanEntry[];
  const ids = inventoryPlan.map(({ productId }) => toText(productId).trim());
  const issues = inventoryPlan.flatMap(({ before, after }, position): InventoryDeltaIssue[] => {
    const productId = ids[position] ?? "";
    if (!productId) return [{ productId, reason: "missing-product-id" }];
    if (!isValidDocumentId(productId)) return [{ productId, reason: "invalid-product-id" }];
    if (ids.indexOf(productId) < position) return [{ productId, reason: "duplicate-product-id" }];
    const found: InventoryDeltaIssue[] = [];
    if (!isWritablePatch(before)) found.push({ productId, reason: "invalid-before-patch" });
    if (!isWritablePatch(after)) found.push({ productId, reason: "invalid-after-patch" });
    return found;
  });
  if (issues.length > 0) return { ok: false, issues, inventoryDeltas: [] };

  const inventoryDeltas = buildInventoryDeltas(inventoryPlan);
  const changedIds = new Set(inventoryDeltas.map(({ productId }) => productId));
  const unchangedIds = ids.filter((productId) => !changedIds.has(productId));
  return unchangedIds.length === 0
    ? { ok: true, issues: [], inventoryDeltas }
    : {
        ok: false,
        issues: unchangedIds.map((productId) => ({ productId, reason: "empty-inventory-delta" })),
        inventoryDeltas: [],
      };
}
