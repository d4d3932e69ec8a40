import type { Transaction } from "firebase/firestore";
import { useEffect } from "react";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { toFields } from "../../core/rules/cloudValues";
import { readCollectionSyncState } from "../../local-first/collectionSyncState";
import { writeLocalDb } from "../../local-first/localTransaction";
import { listCachedKeys, listCachedStoreScopedRecords } from "../../local-first/recordCache";
import { isLocallyDirtyRecord } from "../../local-first/recordStamps";
import { type DuplicateSaleGroup, findDuplicateSaleGroups, hasCopiedId } from "../../orders/saleRepair";
import { keepRecord } from "../actions/orderAndLayawayActions";
import { useCanReachCloud } from "../state/cloudSession";
import { dropRows, type StoredRecord, useCollections } from "../state/collections";
import { useFullReadings } from "../state/fullReadings";
import { useSession } from "../state/session";
import { getActiveStoreId, isMatrixAdmin } from "../state/storeViews";
import { touchLocalSyncMarkers } from "./localSyncMarkers";
import { showNotification } from "./notices";

/** Removes the copies that an earlier way of editing sales has left, once an administrator's device knows all sales. */
export function useDuplicateSaleRepair(): void {
  const isAdministrator = useSession(isMatrixAdmin);
  const canRepair = useCanReachCloud() && isAdministrator;
  const storeId = useSession(getActiveStoreId);
  const hasSales = useCollections(({ sales }) => sales.some((sale) => sale.storeId === storeId));
  const fullReadings = useFullReadings();
  // biome-ignore lint/correctness/useExhaustiveDependencies: a full reading can be the one that makes all sales known
  useEffect(() => {
    if (canRepair && hasSales) void consolidateDuplicateSales(storeId);
  }, [canRepair, hasSales, storeId, fullReadings]);
}

type Group = DuplicateSaleGroup<StoredRecord, StoredRecord>;

/** Each once while the application runs. */
const examined = new Set<string>();

const MAX_GROUPS = 100;

async function consolidateDuplicateSales(storeId: string): Promise<void> {
  const ownerUid = getAccountDataOwner();
  const states = await Promise.all(["sales", "orders"].map((name) => readCollectionSyncState(storeId, name)));
  if (examined.has(storeId) || !states.every((state) => state?.baselineComplete)) return;
  examined.add(storeId);
  try {
    const groups = await listSettledGroups(storeId);
    let count = 0;
    for (const group of groups.slice(0, MAX_GROUPS)) count += await consolidateGroup(ownerUid, storeId, group);
    if (count === 0) return;
    void touchLocalSyncMarkers(["sales", "orders"], { storeId, reason: "legacy-sale-edit-duplicate-repair" });
    const ending = count === 1 ? "" : "s";
    showNotification(`${count} registro${ending} duplicado${ending} de pedidos fueron consolidados.`);
  } catch (error) {
    examined.delete(storeId);
    const code = toFields(error).code || "unknown";
    console.warn("No se pudo consolidar un duplicado legacy de pedido:", code);
  }
}

/** Those of which the cloud knows all. Hardly any store has one, and their ids tell without reading every sale. */
async function listSettledGroups(storeId: string): Promise<Group[]> {
  if (!hasCopiedId(await listCachedKeys("sales", storeId))) return [];
  const [sales, orders] = await Promise.all([
    listCachedStoreScopedRecords<StoredRecord>("sales", storeId),
    listCachedStoreScopedRecords<StoredRecord>("orders", storeId),
  ]);
  const isSettled = (group: Group) => ![...listSales(group), ...listOrders(group)].some(isLocallyDirtyRecord);
  return findDuplicateSaleGroups({ sales, orders, storeId }).filter(isSettled);
}

const listSales = ({ canonicalSale, duplicateSales }: Group) => [canonicalSale, ...duplicateSales];
const listOrders = ({ canonicalOrder, duplicateOrders }: Group) =>
  canonicalOrder ? [canonicalOrder, ...duplicateOrders] : [];

async function consolidateGroup(ownerUid: string, storeId: string, known: Group): Promise<number> {
  const { firestore } = ownerDoc(ownerUid, "sales", known.canonicalSale.id);
  const group = await awaitCloudWrite(() =>
    runCloudTransaction(firestore, (transaction) => consolidateInCloud(transaction, ownerUid, storeId, known)),
  );
  if (!group) return 0;
  await consolidateOnDevice(storeId, group);
  return group.duplicateSales.length + group.duplicateOrders.length;
}

/** Which copy stays is decided by what the cloud holds: another device may have changed one since. */
async function consolidateInCloud(
  transaction: Transaction,
  ownerUid: string,
  storeId: string,
  known: Group,
): Promise<Group | undefined> {
  const getDoc = (name: "sales" | "orders", { id }: StoredRecord) => ownerDoc(ownerUid, name, id);
  const read = async (name: "sales" | "orders", record: StoredRecord): Promise<StoredRecord> => {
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

async function consolidateOnDevice(storeId: string, group: Group): Promise<void> {
  const { canonicalSale, duplicateSales, salePatch, canonicalOrder, duplicateOrders, orderPatch } = group;
  const forget = writeLocalDb(["sales", "salesPending", "orders", "ordersPending"], async (transaction) => {
    for (const { id } of duplicateSales) {
      await Promise.all([transaction.delete("sales", id), transaction.delete("salesPending", id)]);
    }
    for (const { id } of duplicateOrders) {
      await Promise.all([transaction.delete("orders", id), transaction.delete("ordersPending", id)]);
    }
  });
  await forget.catch(() => {});
  const listIds = (records: StoredRecord[]) => records.map(({ id }) => id);
  dropRows("sales", storeId, listIds(duplicateSales));
  dropRows("orders", storeId, listIds(duplicateOrders));
  if (salePatch) await keepRecord("sales", { id: canonicalSale.id, storeId, ...salePatch });
  if (canonicalOrder && orderPatch) await keepRecord("orders", { id: canonicalOrder.id, storeId, ...orderPatch });
}
