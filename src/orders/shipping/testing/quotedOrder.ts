import type { StoreRow } from "../../../core/rules/storeRow";
import { askCarriers, type ShippingStore } from "../../../shipping/quotes/askCarriers";
import { buildEnvios99QuoteForm } from "../../../shipping/quotes/quoteForm";
import { buildEnvios99QuoteRequest } from "../../../shipping/quotes/quoteRequest";
import { buildEnvios99QuoteSnapshot } from "../../../shipping/quotes/quoteSnapshot";

export const shippingOrigin = {
  address: "Calle 45 # 13-20",
  city: "BOGOTA D.C.",
  code: "11001000",
  department: "BOGOTA D.C.",
};
const customerSnapshot = {
  id: "eva",
  name: "Eva Ruiz",
  phone: "3091234567",
  document: "52418830",
  address: "Calle 10 # 4-32",
  city: "MEDELLIN",
  department: "ANTIOQUIA",
  cityCode: "05001000",
};
const parcel = {
  storeId: "s1",
  orderNumber: "QV-7",
  status: "pending_shipping",
  paymentMethod: "Contra entrega",
  total: 95_000,
  subtotal: 95_000,
  items: [{ name: "Jabón", price: 95_000, quantity: 1 }],
  customerName: "Eva Ruiz",
  customerSnapshot,
  updatedAt: "2026-03-05T10:00:00.000Z",
};

let orderCount = 0;

/** An order with the offer of a carrier that a connected store got for it. */
export async function quoteOrder(store: ShippingStore): Promise<StoreRow> {
  const order = { ...parcel, id: `o${++orderCount}` };
  const quoteInput = buildEnvios99QuoteRequest(order, buildEnvios99QuoteForm(order, shippingOrigin));
  const quoteResult = await askCarriers(store, order, quoteInput);
  const envios99 = buildEnvios99QuoteSnapshot({ order, quoteInput, quoteResult });
  return { ...order, shipping: { enabled: true, amount: 0, envios99 } };
}
