import { useEffect } from "react";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { hasWaitingChanges } from "../../finance/debts/sync/waitingChanges";
import { useCanReachCloud } from "../state/cloudSession";
import { useCollections } from "../state/collections";
import { showNotification } from "./notices";

/**
 * What was paid of debts without a network goes to the cloud as soon as there is one, also while nobody looks at them, and
 * after somebody has changed to another store.
 */
export function useUnsentDebts(): void {
  const storeIds = useCollections(({ stores }) => stores.map(({ id }) => id).join("|"));
  const canSend = useCanReachCloud();
  useEffect(() => {
    if (!canSend) return;
    for (const storeId of storeIds.split("|")) if (hasWaitingChanges(storeId)) void sendDebts(storeId);
  }, [canSend, storeIds]);
}

async function sendDebts(storeId: string): Promise<void> {
  try {
    const { createDebtBook } = await import("../../finance/debts/sync/createDebtBook");
    await createDebtBook({ storeId, ownerUid: getAccountDataOwner(), showNotification }).synchronize();
  } catch (error) {
    console.warn("Las deudas no llegaron a la nube todavía:", error);
  }
}
