import { type Fields, sanitizeForCloudWrite, toFields } from "../../core/rules/cloudValues";
import type { StoreRow } from "../../core/rules/storeRow";
import { asArray, firstText } from "../../core/rules/text";
import { buildOutboxIdempotencyKey, commitOutboxOperation, createMutationMark } from "../../local-first/outbox";
import type { OutboxOperationInput } from "../../local-first/outboxTypes";
import { prepareRecord } from "../../local-first/recordCache";
import { markWaiting } from "../../local-first/recordStamps";
import type { SendRestored } from "../../local-first/restoredRecords";
import { customOrderShips, isWorkHandedOver } from "../../sales/customOrders/customOrderState";
import { applyCustomOrderChange, type CustomOrderChange, describeCustomOrderChange } from "./customOrderChange";
import { buildCustomOrderSalePatch, type LinkedSale } from "./customOrderSale";

/** A change of the work on an order, as the device keeps it for the cloud. */
export interface CustomOrderPayload {
  orderId: string;
  /** Shown to people who look at what waits to be sent. */
  orderNumber: string;
  change: CustomOrderChange;
  /** The sale that the finished work is counted in. */
  sale?: LinkedSale;
}

/** The change as it applies to the order's present state, on a device or in the cloud. */
export function buildChangedOrderPatch(stored: Fields, { change, sale }: Pick<CustomOrderPayload, "change" | "sale">) {
  const customOrder = applyCustomOrderChange(toFields(stored.customOrder), change);
  const patch = sale ? buildCustomOrderSalePatch({ ...stored, customOrder }, sale, change.changedAt) : { customOrder };
  return {
    ...patch,
    ...followHandover(stored, customOrder, change.changedAt),
    customOrder: toFields(patch.customOrder),
  };
}

/**
 * An order is delivered with work that was taken along at once, and no longer is once that turns out to be a wrong tap. Where
 * whoever takes the tap back may not open the order again, the next person who changes the work and may does so.
 */
function followHandover(stored: Fields, work: Fields, now: string): Fields {
  if (customOrderShips(stored)) return {};
  const wasHandedOver = isWorkHandedOver(toFields(stored.customOrder));
  if (isWorkHandedOver(work)) return wasHandedOver ? {} : { status: "delivered", deliveredAt: now };
  return wasHandedOver || isDeliveredByWrongTap(stored, work) ? { status: "pending", deliveredAt: null } : {};
}

const isDeliveredByWrongTap = ({ status, deliveredAt }: Fields, { statusHistory }: Fields): boolean =>
  status === "delivered" &&
  asArray(statusHistory)
    .map(toFields)
    .some((step) => isWorkHandedOver(step) && step.changedAt === deliveredAt);

/** What this needs of the application. */
interface CustomOrderShell {
  /**
   * Remembers who works where at this moment. If another account is open when the change ends, it isn't shown there.
   */
  beginLocalChange(): {
    storeId: string;
    author: Pick<OutboxOperationInput, "profileId" | "userId">;
    show(collection: "orders", ...records: StoreRow[]): void;
    sendRestored: SendRestored;
  };
  /** Sends what waits for the cloud. */
  sendNow(): void;
}

interface CustomOrderSave {
  /** The order as it was shown. Whatever differs from it, somebody has changed. */
  order: StoreRow;
  customOrder: Fields;
  sale?: LinkedSale;
}

interface SavedCustomOrder {
  order: StoreRow;
  customOrder: Fields;
  clientMutationId: string;
}

export type SaveCustomOrder = (save: CustomOrderSave) => Promise<SavedCustomOrder>;

/**
 * Stored only for whoever reads the record. A waiting change is sent as soon as there is a network, whatever these
 * hours say.
 */
const SYNC_HOURS = ["12:00", "21:00"];

export function createCustomOrderActions(shell: CustomOrderShell) {
  /**
   * Keeps what changed of the work on an order, and shows it on every page; the cloud follows. Rejects when the device
   * couldn't keep it.
   */
  const saveCustomOrderLocalFirst: SaveCustomOrder = async ({ order, customOrder, sale }) => {
    const { author, show, sendRestored, ...open } = shell.beginLocalChange();
    const shown = toFields(order.customOrder);
    const orderId = firstText(order.id, customOrder.orderId);
    const storeId = firstText(order.storeId, open.storeId);
    if (!orderId || !storeId) throw new Error("custom-order-local-first-missing-scope");
    await sendRestored("orders", { ...order, id: orderId });

    const isStamped = Boolean(customOrder.updatedAt) && customOrder.updatedAt !== shown.updatedAt;
    const savedAt = isStamped ? firstText(customOrder.updatedAt) : new Date().toISOString();
    const change = describeCustomOrderChange(shown, sanitizeForCloudWrite(customOrder), savedAt);
    // Saved twice, the same change is still one. Who doesn't say when it was made means a further one.
    const mark = isStamped ? savedAt.replace(/[^a-z0-9]/gi, "") : createMutationMark();
    const clientMutationId = `custom-order-${orderId}-${mark}`;
    const entity = { storeId, entityType: "order", operationType: "update", entityId: orderId } as const;
    const preferredSyncWindows = toFields(shown.localFirst).preferredSyncWindows ?? SYNC_HOURS;
    let saved = order;
    await commitOutboxOperation(
      {
        ...entity,
        ...author,
        clientMutationId,
        idempotencyKey: buildOutboxIdempotencyKey({ ...entity, provider: clientMutationId }),
        metadata: { syncPolicy: "scheduled", preferredSyncWindows },
      },
      ["orders", "ordersPending"],
      async (transaction) => {
        // Another window may have changed the order since the page was drawn.
        const held = (await transaction.get<StoreRow>("orders", orderId)) ?? order;
        const patch = buildChangedOrderPatch(held, { change, sale });
        const localFirst = { pendingSync: true, preferredSyncWindows, updatedAtLocal: savedAt };
        const wanted: StoreRow = {
          ...held,
          id: orderId,
          ...patch,
          customOrder: { ...patch.customOrder, orderId, localFirst },
          updatedAt: savedAt,
        };
        saved = prepareRecord("orders", storeId, markWaiting(wanted, "custom-order", clientMutationId));
        await Promise.all([transaction.put("orders", saved), transaction.put("ordersPending", saved)]);
        return { orderId, orderNumber: firstText(held.orderNumber), change, sale } satisfies CustomOrderPayload;
      },
    );
    show("orders", saved);
    shell.sendNow();
    return { order: saved, customOrder: toFields(saved.customOrder), clientMutationId };
  };

  return { saveCustomOrderLocalFirst };
}
