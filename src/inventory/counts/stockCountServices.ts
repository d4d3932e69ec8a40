import { getDocsFromServer, limit, orderBy, type Query, query, where } from "firebase/firestore";
import { accountCollection, accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { backendAuth } from "../../core/backend/backendAuth";
import { deleteNow, setNow } from "../../core/backend/writeNow";
import { sanitizeForCloudWrite } from "../../core/rules/cloudValues";
import { asArray, firstText, nameOrDefault } from "../../core/rules/text";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { roundStock } from "../../goods/stock/availableStock";
import { appendInventoryMovementLog } from "../movements/movementLog";
import { ADJUSTMENT_UNSUPPORTED, type CorrectedUnits, NO_EDIT_PERMISSION, type StockAdjustment } from "./closeCount";
import type { StockCorrector } from "./correctStock";
import {
  buildCloudHistory,
  type InventoryVerificationHistory,
  KEPT_HISTORIES,
  trimVerificationHistories,
} from "./countHistory";
import { getCountedCorrection } from "./countRows";
import { type CountingProfile, getCountingName } from "./countSession";

export interface StockCountStore {
  storeId: string;
  /** All products of the store, including component groups. */
  inventory: readonly InventoryProduct[];
  selectedProfile: CountingProfile | null;
  canEdit: boolean;
  isMatrixAdmin: boolean;
  correctStock: StockCorrector;
}

/** Corrects the stock by a count, and adds the correction to the store's movements. */
export async function adjustCountedStock(
  store: StockCountStore,
  adjustment: StockAdjustment,
): Promise<CorrectedUnits | undefined> {
  const { row, sessionId } = adjustment;
  if (!store.canEdit) throw new Error(NO_EDIT_PERMISSION);
  const isComponent = row.itemType === "component";
  const productId = isComponent ? row.sourceGroupId : row.productId;
  const product = store.inventory.find(({ id }) => id === productId);
  if (!product) throw new Error(ADJUSTMENT_UNSUPPORTED);
  const correction = getCountedCorrection(row);
  const componentId = isComponent ? row.sourceComponentId : "";
  const countId = [sessionId, row.productId, Date.parse(row.countedAt)].join(":");
  const counted = { componentId, correction, countedAt: row.countedAt, physicalStock: Number(row.physicalStock) };
  const units = await store.correctStock({ countId, product, ...counted });
  // Noted even if there was nothing left to correct on this device, since the cloud may know of more units.
  if (units?.correction !== undefined)
    appendInventoryMovementLog(store.storeId, describeMovement(store, adjustment, product, units));
  return units;
}

/**
 * Describes the correction with the actual stock before and after it, which can differ from the stock at the time of
 * the count.
 */
function describeMovement(
  { selectedProfile }: StockCountStore,
  { row, note, sessionId }: StockAdjustment,
  product: InventoryProduct,
  { before, after, correction }: CorrectedUnits,
) {
  const component = row.itemType === "component" && {
    itemType: "component",
    componentId: row.sourceComponentId,
    groupNameSnapshot: nameOrDefault(product.name, "Grupo de componentes"),
  };
  return {
    type: "inventory_verification_adjustment",
    productId: product.id,
    productNameSnapshot: row.productName,
    ...component,
    virtualStock: before,
    physicalStock: after,
    difference: roundStock(after - before),
    correction,
    countedAt: row.countedAt,
    motivo: note,
    note,
    profileId: firstText(selectedProfile?.id),
    profileName: getCountingName(selectedProfile),
    createdAt: new Date().toISOString(),
    sessionId,
  };
}

const HISTORIES = "inventory_verifications";
const MOST_HISTORIES_READ = 40;

/**
 * Reads the closed counts, the oldest first. These are all of them if administrators close counts now and then, since
 * their devices delete old ones. Otherwise a second query adds the newest by their time. It can't stand alone, as older
 * records may lack that time.
 */
async function readCloudHistories(storeId: string): Promise<InventoryVerificationHistory[]> {
  const ofStore = query(accountCollection(HISTORIES), where("storeId", "==", storeId));
  const found = await readHistories(query(ofStore, limit(MOST_HISTORIES_READ)));
  if (found.length < MOST_HISTORIES_READ) return found;
  const newest = await readHistories(query(ofStore, orderBy("completedAt", "desc"), limit(KEPT_HISTORIES)));
  return [...new Map([...found, ...newest].map((history) => [history.id, history])).values()];
}

async function readHistories(asked: Query): Promise<InventoryVerificationHistory[]> {
  const { docs } = await awaitCloudWrite(() => getDocsFromServer(asked));
  return docs.map((document) => {
    const history = { ...document.data(), id: document.id } as InventoryVerificationHistory;
    return { ...history, items: asArray(history.items) };
  });
}

export async function loadCloudHistories(storeId: string): Promise<InventoryVerificationHistory[]> {
  return storeId ? trimVerificationHistories(await readCloudHistories(storeId)) : [];
}

/**
 * Saves a closed count, and returns it as the cloud has it. The devices of administrators also delete the oldest ones
 * there.
 */
export async function saveCloudHistory(
  { storeId, isMatrixAdmin }: StockCountStore,
  history: InventoryVerificationHistory,
): Promise<InventoryVerificationHistory> {
  if (!storeId) return history;
  const uid = backendAuth.currentUser?.uid ?? "";
  const record = sanitizeForCloudWrite(buildCloudHistory(history, { uid, storeId }));
  await setNow(accountDoc(HISTORIES, record.id), record);
  if (isMatrixAdmin) await pruneCloudHistories(storeId);
  return record;
}

/**
 * Deletes the oldest counts in the cloud. Those that can't be deleted now are deleted when the next count is closed.
 */
async function pruneCloudHistories(storeId: string): Promise<void> {
  const histories = await readCloudHistories(storeId).catch(() => []);
  const kept = new Set(trimVerificationHistories(histories).map(({ id }) => id));
  const surplus = histories.length > KEPT_HISTORIES ? histories.filter(({ id }) => !kept.has(id)) : [];
  await Promise.allSettled(surplus.map(({ id }) => deleteNow(accountDoc(HISTORIES, id))));
}

export async function deleteCloudHistory({ isMatrixAdmin }: StockCountStore, id: string): Promise<void> {
  if (!id.trim()) return;
  if (!isMatrixAdmin) throw new Error("inventory-verification-history-delete-owner-only");
  await deleteNow(accountDoc(HISTORIES, id.trim()));
}
