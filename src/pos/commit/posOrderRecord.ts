import { sanitizeForCloudWrite } from "../../core/rules/cloudValues";
import { CASH_ON_DELIVERY_METHOD } from "../../core/rules/methodNames";
import { subtractAmount } from "../../core/rules/recordAmounts";
import { cutText, firstText } from "../../core/rules/text";
import { buildCustomOrderFromItems } from "../../sales/customOrders/customOrder";
import { changeOrderedWork } from "../../sales/customOrders/orderedGoods";
import type { OrderRecord } from "../../sales/records/saleRecords";
import { getEnvios99QuoteExpiresAt } from "../../shipping/quoteExpiry";
import { LONGEST_ORDER_NOTE } from "../cart/notes/orderNote";
import type { SaleInCommit } from "../sale/saleInCommit";
import { getSoldQuote } from "../shipping/soldQuote";
import { buildPosDraftCustomer } from "../storage/draftRecords";
import { buildPaymentFields, buildTransactionFields, type SaleAttempt } from "./transactionFields";

interface OrderOptions {
  id: string;
  status: string;
  paymentStatus: string;
  source?: string;
  /** The id of the order's sale. */
  saleId?: string;
  /** The advance for what is made to order; 0 where all of it is paid later. */
  downPayment?: number;
  /** The order of a changed sale. Its owner and its state stay. */
  existingOrder?: Partial<OrderRecord> | null;
}

/** The order for something that still has to be made, handed over or sent. */
export function buildPosOrderRecord(
  commit: SaleInCommit,
  attempt: SaleAttempt,
  { id, status, paymentStatus, source, saleId = "", downPayment, existingOrder }: OrderOptions,
): OrderRecord {
  const { sale, shell, totals, customer } = commit;
  const { shippingOrigin, customOrdersEnabled, customOrderStatuses } = shell.settings;
  const fields = buildTransactionFields(commit, attempt);
  const quote = getSoldQuote(commit);
  const hasShipping = Boolean(quote) || sale.hasShipping || sale.paymentMethod === CASH_ON_DELIVERY_METHOD;
  const note = cutText(firstText(sale.orderNote, existingOrder?.orderNote, existingOrder?.note), LONGEST_ORDER_NOTE);
  const goods = {
    items: sale.cart,
    hasShipping,
    paymentMethod: sale.paymentMethod,
    now: attempt.startedAt,
    statuses: customOrderStatuses,
  };
  const customOrder = customOrdersEnabled ? buildCustomOrderFromItems(goods) : null;
  return sanitizeForCloudWrite({
    ...fields,
    ...buildPaymentFields(commit),
    id,
    source: source ?? (sale.loadedCatalogOrderId ? "catalog" : "pos"),
    status: customOrder && !hasShipping && status === "pending_shipping" ? "pending" : status,
    paymentStatus,
    saleId,
    catalogOrderId: sale.loadedCatalogOrderId,
    customerSnapshot: buildPosDraftCustomer(customer),
    shipping: {
      ...fields.shipping,
      enabled: hasShipping,
      origin: shippingOrigin,
      envios99: quote,
      quoteSnapshot: quote,
      quoteExpiresAt: quote ? getEnvios99QuoteExpiresAt(quote) : "",
    },
    ...(note && { note, orderNote: note }),
    ...(customOrder && { customOrder }),
    ...buildDownPaymentFields(downPayment, totals.cartTotal, attempt.startedAt),
    ...keepOrderFields(existingOrder ?? {}),
    ...changeOrderedWork(existingOrder ?? {}, goods),
  });
}

const KEPT_FIELDS = [
  "source",
  "status",
  "catalogOrderId",
  "buyerOrderNumber",
  "clientMutationId",
  "profileId",
  "profileNameSnapshot",
  "sellerId",
  "sellerName",
  "date",
  "operationalDate",
  "createdAt",
] satisfies (keyof OrderRecord)[];

const keepOrderFields = (order: Partial<OrderRecord>): Partial<OrderRecord> =>
  Object.fromEntries(KEPT_FIELDS.filter((field) => order[field]).map((field) => [field, order[field]]));

function buildDownPaymentFields(advance: number | undefined, total: number, now: string) {
  if (advance === undefined) return {};
  const amount = Math.min(total, Math.max(0, advance));
  const remainingAmount = subtractAmount(total, amount);
  return {
    downPayment: amount,
    paidAmount: amount,
    pendingAccountingAmount: remainingAmount,
    madeToOrderDownPayment: {
      enabled: true as const,
      amount,
      remainingAmount,
      pendingAccountingAmount: remainingAmount,
      status: remainingAmount > 0 ? ("pending_balance" as const) : ("paid" as const),
      createdAt: now,
      updatedAt: now,
    },
  };
}
