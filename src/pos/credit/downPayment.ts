import { toFields } from "../../core/rules/cloudValues";
import { STORE_CREDIT_METHOD } from "../../core/rules/methodNames";
import { formatAmountInput, formatMoney, matchShownAmount, parseAmount } from "../../core/rules/money";
import type { PaymentWallet } from "../../sales/records/paymentWallet";
import { describeCollectionMinimum, envios99MinimumDeclaredValue } from "../../shipping/quotes/declaredValue";
import { holdsMadeToOrder } from "../sale/posDerived";
import type { PosSaleState, PosStores } from "../sale/posSaleState";
import type { PosSettings } from "../sale/posShell";
import { getPosTotals } from "../sale/posTotals";
import { openCartShippingQuote } from "../shipping/openCartShippingQuote";

/** Asks what the customer pays in advance for something made to order, or drops what was said. */
export function toggleDownPayment(stores: PosStores): void {
  const { sale, shell } = stores;
  const state = sale.getState();
  const { settings, actions } = shell.getState();
  if (getPosTotals(state, shell.getState()).isAdvanceOrder) {
    sale.setState({ downPaymentOrderDraft: "" });
    announceAdvance(stores, "Pedido con abono desactivado.");
    return;
  }
  const problem = findOrderProblem(state, settings);
  if (problem) actions.showNotification(problem, "error");
  else sale.setState({ dialog: "down-payment" });
}

function findOrderProblem({ cart, paymentMethod }: PosSaleState, settings: PosSettings): string {
  if (!cart.length) return "Agrega productos antes de crear un pedido con abono.";
  if (!holdsMadeToOrder(cart, settings)) {
    return `Para productos normales usa la opcion de fiados.${adviseMadeToOrder(settings)}`;
  }
  return paymentMethod === STORE_CREDIT_METHOD
    ? "Este flujo es para pedidos por encargo con abono. Para fiados usa la opcion Fiado."
    : "";
}

/** What is agreed on for another day, such as a dog's bath, is made to order, too. */
function adviseMadeToOrder({ restaurantMode, customOrdersEnabled }: PosSettings): string {
  if (restaurantMode) return "";
  return customOrdersEnabled
    ? " Si es un encargo, márcalo en Inventario como «Producto por encargo»."
    : " Si es un encargo, activa primero «Por encargo» en Administración > Modulos.";
}

/**
 * The cart may still change: the amount is checked again when the order is charged. The account is named where the sale's
 * payment method has none.
 */
export function saveDownPayment(stores: PosStores, typed: string, account?: PaymentWallet): void {
  const { sale, shell } = stores;
  const { showNotification } = shell.getState().actions;
  const amount = parseAmount(typed);
  const { cartTotal } = getPosTotals(sale.getState(), shell.getState());
  const isTyped = /\d/.test(typed);
  if (!isTyped || matchShownAmount(amount, cartTotal) > cartTotal) {
    const problem = isTyped
      ? "El abono no puede superar el total del pedido."
      : "Ingresa el valor abonado por el cliente.";
    showNotification(problem, "error");
    return;
  }
  const downPaymentOrderDraft = formatAmountInput(amount) || "0";
  sale.setState({ downPaymentOrderDraft, dialog: null, ...(account && payInto(account)) });
  announceAdvance(stores, `Pedido con abono activado: ${formatMoney(amount)}.`);
}

/** Says what became of the advance. It changes what a carrier collects at the door, and with that the carrier's price. */
function announceAdvance(stores: PosStores, message: string): void {
  const { hasShipping, shippingQuoteSnapshot } = stores.sale.getState();
  const { showNotification } = stores.shell.getState().actions;
  const { AplicaContrapago: isCollected } = toFields(toFields(shippingQuoteSnapshot).quoteRequest);
  if (!hasShipping || !isCollected) {
    showNotification(message);
    return;
  }
  const { balanceAfterDownPayment } = getPosTotals(stores.sale.getState(), stores.shell.getState());
  const advice =
    balanceAfterDownPayment < envios99MinimumDeclaredValue
      ? describeCollectionMinimum("Tras el abono, el saldo tiene")
      : "Cotiza de nuevo el envío: su precio cambia con el abono.";
  showNotification(`${message} ${advice}`, "warning", {
    label: "Cotizar",
    onClick: () => openCartShippingQuote(stores),
  });
}

const payInto = ({ method, id }: PaymentWallet): Partial<PosSaleState> => ({
  downPaymentMethod: method,
  ...(method === "Transferencia" && { financeWalletId: id }),
});
