import { useEffect } from "react";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { readWaitingChanges } from "../../finance/debts/sync/waitingChanges";
import { useCanReachCloud } from "../state/cloudSession";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { showNotification } from "./notices";

/** What was paid of debts without a network goes to the cloud as soon as there is one, also while nobody looks at them. */
export function useUnsentDebts(): void {
  const storeId = useSession(getActiveStoreId);
  const canSend = useCanReachCloud();
  useEffect(() => {
    const isWaiting = Object.keys(readWaitingChanges(storeId)).length > 0;
    if (canSend && isWaiting) void sendDebts(storeId);
  }, [canSend, storeId]);
}

async function sendDebts(storeId: string): Promise<void> {
  try {
    const { createDebtBook } = await import("../../finance/debts/sync/createDebtBook");
    await createDebtBook({ storeId, ownerUid: getAccountDataOwner(), showNotification }).synchronize();
  } catch (error) {
    console.warn("Las deudas no llegaron a la nube todavía:", error);
  }
}
