import type { Fields } from "../../core/rules/cloudValues";
import { STORE_CREDIT_METHOD } from "../../core/rules/methodNames";
import { isOrderDelivered, isVoid } from "../../core/rules/orderState";
import { firstText, toText, toValidDate } from "../../core/rules/text";
import type { OrderSourceType } from "../../core/rules/transactionLinks";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import { isLayawayPaid } from "../../customers/credit/creditStatus";
import { hasEnvios99GuideCreated } from "../../sales/parcel/envios99Guide";
import { hasPaidParcelArrived, isPaidStatus } from "../../sales/records/awaitingOrders";
import { getOperationalDate } from "../../sales/records/orderDates";
import { getOrderPaymentLabel, type OrderCashier, readOrderCashier } from "../../sales/records/orderLabels";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import { orderHasShipping } from "../../sales/records/orderStatus";
import { isPaidOffCredit } from "../../sales/records/saleCorrections";

/**
 * One row of the list. A store has tens of thousands, and a dozen are in view: so a row holds what all are sorted and told
 * apart by, and its entry is put together when somebody looks at it. A changed record gets a new row; the others stay the
 * same, and needn't be drawn again.
 */
export class OrderRow {
  readonly status: string;
  /** The day that it counts for, as it is stored; empty where none is. */
  readonly date: string;
  /** The time as a text that sorts like a number and is read ten times as fast. */
  readonly soldAt: string;
  #entry?: OrderListEntry;
  #modifiedAt?: string;
  #paymentLabel?: string;
  #cashier?: OrderCashier;
  #hasParcel?: boolean;

  constructor(
    readonly sourceType: OrderSourceType,
    readonly record: Fields,
  ) {
    this.status = readStatus(sourceType, record);
    this.date = getOperationalDate(record);
    this.soldAt = toSortableTime(this.date);
  }

  get id(): string {
    const id = toText(this.record.id);
    return this.sourceType === "order" ? id : `${this.sourceType}-${id}`;
  }

  get entry(): OrderListEntry {
    this.#entry ??= this.#buildEntry();
    return this.#entry;
  }

  get modifiedAt(): string {
    this.#modifiedAt ??= toSortableTime(readModifiedDate(this.record));
    return this.#modifiedAt;
  }

  get paymentLabel(): string {
    const { sourceType, status } = this;
    this.#paymentLabel ??= getOrderPaymentLabel({ sourceType, status, paymentMethod: this.record.paymentMethod });
    return this.#paymentLabel;
  }

  get cashier(): OrderCashier {
    this.#cashier ??= readOrderCashier(this.record);
    return this.#cashier;
  }

  /** A carrier brings it, or is to. */
  get hasParcel(): boolean {
    this.#hasParcel ??= orderHasShipping(this.record) || hasEnvios99GuideCreated(this.record);
    return this.#hasParcel;
  }

  /** Handed over or voided: nothing waits for the store any more. */
  get isOver(): boolean {
    return this.status === "delivered" || this.status === "canceled";
  }

  #buildEntry(): OrderListEntry {
    const { id, status, sourceType, record } = this;
    // A single literal with all fields takes five times as long, and a page can ask for thousands of open orders.
    return Object.assign({}, record, { id, status, sourceType }, describeAsOrder(sourceType, record));
  }
}

/** The rows that still wait for the store: a few among tens of thousands, looked for once in each list. */
export const listOpenRows = rememberPerRecord((rows: readonly OrderRow[]) => rows.filter(({ isOver }) => !isOver));

/** The fields that a sale or store credit needs to be shown as an order. */
function describeAsOrder(sourceType: OrderSourceType, record: Fields): Fields {
  if (sourceType === "order") return {};
  const createdAt = record.createdAt || record.date;
  if (sourceType === "sale") return { createdAt, saleId: record.id, paymentStatus: "paid" };
  const paymentStatus = isLayawayPaid(record) ? "paid" : "pending";
  return { createdAt, layawayId: record.id, paymentMethod: STORE_CREDIT_METHOD, paymentStatus };
}

function readStatus(sourceType: OrderSourceType, record: Fields): string {
  switch (sourceType) {
    case "order":
      if (hasPaidParcelArrived(record)) return "delivered";
      // The status is compared first: reading how each of many thousands was paid takes several times as long.
      return isPaidStatus(record.status) && isPaidOffCredit(record)
        ? readPaidCreditStatus(record)
        : toText(record.status);
    case "sale":
      return isVoid(record) ? "canceled" : "delivered";
    case "layaway":
      if (isVoid(record)) return "canceled";
      return isLayawayPaid(record) ? "delivered" : "pending_payment";
  }
}

/** The last payment has written "paid" over how far the order was. What no carrier brings was taken along at once. */
function readPaidCreditStatus(order: Fields): string {
  return orderHasShipping(order) && !isOrderDelivered(order) ? "shipped" : "delivered";
}

/** When it changed last. */
export function readModifiedDate(order: Fields): string {
  const { updatedAt, modifiedAt, statusUpdatedAt, shippedAt, deliveredAt, processedAt } = order;
  return (
    firstText(updatedAt, modifiedAt, statusUpdatedAt, shippedAt, deliveredAt, processedAt) || getOperationalDate(order)
  );
}

const ISO_LENGTH = new Date(0).toISOString().length;

/** The beginning of 1970 for what isn't a date, as `toValidDate` reads it. */
function toSortableTime(date: string): string {
  return date.length === ISO_LENGTH && date.endsWith("Z") ? date : toValidDate(date).toISOString();
}
