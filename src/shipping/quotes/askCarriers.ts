import { toText } from "../../core/rules/text";
import type { Envios99QuoteResult } from "./quoteOptions";
import type { Envios99QuoteRequest } from "./quoteRequest";
import type { ShippingOrder } from "./shippingOrder";

/** Whose account at the carriers is used. */
export interface ShippingStore {
  activeStoreId: string;
  shippingOwnerUid: string;
}

/** What every call to 99Envios about an order, or about the cart, begins with. */
export function describeShippingCall({ activeStoreId, shippingOwnerUid }: ShippingStore, order: ShippingOrder) {
  return {
    mode: "real-backend",
    storeId: activeStoreId,
    ownerUid: shippingOwnerUid.trim(),
    orderId: toText(order.id),
    orderNumber: toText(order.orderNumber),
  };
}

export async function askCarriers(
  store: ShippingStore,
  order: ShippingOrder,
  quoteRequest: Envios99QuoteRequest,
): Promise<Envios99QuoteResult> {
  // Selling itself needs no connection, and loads nothing that makes one.
  const { shippingCenterClient } = await import("../../core/backend/backendClients");
  return shippingCenterClient.quote<Envios99QuoteResult>({ ...describeShippingCall(store, order), quoteRequest });
}
