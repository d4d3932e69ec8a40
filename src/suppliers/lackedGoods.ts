import { canSellWithoutStock } from "../core/rules/productCodes";
import { sum } from "../core/rules/rounding";
import { joinNames } from "../core/rules/text";
import { finishInSlices } from "../core/runtime/slices";
import { withTimeout } from "../core/runtime/timeLimits";
import type { InventoryProduct } from "../goods/model/productRecord";
import { findProductById } from "../goods/stock/findProduct";
import { describeUnits, isWeightPricedProduct } from "../goods/stock/productWeightPricing";
import { countLackedUnits } from "../inventory/movements/lackedUnits";
import { UNTIL_READ } from "../ui/feedback/notification";
import { findPurchaseChoice, type PurchasePlace } from "./purchaseChoices";
import type { SupplierShell } from "./supplierShell";

/** Who hears of it later has put the goods away. */
const READ_LIMIT_MS = 5_000;

/** For a notice that says what to do next. */
const TIME_TO_READ = { ...UNTIL_READ, durationMs: 12_000 };

type LackingShell = Pick<SupplierShell, "readSoldGoods" | "readSituation" | "showLateAnswer">;

/**
 * Adds to the purchase's notice what `describeLackedGoods` knows. Nobody waits for it with an open window: the device may
 * first have to read tens of thousands of sales.
 */
export async function tellLackedGoods(
  items: readonly PurchasePlace[],
  inventory: readonly InventoryProduct[],
  shell: LackingShell,
  notice = "",
): Promise<void> {
  const lacked = await describeLackedGoods(items, inventory, shell);
  if (lacked) shell.showLateAnswer((notice + lacked).trim(), "success", TIME_TO_READ);
}

/**
 * Says which of the purchased goods were sold before anybody entered them. The stock couldn't lose those, so it has too
 * many now. Empty if there are none, or if the device can't tell.
 */
export async function describeLackedGoods(
  items: readonly PurchasePlace[],
  /** The products before the purchase. */
  inventory: readonly InventoryProduct[],
  { readSoldGoods, readSituation }: Pick<SupplierShell, "readSoldGoods" | "readSituation">,
): Promise<string> {
  const { restaurantMode } = readSituation();
  const places = items.flatMap(({ productId, variantId, componentId }) => {
    const product = findProductById(inventory, productId);
    const choice = findPurchaseChoice(inventory, { productId, variantId, componentId });
    const isEmpty = product && choice && !componentId && choice.stock <= 0;
    return isEmpty && (restaurantMode || canSellWithoutStock(product))
      ? [{ product, variantId, name: choice.name }]
      : [];
  });
  if (places.length === 0) return "";
  const sold = await withTimeout(readSoldGoods(), READ_LIMIT_MS).catch(() => undefined);
  if (!sold) return "";
  const counts = await finishInSlices(countLackedUnits(places, sold));
  const lacked = places.flatMap(({ product, name }, place) => {
    const units = counts[place] ?? 0;
    const quantity = describeUnits(units, isWeightPricedProduct(product) ? product.weightPricingUnit : "");
    return units > 0 ? [items.length > 1 ? `${quantity} de ${name}` : quantity] : [];
  });
  if (lacked.length === 0) return "";
  const isOne = sum(counts) === 1;
  const told = `${isOne ? "Se vendió" : "Se vendieron"} ${joinNames(lacked)}`;
  return ` ${told} que no ${isOne ? "estaba" : "estaban"} en el inventario: cuenta lo que hay.`;
}
