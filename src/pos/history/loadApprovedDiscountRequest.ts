import { type DiscountRequest, getApprovedPercent } from "../cart/discounts/discountRequest";
import { mayReplaceCart } from "../cart/mayReplaceCart";
import { LONGEST_ORDER_NOTE } from "../cart/notes/orderNote";
import { relinkLinesToInventory } from "../cart/relinkedLines";
import { clearedCart, type PosStores } from "../sale/posSaleState";

/** The sale goes on where it waited for the administrators' answer, with the discount that they agreed to. */
export function loadApprovedDiscountRequest(stores: PosStores, request: DiscountRequest): void {
  if (!mayReplaceCart(stores)) return;
  const { sale, shell } = stores;
  const { data, settings, actions } = shell.getState();
  const { customerSnapshot, customerId, orderNote, note, shipping } = request;
  sale.setState({
    ...clearedCart,
    cart: relinkLinesToInventory(request.cartItems, data.activeInventory),
    // What was agreed on stays: nobody is asked about campaigns again.
    cartCampaignDecision: "skip",
    discountPercent: getApprovedPercent(request),
    loadedDiscountRequestId: request.id,
    selectedCustomer: customerSnapshot ?? data.activeCustomers.find(({ id }) => id === customerId) ?? null,
    orderNote: String(orderNote || note || "").slice(0, LONGEST_ORDER_NOTE),
    hasShipping: Boolean(shipping?.enabled),
    shippingAmount: shipping?.amount ? String(shipping.amount) : "",
    shippingQuoteSnapshot: shipping?.envios99 ?? null,
    isProductSearchOpen: false,
  });
  actions.showNotification(
    settings.restaurantMode ? "Pedido recuperado con la autorización aprobada" : "Venta cargada en caja",
  );
}
