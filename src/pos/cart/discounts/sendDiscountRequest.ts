/*
 * Turns the cart into a request for a discount that somebody else has to approve, and sends it.
 * The built request carries the goods, customer, payment and shipping, so the cart can be emptied
 * once the cloud has it. If no answer comes, the request is kept in the sale as
 * unansweredDiscountRequest, and building it again from an unchanged cart gives back that same
 * one, so a second attempt writes to the same document.
 */
import { accountDoc } from "../../../core/backend/accountPaths";
import { getCloudTime } from "../../../core/backend/cloudTime";
import { transactNow } from "../../../core/backend/writeNow";
import { sanitizeForCloudWrite } from "../../../core/rules/cloudValues";
import { generateShortId } from "../../../core/rules/codes";
import { hasSameContent } from "../../../core/rules/fingerprint";
import { toText } from "../../../core/rules/text";
import { findLoadedCatalogOrder } from "../../commit/loadedCatalogOrder";
import { describeFreeShippingDiscount } from "../../sale/keptFreeShipping";
import type { PosSaleState, PosStores } from "../../sale/posSaleState";
import type { PosShell } from "../../sale/posShell";
import { getPosTotals } from "../../sale/posTotals";
import { listSaleItems } from "../../sale/saleInCommit";
import { clearPosCart } from "../clearPosCart";
import { getKnownCustomer, getServiceIdentity } from "../discountApproval";
import type { DiscountRequest } from "./discountRequest";

/** The cart as it waits for its answer. Sent again after a lost answer, it is still one request. */
export function buildDiscountRequest(sale: PosSaleState, shell: PosShell): DiscountRequest {
  const { restaurantMode, activeStoreId, selectedProfile } = shell.settings;
  const { cartSubtotal, shippingCharge, paymentBreakdown } = getPosTotals(sale, shell);
  // Both the request's lines and its total cost are taken from this list, not from the raw cart.
  const cartItems = listSaleItems(sale.cart, shell.data.activeInventory);
  const customer = getKnownCustomer(sale);
  // A known customer comes first; a restaurant without one falls back on the identity of the
  // service, such as its table. Phone, document and city are read from the customer alone.
  const identity = customer ?? (restaurantMode ? getServiceIdentity(sale, shell) : undefined);
  const request = sanitizeForCloudWrite({
    id: generateShortId(),
    storeId: activeStoreId,
    status: "pending",
    cashierId: selectedProfile?.id ?? "",
    cashierName: selectedProfile?.name ?? "",
    customerId: identity?.id || "anonymous",
    customerName: identity?.name || (restaurantMode ? "Comensal" : "Cliente Final"),
    customerPhone: toText(customer?.phone).trim(),
    customerDocument: toText(customer?.document).trim(),
    customerSnapshot: customer,
    cartItems,
    savedCartId: sale.loadedSavedCartId,
    savedCartStates: sale.loadedSavedCartStates,
    catalogOrder: findLoadedCatalogOrder({ sale, shell }) ?? null,
    orderNote: sale.orderNote,
    paymentMethod: sale.paymentMethod,
    paymentBreakdown,
    financeWalletId: sale.financeWalletId,
    fiadoDetails: sale.fiadoDetails,
    downPaymentOrderDraft: sale.downPaymentOrderDraft,
    downPaymentMethod: sale.downPaymentMethod,
    subtotal: cartSubtotal,
    totalCOGS: cartItems.reduce((sum, { cost, quantity }) => sum + cost * quantity, 0),
    requestedDiscount: sale.discountPercent,
    cartFreeShippingEnabled: sale.cartFreeShippingEnabled,
    freeShippingDiscount: describeFreeShippingDiscount(sale),
    shipping: {
      enabled: sale.hasShipping,
      ...shippingCharge,
      city: toText(customer?.city),
      envios99: sale.shippingQuoteSnapshot,
    },
    date: getCloudTime(),
  } satisfies DiscountRequest);
  const sent = sale.unansweredDiscountRequest;
  // Each build makes a new id and date, so these two are taken from the earlier request before the
  // contents are compared. If nothing else differs, the earlier request is returned with its id;
  // if the cart has changed, it is a new request.
  return sent && hasSameContent({ ...request, id: sent.id, date: sent.date }, sent) ? sent : request;
}

/** Asks who may decide, and frees the till for the next customer. Without the cloud's answer the cart stays. */
export async function sendDiscountRequest(stores: PosStores, request: DiscountRequest): Promise<void> {
  const { sale, shell } = stores;
  const { actions, settings } = shell.getState();
  const { restaurantMode } = settings;
  const requestDoc = accountDoc("discount_requests", request.id);
  // The time of sending goes into a copy, so that the request itself stays as it was built.
  let sent: DiscountRequest = { ...request, updatedAt: getCloudTime() };
  // An article that is added meanwhile would be in no request, and vanish with the cart.
  sale.setState({ isProcessing: true });
  try {
    // Reading and writing happen in one transaction, so an existing request is found before
    // anything is written over it.
    sent = await transactNow(requestDoc, async (transaction) => {
      // After a lost answer the request may be there already, and may even be decided.
      const known = (await transaction.get(requestDoc)).data() as DiscountRequest | undefined;
      // Writing again would set a request that is already approved or rejected back to pending.
      if (!known) transaction.set(requestDoc, sent);
      // What is stored wins, so the code below passes on the decision if there already is one.
      return known ?? sent;
    });
  } catch (error) {
    console.warn("La solicitud de descuento no se envió:", error);
    // The cart is unlocked and kept. The request is stored without updatedAt, because
    // buildDiscountRequest compares it with a freshly built one, which has no such field.
    sale.setState({ isProcessing: false, unansweredDiscountRequest: request });
    const problem = restaurantMode ? "No se pudo enviar la solicitud de autorización" : "Error enviando solicitud";
    actions.showNotification(problem, "error");
    return;
  }
  actions.onCloudRecordsWritten("discount_requests", [sent]);
  actions.onAuthorizationRequested({
    eventType: "discount_authorization_requested",
    authorizationId: request.id,
    sourceModule: "pos",
    dedupeKey: ["discount_authorization_requested", request.storeId, request.id].join(":"),
  });
  // Reached only after the cloud has answered, since the failing branch returns above; until then
  // the cart is the seller's only copy.
  clearPosCart(stores);
  const place = restaurantMode ? "Autorizaciones" : "Ventas en Espera";
  actions.showNotification(`Solicitud de descuento enviada. Puedes verla en '${place}'.`, "success");
}
