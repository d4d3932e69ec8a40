import { useEffect, useMemo } from "react";
import { useStore } from "zustand";
import { getAccountDataOwner } from "../../../core/backend/accountDataOwner";
import type { DebtShell } from "../debtPanel";
import { followDueReminders } from "../reminders/followDueReminders";
import { createDebtBook } from "./createDebtBook";
import { listWithdrawnFinances } from "./withdrawnPayments";

/** The store's debts from the device at once, and from the cloud as soon as it answers. */
export function useDebtBook(shell: DebtShell) {
  const { activeStoreId: storeId, showNotification, storeFinances, onLocalFinanceDeleted } = shell;
  const book = useMemo(
    () => createDebtBook({ storeId, ownerUid: getAccountDataOwner(), showNotification }),
    [storeId, showNotification],
  );
  useEffect(() => book.followOtherWindows(), [book]);
  useEffect(
    () => book.state.subscribe(({ records }, before) => void followDueReminders(before.records, records)),
    [book],
  );
  useEffect(() => {
    const synchronize = () =>
      book.synchronize().catch((error) => console.warn("No se pudo sincronizar deudas/cobros:", error));
    void synchronize();
    addEventListener("online", synchronize);
    return () => removeEventListener("online", synchronize);
  }, [book]);
  const { records, sync } = useStore(book.state);
  // biome-ignore lint/correctness/useExhaustiveDependencies: with the records changes which payments were taken back
  useEffect(() => {
    const withdrawn = listWithdrawnFinances(storeId, storeFinances);
    if (withdrawn.length) onLocalFinanceDeleted(withdrawn.map(({ id }) => id));
  }, [storeId, storeFinances, records, onLocalFinanceDeleted]);
  return { book, records, sync };
}
