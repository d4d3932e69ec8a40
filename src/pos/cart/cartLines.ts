import { buildCartLineKey } from "../../core/rules/cartLineKey";
import { toText } from "../../core/rules/text";
import { allowsPosSaleWithoutStock } from "../../goods/model/productListing";
import {
  formatWeightQuantity,
  getLineStockQuantity,
  normalizeWeightQuantity,
} from "../../goods/stock/productWeightPricing";
import { dropKnownGaps, findStockConflicts } from "../../goods/stock/stockConflicts";
import type { CartLine } from "../../sales/records/cartLine";
import { keepCampaignMinimum, regainCampaigns } from "./campaignMinimum";
import { type CartContext, type CartOutcome, refuse } from "./cartOutcome";
import { excludeManualCartItems, sortManualCartItemsLast } from "./manual/manualCartItems";

/** The key by which the screen and the prompts name a line. */
export function getCartLineKey(line: Pick<CartLine, "id" | "cartKey">): string {
  return line.cartKey || line.id;
}

/** Lines with one key are one line. The same product at a campaign's price is another. */
export function getMergeKey(line: CartLine): string {
  const key = toText(line.cartKey).trim() || buildCartLineKey(line);
  return key.includes("::campaign:") ? key : `${key}::campaign:${line.promotionCampaignId?.trim() || "regular"}`;
}

/** How many of a line's units still have to be made or bought, if it sells without stock. */
export function getBackorderQuantity(
  context: Pick<CartContext, "restaurantMode" | "customOrdersEnabled">,
  line: CartLine,
  wanted: number,
  available = line.availableStockSnapshot ?? line.stock ?? 0,
): number {
  return allowsPosSaleWithoutStock(line, context) ? Math.max(0, wanted - Math.max(0, available)) : 0;
}

/** Several weighings of one thing share its stock. */
export function refuseTooMuchWeight(context: CartContext, line: CartLine, weight: number): CartOutcome | undefined {
  if (!weight || allowsPosSaleWithoutStock(line, context)) return undefined;
  const taken = context.cart
    .filter((other) => other !== line && takesFromSameStock(other, line))
    .reduce((sum, other) => sum + getLineStockQuantity(other), 0);
  const left = normalizeWeightQuantity((line.availableStockSnapshot ?? line.stock ?? 0) - taken);
  if (weight <= left) return undefined;
  return refuse(context, `Solo hay ${formatWeightQuantity(left, line.weightPricingUnit)} disponibles.`);
}

function takesFromSameStock(line: CartLine, other: CartLine): boolean {
  return (["id", "variantId", "barcodeCode"] as const).every((field) => toText(line[field]) === toText(other[field]));
}

/** The changed cart, unless its lines together need more than there is of a product, a code or a supply. */
export function acceptIfInStock(context: CartContext, cart: CartLine[]): CartOutcome {
  const check = (lines: readonly CartLine[]) =>
    findStockConflicts({ itemsToSell: excludeManualCartItems(lines), activeInventory: context.inventory }).conflicts;
  const conflicts = check(cart);
  // A sale that is changed can hold a size that was removed since. That keeps nobody from adding something else.
  const [conflict] = conflicts.length > 0 ? dropKnownGaps(conflicts, check(context.cart)) : conflicts;
  if (!conflict) return { cart: sortManualCartItemsLast(regainCampaigns(context, cart)) };
  const reason = "no tiene existencias suficientes para agregar otra unidad.";
  return refuse(
    context,
    `${conflict.name || "Este producto"} ${reason}`,
    `${conflict.name || "Esta preparación"} ${reason}`,
  );
}

/** The plus and minus of a line. Minus its whole quantity removes it. */
export function changeCartLineQuantity(context: CartContext, lineKey: string, delta: number): CartOutcome {
  const line = context.cart.find((candidate) => getCartLineKey(candidate) === lineKey);
  if (!line) return { cart: context.cart };
  const quantity = line.quantity + delta;
  if (quantity <= 0) {
    const others = context.cart.filter((candidate) => candidate !== line);
    return keepCampaignMinimum(context, others, line);
  }

  const limit = allowsPosSaleWithoutStock(line, context) ? undefined : line.stock;
  if (delta > 0 && limit !== undefined && quantity > limit) {
    return refuse(context, "No hay más stock", "No hay más porciones disponibles");
  }
  const changed = { ...line, quantity, backorderQuantity: getBackorderQuantity(context, line, quantity) };
  const cart = replaceLine(context.cart, line, changed);
  return delta > 0 ? acceptIfInStock(context, cart) : keepCampaignMinimum(context, cart, line);
}

export function replaceLine(cart: readonly CartLine[], line: CartLine, changed: CartLine): CartLine[] {
  return cart.map((candidate) => (candidate === line ? changed : candidate));
}
