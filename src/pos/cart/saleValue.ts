import { formatMoney, parseMoneyInput, roundMoney, toPercent } from "../../core/rules/money";
import { subtractAmount, withoutDust } from "../../core/rules/recordAmounts";
import { mayApproveDiscounts } from "../sale/posDerived";
import type { PosSaleState, PosStores } from "../sale/posSaleState";
import type { PosShell } from "../sale/posShell";
import { getPosTotals } from "../sale/posTotals";
import { findDiscountRefusal } from "./discountApproval";

interface TargetTotal {
  cartSubtotal: number;
  desiredTotal: number;
  shippingTotal: number;
  includesShipping: boolean;
}

const noAdjustment = { extraProfitAmount: 0, discountAmount: 0, discountPercent: 0 };

/**
 * The discount or surcharge on the products with which the customer pays this total, or the reason why that isn't
 * possible.
 */
function computeTargetTotalAdjustment({ includesShipping, ...amounts }: TargetTotal) {
  const subtotal = roundMoney(amounts.cartSubtotal);
  const desired = roundMoney(amounts.desiredTotal);
  const desiredProductTotal = includesShipping ? withoutDust(desired - roundMoney(amounts.shippingTotal)) : desired;
  if (desired <= 0) return { reason: "invalid-target", ...noAdjustment } as const;
  if (subtotal <= 0) return { reason: "empty-cart", ...noAdjustment } as const;
  if (desiredProductTotal < 0) return { reason: "below-shipping", ...noAdjustment } as const;
  const discountAmount = subtractAmount(subtotal, desiredProductTotal);
  return {
    reason: "",
    extraProfitAmount: subtractAmount(desiredProductTotal, subtotal),
    discountAmount,
    discountPercent: toPercent(discountAmount, subtotal, 8),
  } as const;
}

const TARGET_PROBLEMS = {
  "invalid-target": "Ingresa un valor de venta valido.",
  "empty-cart": "Agrega productos antes de cambiar el valor de venta.",
  "below-shipping": "El valor final no puede ser menor que el envio.",
};

/** What the customer will pay then, rounded as money is. Undefined while that isn't possible. */
export function previewSaleValue({ sale, shell }: PosStores, typed: string, includesShipping: boolean) {
  const [state, shop] = [sale.getState(), shell.getState()];
  const { cartSubtotal, shippingTotal } = getPosTotals(state, shop);
  const desiredTotal = parseMoneyInput(typed);
  const adjustment = computeTargetTotalAdjustment({ cartSubtotal, desiredTotal, shippingTotal, includesShipping });
  const { reason, discountPercent, extraProfitAmount } = adjustment;
  return reason ? undefined : getPosTotals({ ...state, discountPercent, extraProfitAmount }, shop).cartTotal;
}

/** Takes the typed total as what the customer pays. Its dialog stays open until one is possible. */
export function applyTargetSaleValue({ sale, shell }: PosStores, typed: string, includesShipping: boolean): void {
  const state = sale.getState();
  const { showNotification } = shell.getState().actions;
  if (state.isProcessing) return;
  const { cartSubtotal, shippingTotal } = getPosTotals(state, shell.getState());
  const desiredTotal = parseMoneyInput(typed);
  const adjustment = computeTargetTotalAdjustment({ cartSubtotal, desiredTotal, shippingTotal, includesShipping });
  const { reason, discountPercent, extraProfitAmount } = adjustment;
  const problem = reason ? TARGET_PROBLEMS[reason] : findPercentProblem(state, shell.getState(), discountPercent);
  if (problem) {
    showNotification(problem, "error");
    return;
  }
  sale.setState({ discountPercent, extraProfitAmount, dialog: null });
  showNotification(describeAdjustment(discountPercent, extraProfitAmount));
}

function findPercentProblem(sale: PosSaleState, shell: PosShell, percent: number): string {
  const { discountMaxVisible } = shell.settings;
  return percent > discountMaxVisible && !mayApproveDiscounts(shell.settings)
    ? `Ese valor requiere un descuento de ${percent.toFixed(2)}%. El maximo configurado es ${discountMaxVisible}%.`
    : findDiscountRefusal(sale, shell, percent);
}

function describeAdjustment(discountPercent: number, extraProfitAmount: number): string {
  if (extraProfitAmount > 0) {
    return `Extra aplicado: ${formatMoney(extraProfitAmount)}. Se contabilizará como ganancia.`;
  }
  return discountPercent > 0
    ? `Descuento calculado: ${Number(discountPercent.toFixed(2))}% sobre productos. El envio no se descuenta.`
    : "Valor de venta restablecido al subtotal de productos.";
}
