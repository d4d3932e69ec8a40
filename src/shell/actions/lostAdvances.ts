import { renewOpenAdvances } from "../../finance/yearClose/openAdvances";
import type { ParsedBackup } from "../../local-first/backup/backupPreview";
import { isRestoredCopy } from "../../local-first/recordStamps";
import { readInTurn } from "../loading/refreshCollections";
import { canReachCloud } from "../state/cloudSession";
import { useCollections } from "../state/collections";
import { isLeftOut } from "../state/oldOrders";

/**
 * Lets a backup bring back what was paid ahead for open work before the books were closed. Only the cloud can say which
 * orders were lost: those that the store still has keep the advances that they have there.
 */
export async function renewLostAdvances(backup: ParsedBackup, storeId: string): Promise<ParsedBackup> {
  const closedAt = useCollections.getState().stores.find(({ id }) => id === storeId)?.financesClosedAt;
  if (!closedAt || !canReachCloud() || !(await readInTurn("orders", storeId))) return backup;
  const known = useCollections.getState().orders.filter((order) => !isRestoredCopy(order));
  const knownIds = new Set(known.map(({ id }) => id));
  return renewOpenAdvances(backup, closedAt, ({ id }) => !knownIds.has(id) && !isLeftOut({ storeId, id }));
}
