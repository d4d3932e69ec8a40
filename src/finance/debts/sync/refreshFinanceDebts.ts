/*
 * Runs one exchange on request and turns its outcome into a single notification.
 */
import type { DebtShell } from "../debtPanel";
import type { SyncedDebtBook } from "./createDebtBook";

/** Exchanges the debts with the cloud now, because somebody pressed the button. */
export async function refreshFinanceDebts(
  { showNotification }: Pick<DebtShell, "showNotification">,
  { synchronize, state }: SyncedDebtBook,
): Promise<void> {
  try {
    await synchronize("refresh-error");
    // Read after the wait, because a failure can be left in the state instead of thrown. Throwing
    // it here leads both to the same catch.
    const { error } = state.getState().sync;
    if (error) throw new Error(error);
    showNotification("Deudas y cobros sincronizados.");
  } catch (error) {
    console.warn("No se pudo sincronizar deudas/cobros:", error);
    showNotification("No se pudo sincronizar deudas y cobros.", "error");
  }
}
