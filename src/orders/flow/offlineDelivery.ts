import { isVoid } from "../../core/rules/orderState";
import type { StoreRow } from "../../core/rules/storeRow";
import { createClientMutationId, enqueueOutboxOperation } from "../../local-first/outbox";
import type { OutboxOperationInput } from "../../local-first/outboxTypes";
import { prepareRecord } from "../../local-first/recordCache";
import { markWaiting } from "../../local-first/recordStamps";
import type { SendRestored } from "../../local-first/restoredRecords";
import { VOIDED_SALE_MESSAGE } from "../../pos/commit/saleChecks";
import { findSaleForOrder } from "../../sales/records/saleOrderLinks";
import type { OrderDeliveryPayload } from "../sync/orderDeliverySync";
import type { OrderDelivery } from "./orderFlowShell";

/** What this needs of the application. */
interface OfflineDeliveryShell {
  /**
   * Remembers who works where at this moment. If another account is open when the change ends, it isn't shown there.
   */
  beginLocalChange(): {
    storeId: string;
    author: Pick<OutboxOperationInput, "profileId" | "userId">;
    show(collection: "orders" | "sales", ...records: (StoreRow | null)[]): void;
    sendRestored: SendRestored;
  };
  getRecords(): { orders: readonly StoreRow[]; sales: readonly StoreRow[] };
}

interface QueuedDelivery {
  /** False if the order was already delivered on this device: then these are the records from that time. */
  queued: boolean;
  clientMutationId: string;
  order: StoreRow;
  sale: StoreRow | null;
}

export function createOfflineDelivery({ beginLocalChange, getRecords }: OfflineDeliveryShell) {
  /** Hands an order over without a network. The cloud takes it when the order is still the same there. */
  return async function queueOfflineDelivery({
    order,
    sale,
    deliveredOrderPatch,
    baseFingerprint,
  }: OrderDelivery): Promise<QueuedDelivery> {
    const { author, show, sendRestored, ...open } = beginLocalChange();
    const storeId = order.storeId || open.storeId;
    if (!order.id || !storeId || !baseFingerprint) throw new Error("Entrega local invalida.");
    await sendRestored("orders", order);
    const { orders, sales } = getRecords();
    // Lists add fields of their own to what they show.
    const known = orders.find(({ id }) => id === order.id) ?? order;
    const soldBefore = findSaleForOrder(order, sales, storeId);
    if (soldBefore && isVoid(soldBefore)) throw new Error(VOIDED_SALE_MESSAGE);
    const clientMutationId = createClientMutationId("order-delivery");
    const apply = (storeName: "orders" | "sales", record: StoreRow) =>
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
    const kept = operation.payload as { appliedOrder: StoreRow; appliedSale: StoreRow | null };
    show("orders", kept.appliedOrder);
    show("sales", kept.appliedSale);
    return {
      queued: !deduplicated,
      clientMutationId: operation.clientMutationId,
      order: kept.appliedOrder,
      sale: kept.appliedSale,
    };
  };
}
