import { applyInventoryPlan, type InventoryPlanEntry } from "../../goods/stock/inventoryPlan";
import { deleteLocalDbRecord } from "../../local-first/localDatabase";
import { mergeRowsIntoState, useCollections } from "../state/collections";

type StoredRow = { id: string; storeId?: string };

/** Shows on every page what a sale, an order or a payment has just stored on the device. */
export const onLocalSaleCreated = (sale: StoredRow) => mergeRowsIntoState("sales", [sale]);
export const onLocalOrderCreated = (order: StoredRow) => mergeRowsIntoState("orders", [order]);
export const onLocalLayawayCreated = (layaway: StoredRow) => mergeRowsIntoState("layaways", [layaway]);
export const onLocalFinanceCreated = (finance: StoredRow) => mergeRowsIntoState("finances", [finance]);

export function onLocalInventoryPlanApplied(inventoryPlan: readonly InventoryPlanEntry[]): void {
  if (!inventoryPlan.length) return;
  useCollections.setState(({ inventory }) => ({ inventory: applyInventoryPlan(inventory, inventoryPlan) }));
}

/** The cloud has deleted them: the device forgets them too, now or when it reads its products again. */
export function onRemoteInventoryProductsMissing(productIds: readonly string[]): void {
  useCollections.setState(({ inventory }) => ({ inventory: inventory.filter(({ id }) => !productIds.includes(id)) }));
  for (const id of productIds) deleteLocalDbRecord("inventory", id).catch(() => {});
}
