/*
 * Binds a store's debt book to React. Rendering waits until recovery has settled, then the book is
 * made and its state feeds the component. Effects follow other windows, pass record changes to the
 * reminders, synchronize at the start and whenever the device comes online, and bring the finances
 * into line with the debts.
 */
import { use, useEffect, useMemo } from "react";
import { useStore } from "zustand";
import { getAccountDataOwner } from "../../../core/backend/accountDataOwner";
import type { DebtShell } from "../debtPanel";
import { followDueReminders } from "../reminders/followDueReminders";
import { createDebtBook } from "./createDebtBook";
import { recoverDebts } from "./recoverDebts";
import { listOutdatedFinances, listWithdrawnFinances } from "./withdrawnPayments";

/** Shows the debts from the device at once, and the cloud's as soon as it answers. */
export function useDebtBook(shell: DebtShell) {
  const { activeStoreId: storeId, showNotification, storeFinances, onKeepDebtMoney } = shell;
  // Has to come before the book. It needs the same promise at every render, which recoverDebts
  // gives by keeping one per store; a new one each time would suspend again.
  use(recoverDebts(storeId, Boolean(getAccountDataOwner()), onKeepDebtMoney));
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
  // An exchange can change payments, and with them the finances.
  useEffect(() => {
    const debts = book.getRecords();
    const removed = listWithdrawnFinances(storeId, debts, storeFinances);
    // Until the first exchange a debt may be absent only because it hasn't arrived, and its
    // finance records would be marked as if it were deleted.
    const isListWhole = !book.isCloudOn || sync.lastAt !== "";
    const saved = listOutdatedFinances(debts, storeFinances, { isListWhole });
    if (!removed.length && !saved.length) return;
    onKeepDebtMoney(storeId, [], { saved, removed }).catch((error) =>
      console.warn("Las finanzas aún no siguen a las deudas:", error),
    );
  }, [book, storeId, storeFinances, sync.lastAt, onKeepDebtMoney]);
  return { book, records, sync };
}
