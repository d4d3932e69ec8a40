import { buildCartPreviewOrder } from "../../shipping/quotes/shippingOrder";
import type { PosSaleState } from "../sale/posSaleState";
import type { PosShell } from "../sale/posShell";
import { getPosTotals, isShippingFree } from "../sale/posTotals";

/**
 * The cart as carriers are asked about it: without the shipping that an earlier quote has brought into it, and with the
 * advance that its order will have, which no carrier collects.
 */
export function previewCart(sale: PosSaleState, shell: PosShell, paymentMethod = sale.paymentMethod) {
  const { cart, selectedCustomer } = sale;
  const totals = getPosTotals(sale, shell);
  const { cartSubtotal, extraProfitAmount, discountPercent, discountAmount, productsNet, downPayment } = totals;
  // The discount takes off what the shipping adds: the customer pays the full price, and a lost parcel is worth that.
  const goods = isShippingFree(sale, shell.settings)
    ? { discountPercent: 0, discountAmount: 0, cartTotal: cartSubtotal + extraProfitAmount }
    : { discountPercent, discountAmount, cartTotal: productsNet };
  const order = buildCartPreviewOrder({
    cart,
    selectedCustomer,
    paymentMethod,
    cartSubtotal,
    ...goods,
    hasShipping: false,
    shippingTotal: 0,
    shippingOrigin: shell.settings.shippingOrigin,
  });
  return { ...order, madeToOrderDownPayment: { enabled: downPayment > 0, amount: downPayment } };
}
