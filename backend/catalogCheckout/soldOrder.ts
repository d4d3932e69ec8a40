import { isInClosedBooks } from "../../src/core/rules/closedBooks";
import { buildCatalogOrderCustomerSnapshot, findMatchingStoreCustomer } from "../../src/customers/buyer";
import type { CustomerRecord } from "../../src/customers/customerRecord";
import { cardWallet, transferWallet } from "../../src/finance/wallets/paymentWallets";
import { getCatalogPaymentFee, getCatalogPaymentFeeLabel } from "../../src/pos/commit/orderMoney";
import type { PlainRecord } from "../firestore/values";
import { addSaleOfOrder } from "../orderSale";
import { readText } from "../plainData";
import type { PlainDocuments } from "../plainDocuments";

/**
 * A buyer's paid order becomes a sale of the store, with its customer and what the gateway kept of the money. Its stock left
 * the shelf when the buyer sent it. What a gateway had before the store closed its books was counted there, and isn't sold
 * anew. Gives the fields that change in the order.
 */
export function sellOrder(account: PlainDocuments, order: PlainRecord, now: string): PlainRecord {
  const buyer = findOrAddBuyer(account, order, now);
  const store = account.get("stores", readText(order, "storeId"));
  const wallet = order.source === "catalog_payment" ? cardWallet : transferWallet;
  const sold = isInClosedBooks(order, store?.financesClosedAt)
    ? {}
    : { saleId: addSaleOfOrder(account, { ...order, ...buyer }, { wallet, date: now, now }).id };
  noteGatewayFee(account, { ...order, ...sold }, now);
  return { ...sold, ...buyer };
}

/** Nobody for a buyer who told nothing of themselves. */
function findOrAddBuyer(account: PlainDocuments, order: PlainRecord, now: string) {
  const storeId = readText(order, "storeId");
  const buyer = buildCatalogOrderCustomerSnapshot(order.customerSnapshot, order, storeId);
  if (!buyer) return {};
  const customers = account
    .listWhole("customers", "findOrAddBuyer")
    .map(([id, customer]): CustomerRecord => ({ ...customer, id }));
  const ofStore = customers.filter((customer) => customer.storeId === storeId);
  const known = findMatchingStoreCustomer(order, ofStore);
  const customer = known ?? { ...buyer, createdAt: now, updatedAt: now };
  if (!known) account.set("customers", customer.id, customer);
  // The parcel goes where the buyer wants it this time.
  const { address, neighborhood, city, department } = buyer;
  const destination = address ? { address, neighborhood, city, department } : {};
  return { customerId: customer.id, customerName: customer.name, customerSnapshot: { ...customer, ...destination } };
}

/** The sale counts whole: what never reached the store is an expense. */
function noteGatewayFee(account: PlainDocuments, order: PlainRecord, now: string): void {
  const amount = getCatalogPaymentFee(order);
  if (amount <= 0) return;
  const { storeId, saleId, orderNumber } = order;
  const orderId = readText(order, "id");
  const note = `${getCatalogPaymentFeeLabel(order)} pedido ${readText(order, "orderNumber")}`;
  const id = `catalog-payment-fee-${orderId}`;
  account.set("finances", id, {
    id,
    storeId,
    orderId,
    saleId,
    orderNumber,
    amount,
    note,
    description: note,
    type: "expense",
    category: "catalog_payment_fee",
    financeDirection: "outflow",
    date: now,
    createdAt: now,
    updatedAt: now,
  });
}
