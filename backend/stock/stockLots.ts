import type { PlainRecord } from "../firestore/values";
import { readNumber, readRecords, readText } from "../plainData";
import { getSelectableVariants, isComponentGroup, roundQuantity } from "./products";

/**
 * Brings a product's lots in line with its stock. Stock comes in lots, each with its cost and sale price, and the
 * oldest is sold first. Units that belong to no lot are even older. The lot that is being sold sets the price, and the
 * next one takes over here when it is used up.
 *
 *     pending_price_activation → active_price → depleted
 */
export function settleStockLots(product: PlainRecord, now: string): void {
  const lots = readRecords(product, "stockLots");
  if (lots.length === 0 || isComponentGroup(product)) return;
  const isMadeOfComponents = product.componentStockEnabled === true;
  const variants = getSelectableVariants(product).filter(
    ({ componentStockEnabled }) => !isMadeOfComponents || componentStockEnabled === false,
  );
  if (variants.length === 0 && !isMadeOfComponents) settleScope(product, product, lotsOf("", lots), now);
  for (const variant of variants) {
    settleScope(variant, product, lotsOf(readText(variant, "id") || readText(variant, "name"), lots), now);
  }
}

/** Lists the lots of one variant, or of a product without variants, oldest first. */
function lotsOf(variantId: string, lots: PlainRecord[]): PlainRecord[] {
  return lots.filter((lot) => readText(lot, "variantId") === variantId).sort((a, b) => intakeTime(a) - intakeTime(b));
}

/** Updates the lots of `holder`, the variant or the product that has the stock and the price. */
function settleScope(holder: PlainRecord, product: PlainRecord, lots: PlainRecord[], now: string): void {
  const stock = Math.max(0, readNumber(holder, "stock"));
  const covered = lots.reduce((sum, lot) => sum + openUnits(lot), 0);
  let soldElsewhere = Math.max(0, roundQuantity(covered - stock));
  const hasOlderUnits = roundQuantity(stock - covered) > 0;
  let activeLot: PlainRecord | undefined;
  for (const lot of lots) {
    const taken = Math.min(openUnits(lot), soldElsewhere);
    soldElsewhere = roundQuantity(soldElsewhere - taken);
    lot.remaining = roundQuantity(openUnits(lot) - taken);
    if (!hasOlderUnits && lot.remaining !== 0) activeLot ??= lot;
    lot.status = lot.remaining === 0 ? "depleted" : lot === activeLot ? "active_price" : "pending_price_activation";
  }
  if (activeLot) activeLot.activatedAt ||= now;
  const [ownCost, ownPrice] = [ownAmount(holder, product, "cost"), ownAmount(holder, product, "price")];
  const cost = activeLot?.cost ?? activeLot?.unitCost ?? ownCost;
  const price = activeLot?.price ?? ownPrice;
  // Amounts that stay the same aren't written, so that a variant with its product's price goes on following it.
  if (cost !== ownCost || price !== ownPrice) {
    Object.assign(holder, { cost, price });
    // Without the mark, a variant would go on selling for its product's price.
    if (holder !== product) holder.hasDifferentCost = true;
  }
  holder.stockPriceLotActiveId = activeLot ? readText(activeLot, "id") : "";
}

function openUnits(lot: PlainRecord): number {
  return Math.max(0, readNumber(lot, "remaining", "quantity"));
}

/** Returns when a lot arrived. One without a readable time counts as older than all others. */
function intakeTime(lot: PlainRecord): number {
  return Date.parse(readText(lot, "createdAt") || readText(lot, "receivedAt")) || 0;
}

/** Returns a cost or a price. A variant without an amount of its own has the product's. */
function ownAmount(holder: PlainRecord, product: PlainRecord, name: "cost" | "price"): unknown {
  const own = holder.hasDifferentCost === false || holder[name] === "" ? undefined : holder[name];
  return own ?? product[name];
}
