import { canSellWithoutStock } from "../../core/rules/productCodes";
import { toText } from "../../core/rules/text";
import { type Kitchen, readByMenu } from "../../goods/menu/dishRecipe";
import { isRegularProductItem } from "../../goods/model/itemKinds";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { getEffectiveProductStock } from "../../goods/stock/componentStock";
import { getLowComponentAlerts, type LowComponentAlert } from "../../goods/stock/lowComponentAlerts";

interface LowProductAlert extends InventoryProduct {
  alertType: "product";
  effectiveStock: number;
}

export type InventoryAlert = LowProductAlert | LowComponentAlert;

/** Lists what is running out, scarcest first. A product that is made to order is never scarce for having no stock. */
export function buildInventoryAlerts(kitchen: Kitchen, threshold: number): InventoryAlert[] {
  const { inventory } = kitchen;
  const products = inventory.filter(isRegularProductItem).flatMap((product): LowProductAlert[] => {
    const dish = readByMenu(product, kitchen);
    const effectiveStock = getEffectiveProductStock(dish, inventory);
    return isShort(dish, effectiveStock, threshold) ? [{ ...product, alertType: "product", effectiveStock }] : [];
  });
  return [...getLowComponentAlerts({ inventoryItems: inventory, threshold }), ...products].sort(
    (a, b) => a.effectiveStock - b.effectiveStock || toText(a.name).localeCompare(toText(b.name)),
  );
}

function isShort(product: InventoryProduct, effectiveStock: number, threshold: number): boolean {
  const isMadeWhenAsked = effectiveStock <= 0 && !product.componentStockEnabled && canSellWithoutStock(product);
  return effectiveStock <= threshold && !isMadeWhenAsked;
}

/** Returns whether there would be an alert for the item, or for one of a group's components. */
export function isRunningOut(item: InventoryProduct, kitchen: Kitchen, threshold: number): boolean {
  if (!isRegularProductItem(item)) return getLowComponentAlerts({ inventoryItems: [item], threshold }).length > 0;
  const dish = readByMenu(item, kitchen);
  return isShort(dish, getEffectiveProductStock(dish, kitchen.inventory), threshold);
}

/** Returns the same text for the same alerts. */
function getAlertSignature(alerts: readonly InventoryAlert[]): string {
  return alerts.map(({ id, effectiveStock }) => `${id}:${effectiveStock}`).join("|");
}

interface AlertSummary extends Kitchen {
  threshold: number;
  count: number;
  signature: string;
}

let last: AlertSummary | undefined;

/**
 * The summary is kept until the store changes. Calculating it takes all products, and people who come back to the page
 * would have to wait.
 */
export function summarizeInventoryAlerts({ inventory, restaurant }: Kitchen, threshold: number): AlertSummary {
  if (last?.inventory === inventory && last.restaurant === restaurant && last.threshold === threshold) return last;
  const alerts = buildInventoryAlerts({ inventory, restaurant }, threshold);
  last = { inventory, restaurant, threshold, count: alerts.length, signature: getAlertSignature(alerts) };
  return last;
}
