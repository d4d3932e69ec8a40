import type { Transaction } from "firebase/firestore";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { toFields } from "../../core/rules/cloudValues";
import type { CollectionRef } from "../../core/rules/storeCollections";
import type { StoreRow } from "../../core/rules/storeRow";
import { readCollectionSyncState } from "../../local-first/collectionSyncState";
import { forgetDeletedRecords } from "../../local-first/forgetRecords";
import { listCachedKeys, listCachedStoreScopedRecords } from "../../local-first/recordCache";
import { isLocallyDirtyRecord } from "../../local-first/recordStamps";
import type { ShowNotification } from "../../ui/feedback/notification";
import { type DuplicateSaleGroup, findDuplicateSaleGroups, hasCopiedId } from "./findDuplicateSales";

/** What this needs of the application. */
interface ConsolidationShell {
  onRecordsDeleted(storeId: string, refs: readonly CollectionRef[]): void;
  onCloudRecordsReceived(collection: "sales" | "orders", records: readonly StoreRow[]): void;
  /** Tells the store's other devices to read its sales and orders again. */
  announceChange(storeId: string): void;
  showNotification: ShowNotification;
}

type Group = DuplicateSaleGroup<StoreRow, StoreRow>;

const MAX_GROUPS = 100;

export function createSaleConsolidation(shell: ConsolidationShell) {
  /** Stores that were examined. Each is, once while the application runs. */
  const examined = new Set<string>();

  /** Keeps one copy of each sale that exists twice, once this device knows all of the store's sales and orders. */
  return async function consolidateDuplicateSales(storeId: string): Promise<void> {
    const ownerUid = getAccountDataOwner();
    const states = await Promise.all(["sales", "orders"].map((name) => readCollectionSyncState(storeId, name)));
    if (examined.has(storeId) || !states.every((state) => state?.baselineComplete)) return;
    examined.add(storeId);
    try {
      let count = 0;
      for (const known of (await listSettledGroups(storeId)).slice(0, MAX_GROUPS)) {
        const group = await consolidateInCloud(ownerUid, storeId, known);
        if (group) count += await consolidateOnDevice(storeId, group, shell);
      }
      if (count === 0) return;
      shell.announceChange(storeId);
      const ending = count === 1 ? "" : "s";
      shell.showNotification(`${count} registro${ending} duplicado${ending} de pedidos fueron consolidados.`);
    } catch (error) {
      examined.delete(storeId);
      const code = toFields(error).code || "unknown";
      console.warn("No se pudo consolidar un duplicado legacy de pedido:", code);
    }
  };
}

/**
 * Groups of copies that are all in the cloud. Hardly any store has one, and their ids tell it without reading every
 * sale.
 */
async function listSettledGroups(storeId: string): Promise<Group[]> {
  if (!hasCopiedId(await listCachedKeys("sales", storeId))) return [];
  const [sales, orders] = await Promise.all([
    listCachedStoreScopedRecords<StoreRow>("sales", storeId),
    listCachedStoreScopedRecords<StoreRow>("orders", storeId),
  ]);
  const isSettled = (group: Group) => ![...listSales(group), ...listOrders(group)].some(isLocallyDirtyRecord);
  return findDuplicateSaleGroups({ sales, orders, storeId }).filter(isSettled);
}

const listSales = ({ canonicalSale, duplicateSales }: Group) => [canonicalSale, ...duplicateSales];
const listOrders = ({ canonicalOrder, duplicateOrders }: Group) =>
  canonicalOrder ? [canonicalOrder, ...duplicateOrders] : [];

function consolidateInCloud(ownerUid: string, storeId: string, known: Group): Promise<Group | undefined> {
  const { firestore } = ownerDoc(ownerUid, "sales", known.canonicalSale.id);
  return awaitCloudWrite(() =>
    runCloudTransaction(firestore, (transaction) => consolidateGroup(transaction, ownerUid, storeId, known)),
  );
}

/**
 * Removes the surplus copies of one sale. Which one stays is decided by the cloud's records, since another device may
 * have changed one.
 */
async function consolidateGroup(
  transaction: Transaction,
  ownerUid: string,
  storeId: string,
  known: Group,
): Promise<Group | undefined> {
  const getDoc = (name: "sales" | "orders", { id }: StoreRow) => ownerDoc(ownerUid, name, id);
  const read = async (name: "sales" | "orders", record: StoreRow): Promise<StoreRow> => {
    const stored = await transaction.get(getDoc(name, record));
    return { ...stored.data(), id: record.id };
  };
  const sales = await Promise.all(listSales(known).map((sale) => read("sales", sale)));
  const orders = await Promise.all(listOrders(known).map((order) => read("orders", order)));
  const [group] = findDuplicateSaleGroups({ sales, orders, storeId });
  if (!group) return undefined;
  const { canonicalSale, duplicateSales, salePatch, canonicalOrder, duplicateOrders, orderPatch } = group;
  for (const sale of duplicateSales) transaction.delete(getDoc("sales", sale));
  for (const order of duplicateOrders) transaction.delete(getDoc("orders", order));
  const updatedAt = new Date().toISOString();
  if (salePatch) transaction.update(getDoc("sales", canonicalSale), { ...salePatch, updatedAt });
  if (canonicalOrder && orderPatch) transaction.update(getDoc("orders", canonicalOrder), { ...orderPatch, updatedAt });
  return group;
}

/** Removes the copies from the device, and returns how many. */
async function consolidateOnDevice(storeId: string, group: Group, shell: ConsolidationShell): Promise<number> {
  const { canonicalSale, duplicateSales, salePatch, canonicalOrder, duplicateOrders, orderPatch } = group;
  const deleted = [
    ...duplicateSales.map(({ id }) => ({ collectionName: "sales", id })),
    ...duplicateOrders.map(({ id }) => ({ collectionName: "orders", id })),
  ];
  await forgetDeletedRecords(storeId, deleted).catch(() => {});
  shell.onRecordsDeleted(storeId, deleted);
  if (salePatch) shell.onCloudRecordsReceived("sales", [{ ...canonicalSale, ...salePatch }]);
  if (canonicalOrder && orderPatch) {
    shell.onCloudRecordsReceived("orders", [{ ...canonicalOrder, ...orderPatch }]);
  }
  return deleted.length;
}
