import { type Fields, toFields } from "../../core/rules/cloudValues";
import { getMoneyDecimals, roundMoney, toPercent } from "../../core/rules/money";
import type { CartLine } from "../../sales/records/cartLine";
import { includedInCodChargeMode } from "../../shipping/quotes/cashOnDelivery";
import { isDeclaredHigher } from "../../shipping/quotes/declaredValue";
import { firstPositive } from "../../shipping/quotes/values";
import type { PosStores } from "../sale/posSaleState";
import { getPosTotals } from "../sale/posTotals";

/** Raises all prices alike, until the lines are worth the target as nearly as whole amounts allow, and never more. */
export function prorateCartPrices(lines: CartLine[], target: number): CartLine[] {
  const wanted = Math.round(target);
  const current = sumLines(lines);
  if (current <= 0 || wanted <= current) return lines;
  // Goods of which each costs cents keep their price: as whole amounts they would be free.
  const raise = (price: number, ratio: number) => Math.max(price, Math.floor(price * ratio));
  const prorated = lines.map((line) => ({ ...line, price: raise(line.price, wanted / current) }));
  const remainder = wanted - sumLines(prorated);
  // A single unit can take it whole.
  const taker = prorated.find((line) => countUnits(line) === 1) ?? prorated[0];
  if (taker) taker.price += Math.floor(remainder / countUnits(taker));
  return prorated;
}

const countUnits = ({ quantity }: CartLine) => Math.max(1, quantity);
const sumLines = (lines: readonly CartLine[]) => lines.reduce((sum, line) => sum + line.price * countUnits(line), 0);

/**
 * A carrier that collects the declared value keeps its own price out of it: products and shipping together have to be worth
 * that much. Gives the quote as it belongs to the cart then, or null where the cart can't follow it.
 */
export function applyDeclaredValueToCart({ sale, shell }: PosStores, quote: Fields): Fields | null {
  if (quote.shippingChargeMode === includedInCodChargeMode) return quote;
  const { cart } = sale.getState();
  const { cartSubtotal, cartTotal, downPayment } = getPosTotals(sale.getState(), shell.getState());
  const { declaredValue, baseValue, shippingAmount } = readDeclaredAmounts(quote, cartTotal);
  if (!isDeclaredHigher(declaredValue, baseValue)) return quote;

  const targetSubtotal = declaredValue + downPayment - shippingAmount;
  const previousSubtotal = roundMoney(cartSubtotal);
  const problem = findDeclaredValueProblem(targetSubtotal, previousSubtotal);
  if (problem) {
    shell.getState().actions.showNotification(problem, "error");
    return null;
  }
  const isLowered = targetSubtotal < previousSubtotal;
  const decimals = 4 + getMoneyDecimals();
  const discountPercent = isLowered ? toPercent(previousSubtotal - targetSubtotal, previousSubtotal, decimals) : 0;
  const priced = isLowered ? cart : prorateCartPrices(cart, targetSubtotal);
  // A rest that no price could take is still paid, since the carrier collects it.
  const extraProfitAmount = isLowered ? 0 : Math.max(0, roundMoney(targetSubtotal - sumLines(priced)));
  sale.setState({ cart: priced, discountPercent, extraProfitAmount });
  return {
    ...quote,
    quoteAccounting: {
      ...toFields(quote.quoteAccounting),
      declaredValue,
      collectionValue: declaredValue,
      productsDeclaredValue: targetSubtotal,
      shippingChargeAmount: shippingAmount,
      shippingChargeMode: quote.shippingChargeMode,
      shippingDeductedFromCollection: true,
      cartValueAdjustedFromDeclaredValue: true,
    },
    cartDeclaredValueAdjustment: {
      applied: true,
      declaredValue,
      shippingAmount,
      targetProductSubtotal: targetSubtotal,
      previousProductSubtotal: previousSubtotal,
      discountPercent,
      discountAmount: roundMoney((previousSubtotal * discountPercent) / 100),
      mode: "declared_value_includes_shipping",
      appliedAt: new Date().toISOString(),
    },
  };
}

/** Quotes of any age: each names these amounts in one of several places. */
function readDeclaredAmounts(quote: Fields, cartTotal: number) {
  const request = toFields(quote.quoteRequest);
  return {
    declaredValue: Math.round(firstPositive(quote.declaredValue, quote.collectionValue, request.valorDeclarado)),
    baseValue: Math.round(firstPositive(quote.baseDeclaredValue, request.baseDeclaredValue, cartTotal)),
    shippingAmount: Math.round(firstPositive(quote.estimatedPrice, quote.shippingChargeAmount)),
  };
}

function findDeclaredValueProblem(targetSubtotal: number, previousSubtotal: number): string {
  if (targetSubtotal <= 0) return "El valor declarado no alcanza a cubrir el envio seleccionado.";
  return previousSubtotal <= 0 ? "Agrega productos antes de ajustar el valor declarado." : "";
}
