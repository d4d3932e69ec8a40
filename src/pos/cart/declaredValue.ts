import { includedInCodChargeMode } from "../../shipping/quotes/cashOnDelivery";
import type { Envios99QuoteSnapshot } from "../../shipping/quotes/quoteSnapshot";
import { firstPositive } from "../../shipping/quotes/values";
import type { PosStores } from "../sale/posSaleState";
import { getPosTotals } from "../sale/posTotals";
import type { CartLine } from "./cartLine";
import { toPercent } from "./saleValue";

/** Raises or lowers all prices alike, until the lines are worth the target as nearly as whole amounts allow. */
export function prorateCartPrices(lines: CartLine[], target: number): CartLine[] {
  const wanted = Math.round(target);
  const current = sumLines(lines);
  if (current <= 0 || wanted <= 0) return lines;
  const prorated = lines.map((line) => ({ ...line, price: Math.round((line.price * wanted) / current) }));
  const remainder = wanted - sumLines(prorated);
  // A single unit can take it whole.
  const taker = prorated.find((line) => countUnits(line) === 1) ?? prorated[0];
  if (taker) taker.price = Math.max(0, Math.round(taker.price + remainder / countUnits(taker)));
  return prorated;
}

const countUnits = ({ quantity }: CartLine) => Math.max(1, quantity);
const sumLines = (lines: readonly CartLine[]) => lines.reduce((sum, line) => sum + line.price * countUnits(line), 0);

/**
 * A carrier that collects the declared value keeps its own price out of it: products and shipping together have to be worth
 * that much. Gives the quote as it belongs to the cart then, or null where the cart can't follow it.
 */
export function applyDeclaredValueToCart({ sale, shell }: PosStores, quote: Envios99QuoteSnapshot | null) {
  if (!quote || quote.shippingChargeMode === includedInCodChargeMode) return quote;
  const state = sale.getState();
  const { showNotification } = shell.getState().actions;
  const { cartSubtotal, cartTotal } = getPosTotals(state, shell.getState());
  const { quoteRequest } = quote;
  const declared = Math.round(firstPositive(quote.declaredValue, quote.collectionValue, quoteRequest.valorDeclarado));
  const base = Math.round(firstPositive(quote.baseDeclaredValue, quoteRequest.baseDeclaredValue, cartTotal));
  const shippingAmount = Math.round(firstPositive(quote.estimatedPrice, quote.shippingChargeAmount));
  if (declared <= base) return quote;

  const target = declared - shippingAmount;
  if (target <= 0) {
    showNotification("El valor declarado no alcanza a cubrir el envio seleccionado.", "error");
    return null;
  }
  const previous = Math.round(cartSubtotal);
  if (previous <= 0) {
    showNotification("Agrega productos antes de ajustar el valor declarado.", "error");
    return null;
  }
  const discountPercent = target < previous ? toPercent(previous - target, previous, 4) : 0;
  const cart = target < previous ? state.cart : prorateCartPrices(state.cart, target);
  sale.setState({ cart, discountPercent, extraProfitAmount: 0 });
  return {
    ...quote,
    quoteAccounting: {
      ...quote.quoteAccounting,
      declaredValue: declared,
      collectionValue: declared,
      productsDeclaredValue: target,
      shippingChargeAmount: shippingAmount,
      shippingChargeMode: quote.shippingChargeMode,
      shippingDeductedFromCollection: true,
      cartValueAdjustedFromDeclaredValue: true,
    },
    cartDeclaredValueAdjustment: {
      applied: true,
      declaredValue: declared,
      shippingAmount,
      targetProductSubtotal: target,
      previousProductSubtotal: previous,
      discountPercent,
      discountAmount: Math.round((previous * discountPercent) / 100),
      mode: "declared_value_includes_shipping",
      appliedAt: new Date().toISOString(),
    },
  };
}
