import { isRecord, toFields } from "../../core/rules/cloudValues";
import { asArray, firstText, toText } from "../../core/rules/text";
import type { OfficePickupState } from "./officePickup";
import type { Envios99QuoteResult } from "./quoteOptions";
import type { Envios99QuoteRequest } from "./quoteRequest";
import type { ShippingOrder } from "./shippingOrder";

/** The store and the user whose account at the carriers is used. */
export interface ShippingStore {
  activeStoreId: string;
  shippingOwnerUid: string;
}

/** Returns the fields with which every call to 99Envios about an order or the cart begins. */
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
  // The client is loaded here, because sales work without a connection and shouldn't load it.
  const { shippingCenterClient } = await import("../../core/backend/backendClients");
  return shippingCenterClient.quote<Envios99QuoteResult>({ ...describeShippingCall(store, order), quoteRequest });
}

/**
 * Lists the offices where the buyer could pick up the parcel. A failure is returned as a state and not thrown, since
 * the parcel can still be delivered.
 */
export async function askPickupOffices(
  store: ShippingStore,
  order: ShippingOrder,
  { carrier, cityDane }: { carrier: string; cityDane: string },
): Promise<OfficePickupState> {
  try {
    const { shippingCenterClient } = await import("../../core/backend/backendClients");
    const call = { ...describeShippingCall(store, order), carrier, cityDane };
    const { status, offices, message } = toFields(await shippingCenterClient.listOfficePickupPoints(call));
    return { status: toText(status), offices: asArray(offices).filter(isRecord), message: toText(message) };
  } catch (error) {
    return { status: "failed_safe", offices: [], message: firstText(toFields(error).message) };
  }
}
