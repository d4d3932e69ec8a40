import { type Fields, isRecord } from "../../core/rules/cloudValues";
import { generateOrderCode } from "../../core/rules/codes";
import { CASH_ON_DELIVERY_METHOD } from "../../core/rules/methodNames";
import { toAmount } from "../../core/rules/recordAmounts";
import type { StoreRow } from "../../core/rules/storeRow";
import { asArray, firstText } from "../../core/rules/text";
import { getOrderCustomerName } from "../../sales/records/orderCustomer";
import type { OrderFlowShell } from "./orderFlowShell";

interface DeliverySale extends Pick<OrderFlowShell["settings"], "activeStoreId" | "selectedProfile"> {
  /** Drawn before anything is written: the cloud knows the sale again, whichever road it comes. */
  saleId: string;
  now: string;
}

/** The sale that an order paid at the door becomes. It belongs to who sold it, whoever hands it over. */
export function buildDeliverySale(
  order: Fields,
  { saleId, now, activeStoreId, selectedProfile }: DeliverySale,
): StoreRow {
  const sellerId = firstText(order.sellerId);
  const sellerName = firstText(order.sellerName);
  const actingId = selectedProfile?.id || "admin";
  const actingName = selectedProfile?.name || "Admin";
  return {
    id: saleId,
    clientMutationId: saleId,
    storeId: activeStoreId,
    shiftId: "contra_entrega",
    date: now,
    createdAt: now,
    updatedAt: now,
    ...copySoldFields(order),
    paymentMethod: CASH_ON_DELIVERY_METHOD,
    profileId: sellerId || firstText(order.profileId) || actingId,
    profileNameSnapshot: sellerName || firstText(order.profileNameSnapshot) || actingName,
    sellerId: sellerId || actingId,
    sellerName: sellerName || actingName,
    deliveredFromOrderId: order.id,
  };
}

/** The fields that a sale takes over from its order: who bought what, and for how much. */
export function copySoldFields(order: Fields) {
  const buyerOrderNumber = firstText(order.buyerOrderNumber);
  return {
    orderNumber: firstText(order.orderNumber) || generateOrderCode(),
    ...(buyerOrderNumber && { buyerOrderNumber }),
    customerId: firstText(order.customerId) || "anonymous",
    customerName: getOrderCustomerName(order) || "Cliente Final",
    customerSnapshot: order.customerSnapshot ?? null,
    items: asArray(order.items),
    subtotal: toAmount(order.subtotal),
    discountPercent: toAmount(order.discountPercent),
    discountAmount: toAmount(order.discountAmount),
    freeShippingAdjustment: order.freeShippingAdjustment ?? null,
    extraProfitAmount: toAmount(order.extraProfitAmount),
    cardSurchargePercent: toAmount(order.cardSurchargePercent),
    cardSurchargeAmount: toAmount(order.cardSurchargeAmount),
    total: toAmount(order.total),
    shipping: isRecord(order.shipping) ? markPaidShipping(order.shipping) : { enabled: true, amount: 0, city: "" },
  };
}

/** An order that was priced after it was saved may not say that it is sent: its shipping would count as profit. */
function markPaidShipping(shipping: Fields): Fields {
  return { ...shipping, enabled: Boolean(shipping.enabled) || toAmount(shipping.amount) > 0 };
}
