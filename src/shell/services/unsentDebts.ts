import { useEffect } from "react";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";
import { readKeptDebts } from "../../finance/debts/sync/keptDebts";
import { readUnkeptMoney } from "../../finance/debts/sync/unkeptMoney";
import { hasWaitingChanges } from "../../finance/debts/sync/waitingChanges";
import { CloudCopies } from "../../local-first/sync/cloudCopies";
import { useCanReachCloud } from "../state/cloudSession";
import { useCollections } from "../state/collections";
import { showNotification } from "./notices";

/**
 * What was paid of debts without a network goes to the cloud as soon as there is one, also while nobody looks at them, and
 * after somebody has changed to another store. What a power cut or the end of a page took from them is back before that.
 */
export function useUnsentDebts(): void {
  const storeIds = useCollections(({ stores }) => stores.map(({ id }) => id).join("|"));
  const canSend = useCanReachCloud();
  useEffect(() => {
    for (const storeId of storeIds.split("|").filter(Boolean)) void bringUpToDate(storeId, canSend);
  }, [canSend, storeIds]);
}

async function bringUpToDate(storeId: string, canSend: boolean): Promise<void> {
  try {
    if (readUnkeptMoney(storeId).length || (await readKeptDebts(storeId)).length) {
      const { recoverDebts } = await import("../../finance/debts/sync/recoverDebts");
      const { keepDebtMoney } = await import("../actions/debtMoney");
      await recoverDebts(storeId, getAccountDataOwner() !== "", keepDebtMoney);
    }
    if (!canSend) return;
    await shareOldMoney(storeId);
    if (hasWaitingChanges(storeId)) await sendDebts(storeId);
  } catch (error) {
    console.warn("Las deudas no llegaron a la nube todavía:", error);
  }
}

async function sendDebts(storeId: string): Promise<void> {
  const { createDebtBook } = await import("../../finance/debts/sync/createDebtBook");
  await createDebtBook({ storeId, ownerUid: getAccountDataOwner(), showNotification }).synchronize();
}

/**
 * Sends money from older versions once; since then it is sent as it moves. Another device may have closed the year
 * while this one was away.
 */
async function shareOldMoney(storeId: string): Promise<void> {
  const key = `quorvi-finance-debts-shared:${storeId}`;
  if (readStored(key)) return;
  const { shareOldDebtMoney } = await import("../actions/debtMoney");
  const store = await new CloudCopies(getAccountDataOwner()).get("stores", storeId);
  await shareOldDebtMoney(storeId, store?.financesClosedAt);
  writeStored(key, new Date().toISOString());
}
