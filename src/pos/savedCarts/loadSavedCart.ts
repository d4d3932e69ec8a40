import { type Fields, toFields } from "../../core/rules/cloudValues";
import { roundAmount } from "../../core/rules/recordAmounts";
import type { StoreRow } from "../../core/rules/storeRow";
import { firstText, toText } from "../../core/rules/text";
import { buildCatalogOrderCustomerSnapshot, findMatchingStoreCustomer } from "../../customers/buyer";
import { isGeneralCustomer } from "../../customers/customerList";
import type { CustomerRecord } from "../../customers/customerRecord";
import { isPublicFormRecord } from "../../sales/inbox/catalogInbox";
import { normalizeSaleItems } from "../../sales/records/saleItems";
import { isEnvios99QuoteExpired } from "../../shipping/quoteExpiry";
import { nameCartApproval } from "../cart/discounts/discountAgreement";
import { LONGEST_ORDER_NOTE } from "../cart/notes/orderNote";
import { relinkLinesToInventory } from "../cart/relinkedLines";
import { replaceCart } from "../cart/replaceCart";
import { resolveSavedCartSourceOrder } from "../inbox/buyers/catalogOrderCopy";
import { linkOrder } from "../inbox/loadedOrderLink";
import { normalizePromotionCartDecision } from "../promotions/cartPromotions";
import { readFreeShippingDiscount } from "../sale/keptFreeShipping";
import { type CartFields, clearedCart, type PosStores } from "../sale/posSaleState";
import type { PosShell } from "../sale/posShell";
import { loadCatalogCustomerEdits } from "../storage/catalogCustomerEdits";
import { readCreditDetails, readKeptPayment } from "./keptPayment";
import { listSeenStates, type SavedCart } from "./savedCart";

/** Takes a cart up again where it was left. It stays in its list until it is charged. */
export function loadSavedCartIntoCart(stores: PosStores, savedCart: SavedCart): void {
  replaceCart(stores, () => takeUp(stores, savedCart));
}

function takeUp(stores: PosStores, savedCart: SavedCart): void {
  const { sale, shell } = stores;
  const { data, settings, actions } = shell.getState();
  const { activeStoreId } = settings;
  const order = resolveSavedCartSourceOrder(savedCart, {
    activeStoreId,
    catalogOrders: data.catalogOrders,
    customerEdits: loadCatalogCustomerEdits(activeStoreId),
  });
  const customer = findCustomer(savedCart, order, shell.getState());
  const quote = readQuote(savedCart);
  // The quote stays in the list: whoever opens the cart next has to read as well that it needs a new one.
  const isExpired = isEnvios99QuoteExpired(quote);

  const cart = relinkLinesToInventory(normalizeSaleItems(savedCart.cartItems), data.activeInventory);
  // A day that was chosen for the next sale stays: this is it.
  sale.setState({
    ...clearedCart,
    cart,
    cartCampaignDecision: normalizePromotionCartDecision(savedCart.cartCampaignDecision),
    selectedCustomer: customer,
    // The field shows who was chosen by itself.
    customerSearch: customer ? "" : toText(savedCart.customerSearch),
    discountPercent: Number(savedCart.discountPercent) || 0,
    loadedDiscountRequestId: readRequestId(savedCart),
    extraProfitAmount: roundAmount(savedCart.extraProfitAmount),
    ...readKeptPayment(savedCart),
    ...(!isExpired && readShipping(toFields(savedCart.shipping), quote)),
    orderNote: firstText(savedCart.orderNote, savedCart.note).slice(0, LONGEST_ORDER_NOTE),
    cartFreeShippingEnabled: savedCart.cartFreeShippingEnabled === true,
    freeShippingDiscount: readFreeShippingDiscount(savedCart, cart),
    requiresElectronicInvoice: savedCart.requiresElectronicInvoice === true,
    loadedSavedCartId: savedCart.id,
    loadedSavedCartStates: listSeenStates(savedCart),
    ...(order && linkOrder(order)),
  });
  // Changing the payment method has recalculated the instalments, so the agreed ones are restored.
  if (!isExpired) sale.setState({ fiadoDetails: readCreditDetails(savedCart) });
  const loaded = settings.restaurantMode ? "Borrador cargado en la toma de pedidos." : "Pedido cargado en caja";
  if (isExpired) {
    const message = "La cotizacion de envio tenia mas de 24 horas y fue eliminada. Debes cotizar nuevamente.";
    actions.showNotification(message, "warning");
  } else actions.showNotification(loaded);
}

/** The store's present record of the cart's customer. The buyer of an order stays as the order has them. */
function findCustomer(
  { customerSnapshot, customerId, customerName }: SavedCart,
  order: StoreRow | null,
  { data, settings }: PosShell,
): CustomerRecord | null {
  const named = customerName ? { id: toText(customerId), name: customerName } : null;
  if (order) {
    const buyer =
      customerSnapshot ??
      buildCatalogOrderCustomerSnapshot(
        { id: customerId, name: customerName || "Cliente" },
        order,
        settings.activeStoreId,
      );
    return buyer && { ...buyer, isCatalogOrderCustomerDraft: true, isPublicFormDraft: isPublicFormRecord(order) };
  }
  const known = customerSnapshot && findMatchingStoreCustomer({ customerSnapshot }, data.activeCustomers);
  const customer = known ?? customerSnapshot ?? data.activeCustomers.find(({ id }) => id === customerId) ?? named;
  // A name that was typed and never chosen is nobody who could owe or receive something.
  return isGeneralCustomer(customer) || customer?.id === "anonymous" ? null : customer;
}

/** The cashier's own request. The approval that lies beside the cart is found by the cart's id. */
function readRequestId({ id, discountRequestId }: SavedCart): string {
  return discountRequestId === nameCartApproval(id) ? "" : toText(discountRequestId);
}

function readShipping({ enabled, amount }: Fields, quote: Fields | null): Partial<CartFields> {
  const shippingAmount = Number(amount) || 0;
  return {
    hasShipping: Boolean(enabled),
    shippingAmount: shippingAmount > 0 ? String(shippingAmount) : "",
    shippingQuoteSnapshot: quote,
  };
}

function readQuote({ shipping }: SavedCart): Fields | null {
  const { quoteSnapshot, envios99, quoteExpiresAt } = toFields(shipping);
  const quote = toFields(quoteSnapshot || envios99);
  return Object.keys(quote).length > 0 ? { ...quote, ...(Boolean(quoteExpiresAt) && { quoteExpiresAt }) } : null;
}
