import { parseNonNegative } from "../core/rules/cloudValues";
import { firstText } from "../core/rules/text";
import type { InventoryProduct, ProductVariant, StockLot } from "../goods/model/productRecord";
import { getVariantKey } from "../goods/model/selectableVariants";
import { getVariantAmount, hasOwnCost } from "../goods/model/variantAmount";
import { roundStock } from "../goods/stock/availableStock";
import { buildInventoryDeltas, type InventoryDelta } from "../goods/stock/inventoryDeltas";
import { reconcileStockLotPricing } from "../goods/stock/stockLotPricing";
import { isStockedByComponents, listStockedVariants } from "../goods/stock/stockLots";
import { receiveUnits } from "../goods/stock/stockPatches";
import { getPurchasePlaceKey, listPurchaseChoices } from "./purchaseChoices";
import type { SupplierPurchaseLine, SupplierPurchaseRecord } from "./purchases";

/*
 * These functions compute what a purchase does to its products. The device applies them to its own copies, and the
 * cloud to the products as other tills have left them. `buildPurchaseDeltas` returns the units that are added, and
 * `buildPurchasedProductPatch` all other changes.
 */

type PurchasedGoods = Pick<
  SupplierPurchaseRecord,
  "id" | "items" | "supplierId" | "supplierNameSnapshot" | "createdAt"
>;

/**
 * Returns the units that the purchase adds. A line adds none if it names only a product whose stock is counted by
 * variant or component: whoever unpacks the goods counts them there.
 */
export function buildPurchaseDeltas(
  { items }: Pick<PurchasedGoods, "items">,
  products: readonly InventoryProduct[],
): InventoryDelta[] {
  return buildInventoryDeltas(
    products.map((product) => ({ productId: product.id, before: product, after: addUnits(product, items) })),
  );
}

/** Returns the other changes of a product: its new cost, or a stock lot with that cost, and its supplier. */
export function buildPurchasedProductPatch(
  product: InventoryProduct,
  purchase: PurchasedGoods,
): Partial<InventoryProduct> {
  const { items, supplierId, supplierNameSnapshot } = purchase;
  const lots = buildLots(product, purchase);
  const costLine = items.findLast(
    (line) => line.productId === product.id && line.unitCost > 0 && !comesAsLot(product, line, items),
  );
  return {
    ...(costLine && !isStockedByComponents(product) && { cost: costLine.unitCost }),
    ...(lots.length > 0 && { stockLots: [...(product.stockLots ?? []), ...lots] }),
    primarySupplierId: firstText(product.primarySupplierId, supplierId),
    supplierIds: [...new Set([...(product.supplierIds ?? []), supplierId].filter(Boolean))],
    supplierNameSnapshot: firstText(product.supplierNameSnapshot, supplierNameSnapshot),
  };
}

/**
 * Returns the purchase's lines with what they change beyond the units, as far as the products won't tell it later. It is
 * needed to take the purchase back.
 */
export function noteArrival(purchase: PurchasedGoods, products: readonly InventoryProduct[]): SupplierPurchaseLine[] {
  return purchase.items.map((line, position) => {
    const product = products.find(({ id }) => id === line.productId);
    if (!product) return line;
    const { stockLots = [], cost = product.cost } = buildPurchasedProductPatch(product, purchase);
    const isLot = stockLots.some(({ id }) => id === getPurchaseLotId(purchase, position));
    const replacedCost = parseNonNegative(product.cost);
    const isCostNew = !isLot && cost === line.unitCost && cost !== replacedCost;
    return { ...line, ...(isLot && { isLot }), ...(isCostNew && { replacedCost }) };
  });
}

export const getPurchaseLotId = ({ id }: Pick<PurchasedGoods, "id">, position: number): string =>
  `purchase-${id}-${position + 1}`;

/** Returns the product as this device stores it after the purchase. */
export function receivePurchase(product: InventoryProduct, purchase: PurchasedGoods): InventoryProduct {
  const received = { ...addUnits(product, purchase.items), ...buildPurchasedProductPatch(product, purchase) };
  const hasLots = received.stockLots?.length && !isStockedByComponents(received);
  return hasLots ? { ...received, ...reconcileStockLotPricing(received) } : received;
}

/** Returns the product with the units of these lines. */
export function addUnits(product: InventoryProduct, items: readonly SupplierPurchaseLine[]): InventoryProduct {
  const units = new Map<string, number>();
  for (const { key, componentId, variantId = "" } of listPurchaseChoices(product)) {
    const lines = items.filter((line) => getPurchasePlaceKey(line) === key);
    const quantity = lines.reduce((sum, line) => roundStock(sum + parseNonNegative(line.quantity)), 0);
    if (quantity > 0) units.set(componentId ?? variantId, quantity);
  }
  return units.size > 0 ? { ...product, ...receiveUnits(product, units) } : product;
}

/**
 * Returns true when the new units become a stock lot with a cost of its own. That is so for products that are sold lot
 * by lot, and where others have cost something else: units that are left, or another line of the purchase. Variants that
 * share their product's cost go on sharing it, since a lot would give them a price of their own too.
 */
function comesAsLot(
  product: InventoryProduct,
  line: SupplierPurchaseLine,
  items: readonly SupplierPurchaseLine[],
): boolean {
  if (product.stockLots?.length) return true;
  if (listStockedVariants(product).length > 0) {
    const variant = findVariant(product, line);
    return variant !== undefined && hasOwnCost(variant);
  }
  if (line.unitCost <= 0) return false;
  const otherCosts = items.filter(({ productId }) => productId === product.id).map(({ unitCost }) => unitCost);
  if (parseNonNegative(product.stock) > 0) otherCosts.push(parseNonNegative(product.cost));
  return otherCosts.some((cost) => cost > 0 && cost !== line.unitCost);
}

function buildLots(product: InventoryProduct, purchase: PurchasedGoods): StockLot[] {
  const { items, createdAt } = purchase;
  if (isStockedByComponents(product)) return [];
  const hasVariants = listStockedVariants(product).length > 0;
  return items.flatMap((line, position): StockLot[] => {
    const variant = findVariant(product, line);
    const isReceived = line.productId === product.id && line.quantity > 0 && Boolean(variant) === hasVariants;
    const lotId = getPurchaseLotId(purchase, position);
    const isKnown = product.stockLots?.some((lot) => lot.id === lotId);
    if (!isReceived || isKnown || !comesAsLot(product, line, items)) return [];
    return [
      {
        id: lotId,
        variantId: line.variantId ?? "",
        quantity: line.quantity,
        remaining: line.quantity,
        cost: line.unitCost || getVariantAmount("cost", product, variant),
        createdAt,
        activatedAt: "",
        status: "pending_price_activation",
      },
    ];
  });
}

const findVariant = (product: InventoryProduct, { variantId }: SupplierPurchaseLine): ProductVariant | undefined =>
  variantId ? listStockedVariants(product).find((variant) => getVariantKey(variant) === variantId) : undefined;
