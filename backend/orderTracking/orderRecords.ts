import { toFields } from "../../src/core/rules/cloudValues";
import { getCustomersPayments } from "../../src/orders/money/orderMoney";
import { isRestaurantOrder } from "../../src/sales/records/restaurantOrder";
import type { CheckoutSession } from "../catalogCheckout/checkoutSessions";
import type { PlainRecord } from "../firestore/values";
import { readNumber } from "../plainData";

/** All records about one order of a buyer. Each may be missing: see `catalogCheckout/catalogOrders`. */
export interface OrderRecords {
  session?: CheckoutSession;
  buyerOrder?: PlainRecord;
  storeOrder?: PlainRecord;
  /** The sale over the counter by which a till charged the order, in a store that has no record of the order itself. */
  sale?: PlainRecord;
}

/**
 * Returns what was paid: at a gateway, by a transfer that the store has seen, or else at the till. A restaurant's
 * account includes all of it.
 */
export function getPaidAmount({ session, storeOrder }: OrderRecords): number {
  if (storeOrder && isRestaurantOrder(storeOrder)) {
    const account = toFields(storeOrder.account);
    return Math.max(0, readNumber(account, "paidAmount") - readNumber(account, "refundedAmount"));
  }
  // The store may have changed what it has sold, and given a part of the money back.
  if (session?.status === "approved" && !storeOrder?.saleId) return session.total;
  return storeOrder ? getCustomersPayments(storeOrder) : 0;
}

/** Returns true if the gateway has taken the money and given it back since. */
export const isReturned = ({ session }: OrderRecords) => ["refunded", "chargeback"].includes(session?.status ?? "");

export const wasPaid = (records: OrderRecords) => isReturned(records) || getPaidAmount(records) > 0;
