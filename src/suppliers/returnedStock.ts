import { parseNonNegative } from "../core/rules/cloudValues";
import { getProductBarcodeEntries, sumQuantities } from "../core/rules/productCodes";
import { toText } from "../core/rules/text";
import { isComponentGroupItem } from "../goods/model/itemKinds";
import type { InventoryProduct } from "../goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../goods/model/selectableVariants";
import { roundStock } from "../goods/stock/availableStock";
import { getComponentItemKey } from "../goods/stock/componentStock";
import { buildInventoryDeltas, type InventoryDelta } from "../goods/stock/inventoryDeltas";
import { listStockLotEntries } from "../goods/stock/stockLotBreakdown";
import { listStockedVariants } from "../goods/stock/stockLots";
import { receiveUnits } from "../goods/stock/stockPatches";
import { getPurchasePlaceKey, listPurchaseChoices, type PurchaseChoice } from "./purchaseChoices";
import { getPurchaseLotId } from "./purchasedStock";
import type { SupplierPurchaseLine, SupplierPurchaseRecord } from "./purchases";

/** What changes in a product when a purchase is taken back. */
export interface ReturnedGoods {
  /** Everything but the units: the purchase's lots go, and a cost that it had replaced comes back. */
  patch: Partial<InventoryProduct>;
  deltas: InventoryDelta[];
}

interface ReturnedLine extends SupplierPurchaseLine {
  lotId: string;
}

/**
 * Takes the goods of a purchase out of a product. Returns undefined when some of them are gone: a lot that was begun or
 * corrected, or fewer units than had come in without a lot.
 */
export function returnGoods(
  product: InventoryProduct,
  purchase: Pick<SupplierPurchaseRecord, "id" | "items">,
): ReturnedGoods | undefined {
  const lines = purchase.items
    .map((line, position): ReturnedLine => ({ ...line, lotId: findLotId(product, line, purchase, position) }))
    .filter(({ productId, quantity }) => productId === product.id && quantity > 0);
  const choices = new Map(listPurchaseChoices(product).map((choice) => [choice.key, choice]));
  const units = new Map<string, number>();
  for (const key of new Set(lines.map(getPurchasePlaceKey))) {
    const choice = choices.get(key);
    const own = lines.filter((line) => getPurchasePlaceKey(line) === key);
    if (!choice && own.every((line) => isPartDeleted(product, line))) continue;
    if (!choice || !areThere(product, choice, own)) return undefined;
    units.set(choice.componentId ?? choice.variantId ?? "", -countUnits(own));
  }
  const lotIds = lines.map(({ lotId }) => lotId);
  const costLine = lines.findLast(({ replacedCost }) => replacedCost !== undefined);
  const patch = {
    ...(product.stockLots && { stockLots: product.stockLots.filter(({ id }) => !lotIds.includes(id)) }),
    ...(costLine && !isCostStillValid(product, costLine, countUnits(lines)) && { cost: costLine.replacedCost }),
  };
  const before = { ...product, ...patch };
  const after = { ...before, ...receiveUnits(before, units) };
  return { patch, deltas: buildInventoryDeltas([{ productId: product.id, before, after }]) };
}

/**
 * Returns true when the variant or component of a line was deleted, and its units with it, as long as the product still has
 * others. Without any, the units may have become the product's own.
 */
function isPartDeleted(product: InventoryProduct, { variantId, componentId }: SupplierPurchaseLine): boolean {
  const [id, keys] = isComponentGroupItem(product)
    ? [componentId, (product.componentItems ?? []).map(getComponentItemKey)]
    : [variantId, getSelectableVariants(product).map(getVariantKey)];
  return Boolean(id) && keys.length > 0 && !keys.includes(toText(id).trim());
}

/**
 * Returns true when the product's cost is no longer that of the purchase alone: somebody has corrected it, or units have
 * come since at the same cost. A plain product's known cost is only replaced when nothing is left of it, so whatever stays
 * has come since.
 */
function isCostStillValid(
  product: InventoryProduct,
  { unitCost, replacedCost }: SupplierPurchaseLine,
  returnedUnits: number,
): boolean {
  const isPlain = listStockedVariants(product).length === 0;
  const hasOthers = roundStock(parseNonNegative(product.stock) - returnedUnits) > 0;
  return unitCost !== product.cost || (isPlain && hasOthers && parseNonNegative(replacedCost) > 0);
}

/** Purchases of earlier versions don't say which of their lines came as a lot, but the product has it. */
function findLotId(
  product: InventoryProduct,
  { isLot }: SupplierPurchaseLine,
  purchase: Pick<SupplierPurchaseRecord, "id">,
  position: number,
): string {
  const lotId = getPurchaseLotId(purchase, position);
  return isLot || product.stockLots?.some(({ id }) => id === lotId) ? lotId : "";
}

function areThere(product: InventoryProduct, choice: PurchaseChoice, lines: readonly ReturnedLine[]): boolean {
  if (choice.componentId) return choice.stock >= countUnits(lines);
  const { variantId = "" } = choice;
  const entries = listStockLotEntries(product).filter((entry) => entry.variantId === variantId);
  const areLotsWhole = lines.every(({ lotId, quantity }) => {
    const lot = entries.find(({ id }) => id === lotId);
    return !lotId || (lot?.quantity === quantity && lot.remaining === quantity);
  });
  const others = entries.find(({ legacy }) => legacy)?.remaining ?? 0;
  // Units that have codes of their own can't be told from those of the purchase.
  const holder = listStockedVariants(product).find((variant) => getVariantKey(variant) === variantId) ?? product;
  const uncoded = roundStock(parseNonNegative(holder.stock) - sumQuantities(getProductBarcodeEntries(holder)));
  return areLotsWhole && others >= countUnits(lines.filter(({ lotId }) => !lotId)) && uncoded >= countUnits(lines);
}

const countUnits = (lines: readonly SupplierPurchaseLine[]): number =>
  lines.reduce((sum, { quantity }) => roundStock(sum + quantity), 0);
