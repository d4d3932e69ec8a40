import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { hasSameContent } from "../../../core/rules/fingerprint";
import { hasCustomOrderBalanceDue, isOpenCredit, isVoid } from "../../../core/rules/orderState";
import { toAmount } from "../../../core/rules/recordAmounts";
import { createRecordSearch } from "../../../core/rules/recordSearch";
import type { StoreRow } from "../../../core/rules/storeRow";
import { asArray, firstText } from "../../../core/rules/text";
import { toTimestampMs } from "../../../core/rules/timestamps";
import {
  isAwaitingCustomOrderFinalPayment,
  isCustomOrderCompleted,
} from "../../../sales/customOrders/customOrderState";
import type { CustomOrderStatus } from "../../../sales/customOrders/customOrderStatuses";
import { getOrderFormAnswers } from "../../../sales/records/formAnswers";
import { joinOrderNotes, readDueDate } from "../../../sales/records/orderAgreement";
import { getCustomOrderPageStatuses, getNextCustomOrderStatus, getShownCustomOrderStatus } from "../customOrderSteps";

/** An order with something to make, and what the page asks of it again and again. */
export interface CustomOrderEntry {
  order: StoreRow;
  customOrder: Fields;
  /** The step that the card shows, one of the store's present ones. */
  status: Pick<CustomOrderStatus, "id" | "label" | "color" | "final">;
  /** The step in the order itself, which the store may no longer offer. */
  storedStatus: Pick<CustomOrderStatus, "id" | "label" | "color">;
  /** The step that comes next; undefined at the end. */
  next: CustomOrderStatus | undefined;
  isCompleted: boolean;
  hasBalance: boolean;
  /** What is still owed of work that was taken in on store credit. */
  creditDue: number;
  /** YYYY-MM-DD, or empty without a promise. */
  dueDate: string;
  /** The time in milliseconds. */
  createdAt: number;
  completedAt: number;
}

/**
 * Finds the few orders among all that have something to make. Each gives the same entry again while it hasn't changed: what
 * a search looks through is known then.
 */
export function createCustomOrderReader() {
  let known = new WeakMap<StoreRow, CustomOrderEntry>();
  let knownStatuses: readonly CustomOrderStatus[] | undefined;
  return {
    search: createRecordSearch(listSearchTexts),
    read(orders: readonly StoreRow[], statuses: readonly CustomOrderStatus[]): CustomOrderEntry[] {
      // Each sale brings a new store record with a new list of steps, which mostly has the same content.
      if (!hasSameContent(statuses, knownStatuses)) known = new WeakMap();
      knownStatuses = statuses;
      return orders.filter(hasWork).map((order) => {
        const entry = known.get(order) ?? readEntry(order, statuses);
        known.set(order, entry);
        return entry;
      });
    },
  };
}

const hasWork = (order: StoreRow) => toFields(order.customOrder).enabled === true && !isVoid(order);

const PLAIN_COLOR = "#111827";

function readEntry(order: StoreRow, statuses: readonly CustomOrderStatus[]): CustomOrderEntry {
  const customOrder = toFields(order.customOrder);
  const { statusId, statusLabel, statusColor } = customOrder;
  const shown = getShownCustomOrderStatus(order, statuses);
  const next = getNextCustomOrderStatus(order, getCustomOrderPageStatuses(order, statuses), statuses);
  const isCompleted = isCustomOrderCompleted(order, statuses);
  return {
    order,
    customOrder,
    status: {
      id: firstText(shown?.id, statusId),
      // The step is called "Pagado" after the payment that ends it, and the order still owes that one.
      label: isAwaitingCustomOrderFinalPayment(order) ? "Con saldo" : firstText(shown?.label, statusLabel) || "Creado",
      color: firstText(shown?.color, statusColor) || PLAIN_COLOR,
      final: shown?.final ?? false,
    },
    storedStatus: {
      id: firstText(statusId),
      label: firstText(statusLabel, statusId),
      color: firstText(statusColor) || PLAIN_COLOR,
    },
    next: isCompleted || next?.id === statusId ? undefined : next,
    isCompleted,
    hasBalance: hasCustomOrderBalanceDue(order),
    creditDue: isOpenCredit(order) ? toAmount(order.layawayRemainingBalance) : 0,
    dueDate: readDueDate(order),
    createdAt: readFirstTime(customOrder.createdAt, order.createdAt, order.date),
    completedAt: readFirstTime(
      ...[customOrder.completedAt, customOrder.lastStatusChangedAt, customOrder.updatedAt],
      ...[order.updatedAt, order.createdAt],
    ),
  };
}

/** The first of these moments that was noted, in milliseconds; 0 if none was. */
export const readFirstTime = (...moments: unknown[]) => toTimestampMs(moments.find(Boolean)) ?? 0;

function listSearchTexts({ order, customOrder, status }: CustomOrderEntry): unknown[][] {
  const { name, document, phone } = toFields(order.customerSnapshot);
  const listTasks = (checklist: unknown) => asArray(checklist).map((task) => toFields(task).text);
  const lines = asArray(order.items).map(toFields);
  const products = asArray(customOrder.products).map(toFields);
  return [
    [
      ...[order.orderNumber, order.invoiceCode, order.invoiceNumber, order.id],
      ...[order.customerName, name, document, phone],
      ...[status.label, joinOrderNotes(order), ...getOrderFormAnswers(order).map(({ value }) => value)],
      ...lines.flatMap((line) => [line.name, line.variantName, line.barcode]),
      ...products.flatMap((product) => [product.name, product.variantName, ...listTasks(product.checklist)]),
      ...listTasks(customOrder.checklist),
    ],
  ];
}
