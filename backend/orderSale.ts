import { copySoldFields } from "../src/orders/flow/deliverySale";
import { routePaymentTo } from "../src/pos/payment/paymentRouting";
import type { PaymentWallet } from "../src/sales/records/paymentWallet";
import type { PlainRecord } from "./firestore/values";
import { readText } from "./plainData";
import type { PlainDocuments } from "./plainDocuments";

interface OrderSale {
  /** Where the order's money arrives. */
  wallet: PaymentWallet;
  /** The day that the sale counts for. */
  date: unknown;
  now: string;
}

/** Turns an order that no till has charged into a sale, which always has the same id. Moves no stock. */
export function addSaleOfOrder(
  account: PlainDocuments,
  order: PlainRecord,
  { wallet, date, now }: OrderSale,
): PlainRecord & { id: string } {
  const orderId = readText(order, "id");
  const { storeId, source, paymentMethod, profileNameSnapshot, marketplace } = order;
  const id = `${orderId}-sale`;
  const sale = {
    id,
    clientMutationId: id,
    storeId,
    orderId,
    source,
    date,
    operationalDate: date,
    createdAt: now,
    updatedAt: now,
    ...copySoldFields(order),
    paymentMethod,
    ...routePaymentTo(wallet),
    shiftId: "general",
    profileId: "",
    profileNameSnapshot,
    ...(marketplace !== undefined && { marketplace }),
  };
  account.set("sales", sale.id, sale);
  return sale;
}
