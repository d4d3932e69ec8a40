import type { StoreRow } from "../../core/rules/storeRow";
import { asArray, toText } from "../../core/rules/text";
import { type DiscountRequest, getApprovedPercent } from "../cart/discounts/discountRequest";
import { LONGEST_ORDER_NOTE } from "../cart/notes/orderNote";
import { relinkLinesToInventory } from "../cart/relinkedLines";
import { replaceCart } from "../cart/replaceCart";
import { readOrderedMethod } from "../inbox/loadCatalogOrder";
import { linkOrder } from "../inbox/loadedOrderLink";
import { readFreeShippingDiscount } from "../sale/keptFreeShipping";
import { clearedCart, type PosStores } from "../sale/posSaleState";
import type { PosData } from "../sale/posShell";
import { readKeptPayment } from "../savedCarts/keptPayment";
import { getArrivalTime } from "../storage/catalogCustomerEdits";

/** The sale goes on where it waited for the administrators' answer, with the discount that they agreed to. */
export function loadApprovedDiscountRequest(stores: PosStores, request: DiscountRequest): void {
  replaceCart(stores, () => continueSale(stores, request));
}

function continueSale({ sale, shell }: PosStores, request: DiscountRequest): void {
  const { data, settings, actions } = shell.getState();
  const { customerSnapshot, customerId, orderNote, note, shipping } = request;
  const order = findBuyersOrder(request, data);
  const cart = relinkLinesToInventory(request.cartItems, data.activeInventory);
  sale.setState({
    ...clearedCart,
    cart,
    // What was agreed on stays: nobody is asked about campaigns again.
    cartCampaignDecision: "skip",
    discountPercent: getApprovedPercent(request),
    loadedDiscountRequestId: request.id,
    // The request also waited among the saved carts, and must not be sold from there too.
    loadedSavedCartId: request.savedCartId ?? "",
    loadedSavedCartStates: asArray(request.savedCartStates).map(toText),
    ...readKeptPayment(request),
    ...(order && { ...linkOrder(order), paymentMethod: readOrderedMethod(order) }),
    selectedCustomer: customerSnapshot ?? data.activeCustomers.find(({ id }) => id === customerId) ?? null,
    orderNote: String(orderNote || note || "").slice(0, LONGEST_ORDER_NOTE),
    hasShipping: Boolean(shipping?.enabled),
    shippingAmount: shipping?.amount ? String(shipping.amount) : "",
    shippingQuoteSnapshot: shipping?.envios99 ?? null,
    cartFreeShippingEnabled: request.cartFreeShippingEnabled === true,
    freeShippingDiscount: readFreeShippingDiscount(request, cart),
    isProductSearchOpen: false,
  });
  actions.showNotification(
    settings.restaurantMode ? "Pedido recuperado con la autorización aprobada" : "Venta cargada en caja",
  );
}

/**
 * The order's present state in the inbox: its goods may be back on the shelf. One that the buyer sent anew is another
 * order under the same id.
 */
function findBuyersOrder({ catalogOrder }: DiscountRequest, { catalogOrders }: PosData): StoreRow | undefined {
  if (!catalogOrder) return undefined;
  const isSame = (order: StoreRow) =>
    order.id === catalogOrder.id && getArrivalTime(order) === getArrivalTime(catalogOrder);
  return catalogOrders.find(isSame) ?? catalogOrder;
}
