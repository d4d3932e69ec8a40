import { createClientMutationId, enqueueOutboxOperation } from "../../local-first/outbox";
import { prepareRecord } from "../../local-first/recordCache";
import { markWaiting } from "../../local-first/recordStamps";
import type { OrderDeliveryPayload } from "../../orders/sync/orderDeliverySync";
import { isVoidedSale, VOIDED_SALE_MESSAGE } from "../../pos/commit/saleChecks";
import { findSaleForOrder } from "../../sales/records/saleOrderLinks";
import { type StoredRecord, useCollections } from "../state/collections";
import { beginLocalChange } from "./localChange";

interface OfflineDelivery {
  order: StoredRecord;
  /** The sale that the delivery makes of an order paid at the door. */
  sale: StoredRecord | null;
  deliveredOrderPatch: object;
  /** What the order was like before (`buildSaleFingerprint`). */
  baseFingerprint: string;
}

interface QueuedDelivery {
  /** False when the order was delivered on this device before: then its records are the first ones. */
  queued: boolean;
  clientMutationId: string;
  order: StoredRecord;
  sale: StoredRecord | null;
}

/** Hands an order over without a network. The cloud takes it when the order is still the same there. */
export async function queueOfflineDelivery({
  order,
  sale,
  deliveredOrderPatch,
  baseFingerprint,
}: OfflineDelivery): Promise<QueuedDelivery> {
  const { author, show, ...open } = beginLocalChange();
  const storeId = order.storeId || open.storeId;
  if (!order.id || !storeId || !baseFingerprint) throw new Error("Entrega local invalida.");
  const { orders, sales } = useCollections.getState();
  // Lists add fields of their own to what they show.
  const known = orders.find(({ id }) => id === order.id) ?? order;
  const soldBefore = findSaleForOrder(order, sales, storeId);
  if (soldBefore && isVoidedSale(soldBefore)) throw new Error(VOIDED_SALE_MESSAGE);
  const clientMutationId = createClientMutationId("order-delivery");
  const apply = (storeName: "orders" | "sales", record: StoredRecord) =>
    prepareRecord(storeName, storeId, markWaiting(record, "delivery", clientMutationId));
  const appliedOrder = apply("orders", { ...known, ...deliveredOrderPatch });
  const appliedSale = sale && apply("sales", { ...sale, clientMutationId });

  const payload = { orderId: order.id, baseFingerprint, appliedOrder, appliedSale } satisfies OrderDeliveryPayload;
  const entity = { entityType: "order", operationType: "deliver", entityId: order.id } as const;
  const { operation, deduplicated } = await enqueueOutboxOperation(
    { ...entity, ...author, clientMutationId, storeId, payload },
    [
      { storeName: "orders", record: appliedOrder },
      { storeName: "ordersPending", record: appliedOrder },
      ...(appliedSale
        ? ([
            { storeName: "sales", record: appliedSale },
            { storeName: "salesPending", record: appliedSale },
          ] as const)
        : []),
    ],
  );
  const kept = operation.payload as { appliedOrder: StoredRecord; appliedSale: StoredRecord | null };
  show("orders", kept.appliedOrder);
  show("sales", kept.appliedSale);
  return {
    queued: !deduplicated,
    clientMutationId: operation.clientMutationId,
    order: kept.appliedOrder,
    sale: kept.appliedSale,
  };
}
