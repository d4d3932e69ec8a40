import { isInClosedBooks } from "../../src/core/rules/closedBooks";
import { generateShortId } from "../../src/core/rules/codes";
import { getEarnedDate } from "../../src/core/rules/financeRecords";
import { isOrderPaid } from "../../src/core/rules/orderState";
import {
  addressToRecipient,
  buildCatalogOrderCustomerSnapshot,
  findBuyingCustomer,
  listBuyerMarks,
} from "../../src/customers/buyer";
import type { CustomerRecord } from "../../src/customers/customerRecord";
import { cardWallet, transferWallet } from "../../src/finance/wallets/paymentWallets";
import { getCatalogPaymentFee, getCatalogPaymentFeeLabel } from "../../src/orders/money/orderMoney";
import { isValidName } from "../firestore/documents";
import type { PlainRecord } from "../firestore/values";
import { addSaleOfOrder } from "../orderSale";
import { readText } from "../plainData";
import type { PlainDocuments } from "../plainDocuments";
import { countInMoneyOf } from "../storeMoney";

/**
 * Turns a buyer's paid order into a sale of the store, with its customer and the fee that the gateway kept. Returns the
 * fields that change in the order. The goods left the shelf when the buyer sent the order. Money that a gateway
 * received before the store closed its books was counted there, so it doesn't make a new sale.
 */
export function sellOrder(account: PlainDocuments, order: PlainRecord, now: string): PlainRecord {
  const buyer = findOrAddBuyer(account, order, now);
  const store = account.get("stores", readText(order, "storeId"));
  countInMoneyOf(store);
  const wallet = order.source === "catalog_payment" ? cardWallet : transferWallet;
  // What a gateway has received counts since its payment: it stays in that month, whenever the store accepts the order.
  const date = isOrderPaid(order) ? getEarnedDate(order) : now;
  const sold = isInClosedBooks(order, store?.financesClosedAt)
    ? {}
    : { saleId: addSaleOfOrder(account, { ...order, ...buyer }, { wallet, date, now }).id };
  noteGatewayFee(account, { ...order, ...sold }, wallet.id, now);
  return { ...sold, ...buyer };
}

/** Returns nothing for a buyer who gave no details about themselves. */
export function findOrAddBuyer(account: PlainDocuments, order: PlainRecord, now: string) {
  const storeId = readText(order, "storeId");
  const buyer = buildCatalogOrderCustomerSnapshot(order.customerSnapshot, order, storeId);
  if (!buyer) return {};
  const known = findBuyingCustomer(buyer, listAlikeCustomers(account, storeId, order));
  const id = known?.id ?? chooseCustomerId(account, buyer.id);
  const customer = known ?? { ...buyer, id, createdAt: now, updatedAt: now };
  if (!known) account.set("customers", customer.id, customer);
  const customerSnapshot = addressToRecipient(customer, buyer);
  return { customerId: customer.id, customerName: customerSnapshot.name, customerSnapshot };
}

/**
 * Lists the store's customers who share an id, a document, a phone or an e-mail address with the buyer. Devices save
 * phones and documents as digits too, so equal ones are found.
 */
function listAlikeCustomers(account: PlainDocuments, storeId: string, order: PlainRecord): CustomerRecord[] {
  return listBuyerMarks(order).flatMap(({ field, value }): CustomerRecord[] => {
    if (field === "id") {
      const customer = isValidName(value) ? account.get("customers", value) : undefined;
      return customer?.storeId === storeId ? [{ ...customer, id: value }] : [];
    }
    // Old records hold some of these values as numbers.
    const forms = String(Number(value)) === value ? [value, Number(value)] : [value];
    const found = forms.flatMap((form) => account.find("customers", { storeId, [field]: form }));
    return found.map(([id, customer]) => ({ ...customer, id }));
  });
}

/**
 * Returns the id that the buyer's page uses for them, or a new one if that isn't a valid id or is taken: it may belong
 * to a customer of another store of the account.
 */
function chooseCustomerId(account: PlainDocuments, wanted: string): string {
  return isValidName(wanted) && !account.get("customers", wanted) ? wanted : generateShortId();
}

/**
 * Records the gateway's fee. The sale counts in full, also in its account. So the fee, which never reached the store,
 * is an expense that leaves that account.
 */
export function noteGatewayFee(account: PlainDocuments, order: PlainRecord, walletId: string, now: string): void {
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
    walletId,
    date: now,
    createdAt: now,
    updatedAt: now,
  });
}
