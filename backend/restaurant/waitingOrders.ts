import { toFields } from "../../src/core/rules/cloudValues";
import { roundMoney } from "../../src/core/rules/money";
import { isOpenBuyerOrder } from "../../src/core/rules/orderState";
import { readAmount, withoutDust } from "../../src/core/rules/recordAmounts";
import { BUYER_ORDER_COLLECTION } from "../catalogCheckout/catalogOrders";
import type { Draft } from "../draft";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { readNumber, readText } from "../plainData";
import { PlainDocuments } from "../plainDocuments";
import type { StorePlace } from "../storePlace";
import { sendToKitchen } from "./guestOrders";
import { findRestaurant, type StaffAtWork } from "./openRestaurant";
import { tellOfOrders } from "./restaurantOrders";

/** Tells the till that a guest waits for the price of their delivery. */
export function tellOfWaitingDelivery(draft: Draft, place: StorePlace, orderNumber: string): void {
  const restaurant = findRestaurant(draft, place);
  if (restaurant) tellOfOrders(restaurant, "waiting-delivery", { news: { kind: "inbox", place: orderNumber } });
}

/**
 * Sends a guest's order from the till's inbox to the kitchen. One that has to be brought waited for its price: the
 * restaurant has agreed on it with the guest. A till that asks again, because it never got the answer, changes nothing.
 */
export function sendFromInbox({ draft, place }: StaffAtWork, request: PlainRecord): PlainRecord {
  const root = new PlainDocuments(draft, "");
  const id = readText(request, "orderId");
  const found = id ? root.get(BUYER_ORDER_COLLECTION, id) : undefined;
  if (found?.ownerUid !== place.ownerUid || found.storeId !== place.storeId) {
    throw new ServiceError("NOT_FOUND", "Este pedido ya no existe en tu restaurante.");
  }
  const sent: PlainRecord & { id: string } = { ...found, id };
  if (sent.restaurantMode === true) return { orderId: id };
  if (!isOpenBuyerOrder(sent) || sent.catalogPayment) {
    throw new ServiceError("FAILED_PRECONDITION", "Este pedido ya no espera en la caja.");
  }
  const terms = sent.awaitsDeliveryPrice === true ? agreeOnDelivery(sent, request) : {};
  root.update(BUYER_ORDER_COLLECTION, id, terms);
  sendToKitchen(draft, { ...sent, ...terms });
  return { orderId: id };
}

/** Returns the order's fields once the restaurant knows where to bring it, and what the guest pays for that. */
function agreeOnDelivery(sent: PlainRecord, request: PlainRecord): PlainRecord {
  const address = readText(request, "address");
  const fee = readAmount(request.deliveryFee);
  if (!address) throw new ServiceError("INVALID_ARGUMENT", "Escribe la dirección de entrega.");
  if (fee === undefined) throw new ServiceError("INVALID_ARGUMENT", "Escribe el valor del domicilio.");
  const deliveryFee = roundMoney(fee);
  return {
    awaitsDeliveryPrice: false,
    deliveryMode: "shipping",
    shipping: { ...toFields(sent.shipping), enabled: true, amount: deliveryFee, providerAmount: deliveryFee },
    total: withoutDust(readNumber(sent, "subtotal") + readNumber(sent, "extraProfitAmount") + deliveryFee),
    customerSnapshot: { ...toFields(sent.customerSnapshot), address },
    restaurantDelivery: { address, deliveryFee },
    orderNote: `Entregar en: ${address}`,
  };
}
