import { doc, getDocsFromServer, query, where } from "firebase/firestore";
import { ownerCollection, ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { getCloudTime } from "../../core/backend/cloudTime";
import { sanitizeForCloudWrite } from "../../core/rules/cloudValues";
import type { StoreRow } from "../../core/rules/storeRow";
import { firstText, toText } from "../../core/rules/text";
import { buildGuideCost, findGuidePayer } from "../../finance/guideCost/guideCost";
import { addClosedRefund } from "../../finance/yearClose/turnSales";
import { buildInventoryDeltas } from "../../goods/stock/inventoryDeltas";
import { listUnreturnedStock } from "../../goods/stock/inventoryPlan";
import type { StockLine } from "../../goods/stock/lineMatching";
import { describeMovedStock } from "../../goods/stock/movedStock";
import { noteUnreturnedStock } from "../../pos/sync/stockNotes";
import { findKnownFinanceIds, findLinkedFinanceIds } from "../../sales/voiding/linkedMoney";
import { buildCancellationPlan, type CancellationPlan } from "../../sales/voiding/voidPlan";
import { followOrderStock, openOrderInventoryTransaction, prepareOrderInventoryPlan } from "../flow/orderInventory";
import {
  buildCancellationLog,
  buildCancellationPatches,
  buildManualGuideCancellation,
  type OrderCancellation,
} from "./cancellationRecords";
import type { CancellationShell } from "./cancellationShell";
import { getCashOfClosedSale, readRefundingTurn } from "./closedYearRefund";
import type { CurrentRecords } from "./currentRecords";

/** The reason that the store's other devices are given. */
const REASON_OF_CHANGE = "order-canceled";

/** Everything that goes with the entry is void in the cloud, or nothing is. */
export async function cancelOrderOnline(
  shell: CancellationShell,
  current: CurrentRecords,
  {
    guideCost: amount = 0,
    ...agreed
  }: Pick<OrderCancellation, "reason" | "isCollected" | "areSuppliesUnused" | "giverId"> & {
    guideCost?: number;
  },
): Promise<void> {
  const { activeStoreId: storeId, shippingOwnerUid: ownerUid, selectedProfile: profile } = shell.settings;
  const { entry, saleClosedAt } = current;
  const plan = buildCancellationPlan(entry, current, agreed.areSuppliesUnused);
  const { itemsToRestore } = plan;
  const [inventoryPlan, financeIds, turn] = await Promise.all([
    itemsToRestore.length > 0 ? prepareOrderInventoryPlan({ itemsToRestore }, shell) : [],
    findFinances(shell, current, plan),
    saleClosedAt ? readRefundingTurn(current.record, shell, agreed.giverId) : undefined,
  ]);
  const rollbackPlan = describeMovedStock(inventoryPlan);
  const cancellation: OrderCancellation = { entry, plan, rollbackPlan, profile, ...agreed, now: getCloudTime() };
  // Every attempt has the same key, also on another device, so that the cancellation counts once.
  const operation = { source: "order-cancel", idempotencyKey: `order-cancel:${storeId}:${entry.id}` };
  const transaction = openOrderInventoryTransaction(operation, shell);
  transaction.setInventoryDeltas(buildInventoryDeltas(inventoryPlan));
  for (const id of financeIds) transaction.delete(ownerDoc(ownerUid, "finances", id));
  const changes = listChanges(cancellation, current.record);
  if (turn) {
    const closedYearSales = addClosedRefund(turn, getCashOfClosedSale(current.record), saleClosedAt);
    changes.push({ collection: "shifts", record: turn, patch: { closedYearSales, updatedAt: cancellation.now } });
  }
  for (const { collection, record, patch, cloudPatch = patch } of changes) {
    const { status, updatedAt } = record;
    const isAsRead = { precondition: { fieldEquals: { status, updatedAt } } };
    transaction.update(ownerDoc(ownerUid, collection, record.id), sanitizeForCloudWrite(cloudPatch), isAsRead);
  }
  const guideCost = buildGuideCost({
    id: `guide-${entry.id}`,
    amount,
    walletId: findGuidePayer(entry, shell.settings),
    note: `Guía de ${firstText(entry.orderNumber, entry.id)}, anulado`,
    storeId,
    now: cancellation.now,
    profile,
  });
  for (const record of guideCost) transaction.set(ownerDoc(ownerUid, "finances", record.id), record);
  const logDoc = doc(ownerCollection(ownerUid, "authorization_logs"));
  const log = sanitizeForCloudWrite({ ...buildCancellationLog(cancellation, financeIds), storeId });
  transaction.set(logDoc, log);
  await awaitCloudWrite(() => transaction.commit());

  for (const { collection, record, patch } of changes) {
    shell.actions.onCloudRecordsWritten(collection, [{ ...record, ...patch }], REASON_OF_CHANGE);
  }
  shell.actions.onCloudRecordsWritten("authorization_logs", [{ ...log, id: logDoc.id }], REASON_OF_CHANGE);
  forgetFinances(shell, financeIds);
  if (guideCost.length > 0) shell.actions.onCloudRecordsWritten("finances", guideCost, REASON_OF_CHANGE);
  await askForReturnedUnits(shell, current, itemsToRestore);
  await followOrderStock({ itemsToRestore }, shell, REASON_OF_CHANGE);
}

/** As after a void at the till, somebody has to say where the units of a variant are that is gone. */
function askForReturnedUnits(
  { data, settings }: CancellationShell,
  { entry, record }: CurrentRecords,
  returned: readonly StockLine[],
): Promise<void> {
  const change = {
    storeId: settings.activeStoreId,
    profileId: settings.selectedProfile?.id ?? "",
    entityType: entry.sourceType,
    operationType: "cancel" as const,
    entityId: record.id,
    payload: { originalRecord: record },
  };
  return noteUnreturnedStock(change, listUnreturnedStock(returned, data.activeInventory));
}

/** Learns what an earlier cancellation did. It reached the cloud, and only its answer was lost. */
export async function followEarlierCancellation(shell: CancellationShell, current: CurrentRecords): Promise<void> {
  const { entry, record, sales, layaways } = current;
  const { onCloudRecordsWritten } = shell.actions;
  const wentWithIt = ({ canceledAt }: StoreRow) => canceledAt === record.canceledAt;
  if (entry.sourceType === "order") onCloudRecordsWritten("orders", [record], REASON_OF_CHANGE);
  onCloudRecordsWritten("sales", sales.filter(wentWithIt), REASON_OF_CHANGE);
  onCloudRecordsWritten("layaways", layaways.filter(wentWithIt), REASON_OF_CHANGE);
  const turn = await readRefundingTurn(record, shell, toText(record.canceledShiftId));
  if (turn) onCloudRecordsWritten("shifts", [turn], REASON_OF_CHANGE);
  const plan = buildCancellationPlan(entry, current);
  forgetFinances(shell, findKnownFinanceIds(entry, plan, shell.data.storeFinances));
  // What a guide has cost may have been written down with it.
  void shell.actions.onRefreshRecords("finances");
  await followOrderStock({}, shell, REASON_OF_CHANGE);
}

function findFinances({ data, settings }: CancellationShell, { entry }: CurrentRecords, plan: CancellationPlan) {
  const { activeStoreId, shippingOwnerUid } = settings;
  const findInCloud = async ({ field, value }: { field: string; value: string }) => {
    const ofStore = where("storeId", "==", activeStoreId);
    const finances = query(ownerCollection(shippingOwnerUid, "finances"), ofStore, where(field, "==", value));
    const { docs } = await getDocsFromServer(finances);
    return docs.map((finance) => ({ ...finance.data(), id: finance.id }));
  };
  return awaitCloudWrite(() => findLinkedFinanceIds(entry, plan, { finances: data.storeFinances, findInCloud }));
}

interface CanceledRecord {
  collection: "sales" | "layaways" | "orders" | "shifts";
  record: StoreRow;
  patch: object;
  /** The change for the cloud, where it is smaller than the one for the device. */
  cloudPatch?: object;
}

function listChanges(cancellation: OrderCancellation, record: StoreRow): CanceledRecord[] {
  const { voidedSale, voidedLayaway } = cancellation.plan;
  const patches = buildCancellationPatches(cancellation);
  const changes: CanceledRecord[] = [];
  if (voidedSale && patches.sale) changes.push({ collection: "sales", record: voidedSale, patch: patches.sale });
  if (voidedLayaway && patches.layaway) {
    changes.push({ collection: "layaways", record: voidedLayaway, patch: patches.layaway });
  }
  if (patches.order) {
    const shipping = buildManualGuideCancellation(cancellation);
    // The carrier's answers change the rest of the shipping at any time.
    const cloudShipping = shipping && {
      "shipping.status": shipping.status,
      "shipping.statusLabel": shipping.statusLabel,
      "shipping.envios99": shipping.envios99,
    };
    changes.push({
      collection: "orders",
      record,
      patch: { ...patches.order, ...(shipping && { shipping }) },
      cloudPatch: { ...patches.order, ...cloudShipping },
    });
  }
  return changes;
}

function forgetFinances({ actions }: CancellationShell, financeIds: readonly string[]): void {
  for (const id of financeIds) actions.onCloudRecordDeleted("finances", id, REASON_OF_CHANGE);
}
