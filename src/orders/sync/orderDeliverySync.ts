import type { DocumentData, DocumentSnapshot, Transaction } from "firebase/firestore";
import { ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { getCloudTime } from "../../core/backend/cloudTime";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { wasEnteredBy } from "../../core/rules/closedBooks";
import { buildSaleFingerprint, isValidDocumentId } from "../../core/rules/cloudValues";
import {
  deliveredOrderStatuses,
  foldStatusText,
  hasCustomOrderBalanceDue,
  isCashOnDeliveryMethod,
  isOpenCredit,
  isVoid,
} from "../../core/rules/orderState";
import { firstText, toText } from "../../core/rules/text";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { type OutboxHandler, type OutboxHandlers, refuse } from "../../local-first/sync/outboxHandlerTable";
import {
  confirmRecords,
  markRecordsRefused,
  prepareCloudRecord,
  type RecordOutcome,
} from "../../local-first/sync/recordOutcome";
import { requireEarlierChanges } from "../../local-first/sync/requireEarlierChanges";
import type { SyncSession } from "../../local-first/sync/syncSession";
import { isBalancePaidAtDoor } from "../../sales/customOrders/customOrderState";
import { isPaidParcelUnderway, isPaidWorkAwaitingPickup } from "../../sales/records/awaitingOrders";
import { isMadeOfOrder } from "../../sales/records/saleOrderLinks";
import { settleBalanceAtDoor } from "../customOrders/finalPayment";
import type { Deliverer } from "../flow/soldBefore";

/** An order handed over without a network, as the device keeps it for the cloud. */
export interface OrderDeliveryPayload {
  orderId: string;
  /** A fingerprint of the order before the delivery (`buildSaleFingerprint`). */
  baseFingerprint: string;
  /** The records as the device changed them. */
  appliedOrder: DeliveredOrder;
  /** The sale that the delivery makes of an order paid at the door. */
  appliedSale: RecordOutcome["record"] | null;
}

/** The order has another sale than this delivery made: another device was first. */
export const SOLD_BY_ANOTHER_DELIVERY = "remote-delivery-sale-mismatch";

type DeliveredOrder = RecordOutcome["record"] & Deliverer & { deliveredAt?: string; saleId?: string };

/**
 * Sends a delivery to the cloud. If somebody else has changed, voided or delivered the order meanwhile, a person
 * decides.
 */
const syncOrderDelivery: OutboxHandler = async (operation, session) => {
  const delivery = operation.payload as unknown as OrderDeliveryPayload;
  const { appliedOrder, appliedSale, baseFingerprint } = delivery;
  const orderId = firstText(appliedOrder?.id, delivery.orderId, operation.entityId);
  if (!isValidDocumentId(orderId) || !appliedOrder || !baseFingerprint) {
    return refuse("order-delivery-payload-invalid", { orderId });
  }
  const ids = { orderId, saleId: appliedSale?.id ?? "" };
  await requireEarlierChanges(operation);
  const landing = await deliverInCloud(operation, session, { ...delivery, orderId });
  const isRefused = typeof landing === "string";
  const { order, sale, deduplicated } = isRefused ? {} : landing;
  const outcomes: RecordOutcome[] = [
    { collection: "orders", record: appliedOrder, cloudFields: order },
    ...(appliedSale ? [{ collection: "sales", record: appliedSale, cloudFields: sale } as const] : []),
  ];
  if (isRefused) {
    await markRecordsRefused(session, operation, outcomes, { reason: landing });
    return refuse(landing, ids);
  }
  await confirmRecords(session, operation, outcomes);
  session.noteCloudChange(appliedSale ? ["orders", "sales"] : ["orders"], "outbox-order-delivery");
  return { summary: { ...ids, deduplicated } };
};

export const orderDeliveryOutboxHandlers: OutboxHandlers = { "order:deliver": syncOrderDelivery };

/** The cloud's copies, whole or as far as they changed. */
interface Landed {
  order: DocumentData;
  sale?: DocumentData;
  /** The cloud had it: an earlier answer was lost. */
  deduplicated: boolean;
}

/** Hands the order over there, with its sale. Gives the code of a refusal in place of what the cloud holds by then. */
export function deliverInCloud(
  operation: OutboxOperation,
  account: Account,
  delivery: OrderDeliveryPayload,
): Promise<Landed | string> {
  const { firestore } = ownerDoc(account.ownerUid, "orders", delivery.orderId);
  return awaitCloudWrite(() =>
    runCloudTransaction(firestore, (transaction) => deliver(transaction, operation, account, delivery)),
  );
}

type Account = Pick<SyncSession, "ownerUid">;

async function deliver(
  transaction: Transaction,
  operation: OutboxOperation,
  { ownerUid }: Account,
  { orderId, appliedOrder, appliedSale, baseFingerprint }: OrderDeliveryPayload,
): Promise<Landed | string> {
  const orderDoc = ownerDoc(ownerUid, "orders", orderId);
  const saleDoc = appliedSale && ownerDoc(ownerUid, "sales", appliedSale.id);
  const [order, sale, store] = await Promise.all([
    transaction.get(orderDoc).then((found) => found.data()),
    saleDoc && transaction.get(saleDoc).then((found) => found.data()),
    transaction.get(ownerDoc(ownerUid, "stores", operation.storeId)).then((found) => found.data()),
  ]);
  if (!order) return "remote-order-missing";
  if (isDelivered(order)) {
    const isSameSale = !appliedSale || (sale && order.saleId === appliedSale.id);
    return isSameSale ? { order, sale: sale ?? undefined, deduplicated: true } : SOLD_BY_ANOTHER_DELIVERY;
  }
  if (isVoid(order)) return "remote-order-canceled";
  const isReady =
    foldStatusText(order.status).trim() === "pending_delivery" ||
    isPaidWorkAwaitingPickup(order) ||
    isPaidParcelUnderway(order);
  if (!isReady) return "remote-order-status-changed";
  if (buildSaleFingerprint(order) !== baseFingerprint) return "remote-order-content-changed";
  const saleId = toText(order.saleId).trim();
  const isPaidAtDoor = isCashOnDeliveryMethod(order.paymentMethod);
  const named =
    isPaidAtDoor && isValidDocumentId(saleId) && (await transaction.get(ownerDoc(ownerUid, "sales", saleId)));
  const isStrange = named && isSaleOfAnother(named, orderId);
  // Without a network, the device took the order for sold.
  if (isStrange && !appliedSale) return "remote-order-content-changed";
  const saleProblem = !isStrange && (await findSaleProblem(transaction, ownerUid, saleId, appliedSale));
  if (saleProblem) return saleProblem;
  const { clientMutationId } = operation;
  if (sale && sale.clientMutationId !== clientMutationId) return "remote-sale-id-in-use";

  const newSale = appliedSale && !sale && prepareCloudRecord(operation, { ...appliedSale, clientMutationId });
  if (saleDoc && newSale) transaction.set(saleDoc, newSale);
  const deliveredAt = appliedOrder.deliveredAt || new Date().toISOString();
  // The books were closed before they heard of what was paid at the door: it counts in the next ones, like its sale.
  const isPaidNow = isPaidAtDoor && (!order.saleId || isStrange);
  const isLate = isPaidNow && wasEnteredBy({ date: deliveredAt }, store?.financesClosedAt);
  const orderPatch = prepareCloudRecord(operation, {
    status: "delivered",
    paymentStatus: getDeliveredPaymentStatus(order),
    deliveredAt,
    deliveredByProfileId: appliedOrder.deliveredByProfileId,
    deliveredByProfileName: appliedOrder.deliveredByProfileName,
    ...settleBalanceAtDoor({ ...order, id: orderId }, deliveredAt),
    ...(isLate && { enteredAt: getCloudTime() }),
    saleId: appliedOrder.saleId ?? "",
    localFirst: appliedOrder.localFirst,
  });
  transaction.update(orderDoc, { ...orderPatch });
  return { order: orderPatch, sale: newSale || sale || undefined, deduplicated: false };
}

/**
 * The payment status after the delivery. Somebody who paid a part in advance, or bought on credit, may still owe the
 * rest, which is counted once it is paid. Who pays at the door has paid it by then.
 */
export function getDeliveredPaymentStatus(order: DocumentData): "partial" | "paid" {
  const isOwed = hasCustomOrderBalanceDue(order) && !isBalancePaidAtDoor(order);
  return isOwed || isOpenCredit(order) ? "partial" : "paid";
}

/** Why an order can't leave the store, by its code; empty while it can. */
export async function findDispatchProblem(
  transaction: Transaction,
  { ownerUid }: Account,
  order: DocumentData | undefined,
): Promise<string> {
  if (!order) return "remote-order-missing";
  if (isDelivered(order)) return "remote-order-delivered";
  if (isVoid(order)) return "remote-order-canceled";
  return findSaleProblem(transaction, ownerUid, toText(order.saleId).trim(), null);
}

export const isDelivered = ({ status }: DocumentData) => deliveredOrderStatuses.includes(foldStatusText(status).trim());

/** Whether a sale that an order names was made of something else: what its buyer pays at the door would be in no books. */
export const isSaleOfAnother = (sale: DocumentSnapshot, orderId: string): boolean =>
  sale.exists() && !isMadeOfOrder({ ...sale.data(), id: sale.id }, orderId);

/** A sale that was voided gave the order's stock back: it is neither paid by handing the order over, nor sold anew. */
async function findSaleProblem(
  transaction: Transaction,
  ownerUid: string,
  saleId: string,
  newSale: OrderDeliveryPayload["appliedSale"],
): Promise<string> {
  if (!isValidDocumentId(saleId)) return "";
  const sale = await transaction.get(ownerDoc(ownerUid, "sales", saleId));
  if (isVoid(sale.data() ?? {})) return "remote-order-canceled";
  return newSale && newSale.id !== saleId ? SOLD_BY_ANOTHER_DELIVERY : "";
}
