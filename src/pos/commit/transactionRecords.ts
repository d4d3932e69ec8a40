import { waitTwoFrames } from "../../core/runtime/busyIndicator";
import type { InventoryPlanEntry } from "../../goods/stock/inventoryPlan";
import type { LocalStoreName } from "../../local-first/localDatabaseSchema";
import type { LocalTransaction } from "../../local-first/localWork";
import { prepareRecord } from "../../local-first/recordCache";
import type { PosOutboxPayload } from "../../sales/records/saleRecords";
import { type PosFollowUpStep, runPosFollowUpSteps } from "../afterSale/postSaleSteps";
import type { CloudChangeShell } from "./cloudChangeShell";

/** A sale without its change of the stock, which the commit works out. */
export type UnstoredPayload = Omit<PosOutboxPayload, "inventoryPlan">;

/** The lists that hold each record of a transaction, and those that mark it as unsent. */
const PLACES = [
  { field: "sale", collection: "sales", waiting: "salesPending" },
  { field: "order", collection: "orders", waiting: "ordersPending" },
  { field: "layaway", collection: "layaways" },
  { field: "finance", collection: "finances" },
] as const satisfies {
  field: keyof UnstoredPayload;
  /** The list's name, both on the device and in the cloud. */
  collection: LocalStoreName;
  waiting?: LocalStoreName;
}[];

/** All of the device's stores that a transaction can change. */
export const TRANSACTION_STORES = [
  "inventory",
  ...PLACES.flatMap((place) => ("waiting" in place ? [place.collection, place.waiting] : [place.collection])),
] satisfies LocalStoreName[];

export function listRecords(payload: UnstoredPayload) {
  return PLACES.flatMap((place) => {
    const record = payload[place.field];
    return record ? [{ ...place, record }] : [];
  });
}

/** Adds the same fields to each record of the transaction. */
export function markRecords(payload: UnstoredPayload, mark: object): UnstoredPayload {
  const marked = listRecords(payload).map(({ field, record }) => [field, { ...record, ...mark }]);
  return { ...payload, ...Object.fromEntries(marked) };
}

export function putRecords(
  transaction: LocalTransaction,
  storeId: string,
  payload: UnstoredPayload,
  { isWaiting }: { isWaiting: boolean },
): void {
  for (const { collection, record, ...place } of listRecords(payload)) {
    void transaction.put(collection, prepareRecord(collection, storeId, record));
    if (isWaiting && "waiting" in place) {
      void transaction.put(place.waiting, prepareRecord(place.waiting, storeId, record));
    }
  }
}

/**
 * Shows on every page what was just recorded. Whoever waits is told first: a large store's lists take a moment. All
 * change at once, to be drawn once.
 */
export function showTransaction(
  actions: CloudChangeShell["actions"],
  { sale, order, layaway, finance }: Partial<UnstoredPayload>,
  leftStock: readonly InventoryPlanEntry[],
  lastSteps: readonly PosFollowUpStep[],
): void {
  const steps = [
    { label: "local-inventory-updated", task: () => actions.onLocalInventoryPlanApplied(leftStock) },
    { label: "local-sale-created", task: sale && (() => actions.onLocalSaleCreated(sale)) },
    { label: "local-layaway-created", task: layaway && (() => actions.onLocalLayawayCreated(layaway)) },
    { label: "local-order-created", task: order && (() => actions.onLocalOrderCreated(order)) },
    { label: "local-finance-created", task: finance && (() => actions.onLocalFinanceCreated(finance)) },
    ...lastSteps,
  ];
  void waitTwoFrames().then(() => runPosFollowUpSteps(steps, { parallel: true }));
}
