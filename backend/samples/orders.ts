import { generateOrderCode } from "../../src/core/rules/codes";
import { createDispatchedPolicy } from "../../src/sales/records/inventoryDispatch";
import { normalizeSaleItem } from "../../src/sales/records/saleItems";
import { placeCatalogOrder } from "../catalogCheckout/catalogOrders";
import type { PlainRecord } from "../firestore/values";
import type { PlainDocuments } from "../plainDocuments";
import { takeStock } from "../stock/orderStock";
import type { StorePlace } from "../storePlace";

interface SampleShop extends StorePlace {
  root: PlainDocuments;
  account: PlainDocuments;
  now: string;
}

/** Adds online orders. Each one waits for something that the store can do. */
export function addSampleOrders(shop: SampleShop): void {
  const { root, account, now, ownerUid, storeId } = shop;
  const buy = (id: string, quantity: number): PlainRecord => {
    return { ...normalizeSaleItem({ ...account.get("inventory", id), id, quantity }) };
  };
  // The ids contain the owner's, since the buyers' orders of all accounts are in one collection.
  const name = (kind: string) => ({
    orderId: `${kind}-${ownerUid}`,
    sessionId: `pago-${kind}-${ownerUid}`,
    orderNumber: generateOrderCode(),
    ownerUid,
    storeId,
  });
  const transfer = {
    ...name("transferencia"),
    provider: "transfer",
    paymentMethod: "Transferencia",
    deliveryMode: "shipping" as const,
    shippingAmount: 7_000,
    customer: {
      name: "Patricia Velandia",
      phone: "3095127740",
      document: "52990143",
      address: "Carrera 17 # 45-12",
      neighborhood: "Palermo",
      city: "Bogotá",
      department: "Bogotá D.C.",
    },
    items: [buy("detergente-en-polvo-1-kg", 1), buy("papel-higienico-x-3", 2)],
  };
  const paidOnline = {
    ...name("pagado"),
    provider: "mercadopago",
    paymentMethod: "Mercado Pago",
    feeAmount: 1_280,
    deliveryMode: "pickup" as const,
    customer: { name: "Andrés Quiroga", phone: "3093360478", document: "1019044872" },
    items: [buy("chocolate-de-mesa-250-g", 2), buy("galletas-con-chispas-120-g", 3)],
  };
  for (const purchase of [transfer, paidOnline]) placeCatalogOrder({ root, account }, purchase, now);
  addMarketplaceOrder(shop, buy("bombillo-led-9-w", 6));
}

/** Adds an order that the marketplace has sold and sent. It hasn't said yet how much it pays out. */
function addMarketplaceOrder({ account, storeId, now }: SampleShop, item: PlainRecord): void {
  const total = Number(item.price) * Number(item.quantity);
  takeStock({ account, storeId, now }, [item]);
  account.set("orders", "mercado-libre", {
    id: "mercado-libre",
    storeId,
    orderNumber: "ML-2000008841",
    source: "mercadolibre",
    date: now,
    createdAt: now,
    updatedAt: now,
    shippedAt: now,
    status: "shipped",
    paymentStatus: "paid",
    paymentMethod: "Mercado Pago",
    saleId: "",
    customerId: "",
    customerName: "Óscar Pineda",
    items: [item],
    subtotal: total,
    total,
    profileNameSnapshot: "Mercado Libre",
    marketplace: { provider: "mercadolibre" },
    inventoryDispatch: createDispatchedPolicy({ now, source: "marketplace" }),
  });
}
