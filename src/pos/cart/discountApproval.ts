import { isGeneralCustomer } from "../../customers/customerList";
import { getPosService, mayApproveDiscounts } from "../sale/posDerived";
import type { PosSaleState, PosStores } from "../sale/posSaleState";
import type { PosShell } from "../sale/posShell";
import { getPosTotals } from "../sale/posTotals";
import { listOwnDiscountRequests } from "./discounts/discountRequest";

/** The discount that anybody may get, as a percentage. Larger ones are for customers whom the shop knows. */
const MOST_FOR_STRANGERS = 5;

/**
 * Gives the whole cart a discount, as a percentage. One above the cashier's limit can be quoted, but charging the sale
 * then asks for an approval.
 */
export function applyCartDiscount({ sale, shell }: PosStores, percent: number): void {
  const state = sale.getState();
  const { settings, actions } = shell.getState();
  if (state.isProcessing) return;
  const discount = { discountPercent: limitPercent(percent), extraProfitAmount: 0 };
  const refusal = findDiscountRefusal(state, shell.getState(), discount.discountPercent);
  if (refusal) {
    actions.showNotification(refusal, "error");
    return;
  }
  const { discountNeedsApproval } = getPosTotals({ ...state, ...discount }, shell.getState());
  if (discountNeedsApproval && !state.cart.length) return;
  sale.setState(discount);
  if (!discountNeedsApproval) return;
  const notice = settings.restaurantMode
    ? "Descuento aplicado al pedido. Al cobrar se solicitará autorización."
    : "Descuento aplicado para cotizar. Al procesar se solicitará autorización.";
  actions.showNotification(notice, "success");
}

/** Why this profile can't even ask for the discount; empty where it can. */
export function findDiscountRefusal(sale: PosSaleState, { settings }: PosShell, percent: number): string {
  if (mayApproveDiscounts(settings)) return "";
  const { restaurantMode, discountMaxVisible: maximum } = settings;
  if (percent > maximum) {
    return restaurantMode
      ? `El descuento máximo configurado para este pedido es ${maximum}%. Ajústalo en configuración para permitir más.`
      : `El descuento maximo configurado para el carrito es ${maximum}%. Ajustalo en configuracion para permitir mas.`;
  }
  return percent > MOST_FOR_STRANGERS && !restaurantMode && !getKnownCustomer(sale)
    ? "Solo clientes registrados pueden acceder a descuentos superiores al 5%."
    : "";
}

export function limitPercent(percent: number): number {
  return Math.min(100, Math.max(0, percent || 0));
}

/** The customer, if the shop knows them; undefined for somebody without a name. */
export function getKnownCustomer({ selectedCustomer }: Pick<PosSaleState, "selectedCustomer">) {
  return isGeneralCustomer(selectedCustomer) ? null : selectedCustomer;
}

/**
 * The table or order that a restaurant's discount is for, if the guest has no name. What is paid at the counter belongs
 * to no table.
 */
export function getServiceIdentity(
  { serviceMode, serviceTableId, staffTables }: PosSaleState,
  { settings }: PosShell,
): { id: string; name: string } {
  if (serviceMode === "table" && serviceTableId) {
    const table = staffTables?.tables.find(({ id }) => id === serviceTableId);
    return { id: `restaurant-table:${serviceTableId}`, name: table?.name || "Mesa seleccionada" };
  }
  const { counterSaleAllowed, tableOrderAllowed } = getPosService(settings, serviceMode);
  const paidLater = tableOrderAllowed ? "Pedido a mesa" : "Pedido del restaurante";
  return {
    id: `restaurant-${serviceMode}:${settings.selectedProfile?.id || "profile"}`,
    name: counterSaleAllowed ? "Cobro inmediato" : paidLater,
  };
}

/**
 * Whether an approval is still awaited. Only one is asked for at a time; until then, this profile gives what it may
 * give alone.
 */
export function awaitsDiscountApproval({ data, settings }: PosShell): boolean {
  const requests = listOwnDiscountRequests(data.discountRequests, settings.selectedProfile);
  return !mayApproveDiscounts(settings) && requests.some(({ status }) => status === "pending");
}
