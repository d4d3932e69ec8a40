import { accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { getCloudTime } from "../../core/backend/cloudTime";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { writeLocalDb } from "../../local-first/localTransaction";
import { prepareRecord } from "../../local-first/recordCache";
import { buildCustomOrderPartialPayment, describeTakenPayment } from "../../orders/customOrders/customOrderPayment";
import { payOnce } from "../../orders/customOrders/payOnce";
import type { OrderWithWork } from "../../sales/customOrders/customOrderState";
import { touchLocalSyncMarkers } from "../services/localSyncMarkers";
import { canReachCloud } from "../state/cloudSession";
import { mergeRowsIntoState, type StoredRecord, useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getActiveStoreId, getEffectiveProfile } from "../state/storeViews";

/**
 * What a page has changed of an order or of store credit in another way, such as straight in the cloud: shown at once, and
 * kept on the device. The cloud tells a device that can't keep it.
 */
export async function keepRecord(
  name: "sales" | "orders" | "layaways" | "finances",
  given: StoredRecord,
): Promise<void> {
  if (!given.id) return;
  const storeId = given.storeId || getActiveStoreId(useSession.getState());
  mergeRowsIntoState(name, [{ ...given, storeId }]);
  const keep = writeLocalDb([name], async (transaction) => {
    const held = await transaction.get(name, given.id);
    await transaction.put(name, prepareRecord(name, storeId, { ...held, ...given }));
  });
  await keep.catch(() => {});
}

export const saveLocalOrderState = (order: StoredRecord) => keepRecord("orders", order);

export function cancelLocalOrderState(order: StoredRecord, patch: object): Promise<void> {
  return saveLocalOrderState({ ...order, ...patch, status: "canceled" });
}

const ORDER_MISSING = "No se encontro el pedido para registrar el abono.";

/**
 * A further payment for something that is being made. The order and the money change together in the cloud, from what the
 * order says there: another device may have taken a payment since.
 */
export async function addMadeToOrderPayment({ order, amount }: { order: StoredRecord; amount: number }) {
  const session = useSession.getState();
  if (!canReachCloud()) {
    throw new Error("Conecta Quorvi para registrar el abono sin descuadrar la contabilidad.");
  }
  const activeStoreId = getActiveStoreId(session);
  if (!activeStoreId || !order.id) throw new Error(ORDER_MISSING);
  const who = { activeStoreId, selectedProfile: getEffectiveProfile(session, useCollections.getState()) };
  const orderDoc = accountDoc("orders", order.id);
  const paid = await payOnce({ order, amount, kind: "custom-order-payment" }, (clientMutationId) => {
    const change = { ...who, amount, clientMutationId };
    const financeDoc = accountDoc("finances", clientMutationId);
    return awaitCloudWrite(() =>
      runCloudTransaction(orderDoc.firestore, async (transaction) => {
        const stored = (await transaction.get(orderDoc)).data();
        const taken = (await transaction.get(financeDoc)).data();
        if (!stored) throw new Error(ORDER_MISSING);
        const now = getCloudTime();
        const current: OrderWithWork = { ...stored, id: order.id };
        if (taken) return describeTakenPayment(current, taken);
        const payment = buildCustomOrderPartialPayment({ ...change, order: current, now });
        transaction.set(financeDoc, payment.finance, { merge: true });
        transaction.update(orderDoc, payment.orderPatch);
        return payment;
      }),
    );
  });
  // Another store may be open by now.
  const { storeId = activeStoreId } = order;
  await Promise.all([
    saveLocalOrderState({ ...paid.orderPatch, id: order.id, storeId }),
    keepRecord("finances", paid.finance),
  ]);
  void touchLocalSyncMarkers(["orders", "finances"], { storeId, reason: "custom-order-partial-payment" });
  return paid;
}
