import { toFields } from "../../../core/rules/cloudValues";
import { getCustomOrderBalanceDue } from "../../../core/rules/orderState";
import type { StoreRow } from "../../../core/rules/storeRow";
import { asArray } from "../../../core/rules/text";
import type { MadeToOrderTask } from "../../../goods/model/productRecord";
import { createCustomOrderChanges } from "../../../orders/customOrders/changes/customOrderChanges";
import { confirmCustomOrderFinalPayment } from "../../../orders/customOrders/screen/confirmFinalPayment";
import { rememberTransferAccount } from "../../../pos/payment/transferAccountMemory";
import { defaultCustomOrderStatuses } from "../../../sales/customOrders/customOrderStatuses";
import { onCloudRecordsWritten } from "../../actions/cloudRecords";
import { readTransferAccount } from "../../actions/creditPayments";
import { addMadeToOrderPayment, createCustomOrderSale, saveCustomOrderLocalFirst } from "../../actions/customOrders";
import { onRecordNeededInCloud } from "../../actions/restoredRecords";
import { readInTurn } from "../../loading/refreshCollections";
import { useCollections } from "../../state/collections";
import { useSession } from "../../state/session";
import { findPresent, findTurn, type Person } from "./counter";
import { findMethodOf } from "./credits";

const notices: string[] = [];
const changes = createCustomOrderChanges({
  saveCustomOrderLocalFirst,
  readSituation: () => ({
    activeStoreId: useSession.getState().activeStoreId,
    selectedProfile: findPresent(),
    isOnline: navigator.onLine,
    customOrderStatuses: defaultCustomOrderStatuses,
  }),
  accountForCustomOrder: async (order, status) => Boolean((await createCustomOrderSale(order, status)).sale),
  onCustomOrderNotification() {},
  showNotification: (text) => notices.push(text),
});

function findOrder(orderId: string) {
  // Nobody here tells the application that it has a network again.
  if (navigator.onLine) useSession.setState({ isOnline: true });
  return useCollections.getState().orders.find(({ id }) => id === orderId);
}

/**
 * Takes a part of what the page shows as owed, or all of it, in cash or into that account. Gives what the person hears. The cash
 * can lie in the drawer of a colleague.
 */
export async function payForWork(orderId: string, share: number, account = "", takenBy?: Person): Promise<string> {
  const order = findOrder(orderId);
  if (!order) return "it isn't known here";
  const paymentMethod = findMethodOf(account);
  if (paymentMethod === "Transferencia") rememberTransferAccount(order.storeId ?? "", account);
  const isTurn = ({ status, profileId }: StoreRow) => status === "open" && profileId === takenBy;
  const taken = takenBy ? { shiftId: useCollections.getState().shifts.find(isTurn)?.id } : {};
  if (share === 1) {
    notices.length = 0;
    const lookups: unknown[] = [];
    await confirmCustomOrderFinalPayment(order, paymentMethod, {
      activeStoreId: useSession.getState().activeStoreId,
      selectedProfile: findPresent(),
      shiftId: findTurn()?.id,
      ...taken,
      canReachCloud: () => navigator.onLine,
      onCloudRecordsWritten,
      onCustomOrderNotification() {},
      onRecordNeededInCloud,
      onRefreshRecords: (name) => lookups.push(readInTurn(name, order.storeId ?? "")),
      showNotification: (text) => notices.push(text),
      transferAccount: readTransferAccount(),
    });
    if (navigator.onLine) await Promise.allSettled(lookups);
    return notices.join(" ");
  }
  const amount = Math.round(getCustomOrderBalanceDue(order) * share);
  return addMadeToOrderPayment({ order, amount, paymentMethod, ...taken }).then(
    ({ remainingAmount }) => `${amount} taken, ${remainingAmount} left`,
    (error) => `${amount} refused: ${error.message}`,
  );
}

/** Moves the work to a step or to another day, or ticks one of its tasks. */
export async function changeWork(
  orderId: string,
  change: { statusId: string } | { dueDate: string } | { taskId: string },
): Promise<string> {
  const order = findOrder(orderId);
  if (!order) return "it isn't known here";
  notices.length = 0;
  if ("taskId" in change) {
    const tasks = asArray(toFields(order.customOrder).checklist) as MadeToOrderTask[];
    const task = tasks.find(({ id }) => id === change.taskId);
    return task && (await changes.toggleTask(order, task)) ? `done: ${!task.done}` : "refused";
  }
  if ("dueDate" in change) {
    await changes.setDueDate(order, change.dueDate);
    return notices.join(" ");
  }
  const status = defaultCustomOrderStatuses.find(({ id }) => id === change.statusId);
  if (status) await changes.moveToStatus(order, status);
  return notices.join(" ");
}
