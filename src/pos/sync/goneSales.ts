import { getDocsFromServer, query, where } from "firebase/firestore";
import { ownerCollection } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { isInClosedBooks, wasEnteredBy } from "../../core/rules/closedBooks";
import type { Fields } from "../../core/rules/cloudValues";
import { type CloudCopies, getCloudCopies } from "../../local-first/sync/cloudCopies";
import type { SyncSession } from "../../local-first/sync/syncSession";

/** Reads the administrators' log about a sale that the cloud no longer has. */

export const isVoidLog = ({ type }: Fields) => type === "sale_cancellation" || type === "order_cancellation";
export const isDeletionLog = ({ requestedAction, status }: Fields) =>
  requestedAction === "delete" && status === "approved";

interface OrderOfSale {
  order: Fields;
  saleId: string;
}

/**
 * Whether the sale of an order is gone because its year was closed. It counted until then, so the order still has its units,
 * while somebody who deletes a sale brings them back.
 */
export async function wentWithItsYear(
  { order, saleId }: OrderOfSale,
  { ownerUid, storeId }: Pick<SyncSession, "ownerUid" | "storeId">,
  cloud: CloudCopies,
): Promise<boolean> {
  const store = await cloud.get("stores", storeId);
  if (!isInClosedBooks(order, store?.financesClosedAt)) return false;
  const logs = await listLogsOfSale(ownerUid, storeId, saleId);
  return !logs.some((log) => isVoidLog(log) || isDeletionLog(log));
}

/**
 * Whether a sale went on purpose: with its year, or because an administrator agreed to delete it. Its units came back then, so
 * it can't return from a backup as if it still had them.
 */
export async function isDeletedSale(sale: Fields & { id: string }, session: SyncSession): Promise<boolean> {
  const { ownerUid, storeId } = session;
  const store = await getCloudCopies(session).get("stores", storeId);
  if (wasEnteredBy(sale, store?.financesClosedAt)) return true;
  return (await listLogsOfSale(ownerUid, storeId, sale.id)).some(isDeletionLog);
}

export async function listLogsOfSale(ownerUid: string, storeId: string, saleId: string): Promise<Fields[]> {
  const logs = ownerCollection(ownerUid, "authorization_logs");
  const ofSale = query(logs, where("storeId", "==", storeId), where("saleId", "==", saleId));
  const { docs } = await awaitCloudWrite(() => getDocsFromServer(ofSale));
  return docs.map((log) => log.data());
}
