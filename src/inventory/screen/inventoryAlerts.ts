import { canSellWithoutStock } from "../../core/rules/productCodes";
import { toText } from "../../core/rules/text";
import { isRegularProductItem } from "../../goods/model/itemKinds";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { getEffectiveProductStock } from "../../goods/stock/componentStock";
import { getLowComponentAlerts, type LowComponentAlert } from "../../goods/stock/lowComponentAlerts";

interface LowProductAlert extends InventoryProduct {
  alertType: "product";
  effectiveStock: number;
}

export type InventoryAlert = LowProductAlert | LowComponentAlert;

/** What runs out, the scarcest first. Things made to order are never scarce for having no stock. */
export function buildInventoryAlerts(inventory: readonly InventoryProduct[], threshold: number): InventoryAlert[] {
  const products = inventory.filter(isRegularProductItem).flatMap((product): LowProductAlert[] => {
    const effectiveStock = getEffectiveProductStock(product, inventory);
    return isShort(product, effectiveStock, threshold) ? [{ ...product, alertType: "product", effectiveStock }] : [];
  });
  return [...getLowComponentAlerts({ inventoryItems: inventory, threshold }), ...products].sort(
    (a, b) => a.effectiveStock - b.effectiveStock || toText(a.name).localeCompare(toText(b.name)),
  );
}

function isShort(product: InventoryProduct, effectiveStock: number, threshold: number): boolean {
  const isMadeWhenAsked = effectiveStock <= 0 && !product.componentStockEnabled && canSellWithoutStock(product);
  return effectiveStock <= threshold && !isMadeWhenAsked;
}

/** Whether there would be an alert for it, or for one of a group's components. */
export function isRunningOut(
  item: InventoryProduct,
  inventory: readonly InventoryProduct[],
  threshold: number,
): boolean {
  if (!isRegularProductItem(item)) return getLowComponentAlerts({ inventoryItems: [item], threshold }).length > 0;
  return isShort(item, getEffectiveProductStock(item, inventory), threshold);
}

/** The same for the same alerts. */
function getAlertSignature(alerts: readonly InventoryAlert[]): string {
  return alerts.map(({ id, effectiveStock }) => `${id}:${effectiveStock}`).join("|");
}

interface AlertSummary {
  inventory: readonly InventoryProduct[];
  threshold: number;
  count: number;
  signature: string;
}

let last: AlertSummary | undefined;

/** Kept until the store changes: it takes all products, and whoever comes back to the page would wait for them. */
export function summarizeInventoryAlerts(inventory: readonly InventoryProduct[], threshold: number): AlertSummary {
  if (last?.inventory === inventory && last.threshold === threshold) return last;
  const alerts = buildInventoryAlerts(inventory, threshold);
  last = { inventory, threshold, count: alerts.length, signature: getAlertSignature(alerts) };
  return last;
}
