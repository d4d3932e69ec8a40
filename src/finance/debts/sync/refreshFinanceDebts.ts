import type { DebtShell } from "../debtPanel";
import type { SyncedDebtBook } from "./createDebtBook";

/** What a person asks for who doesn't want to wait: theirs go to the cloud, and others' come from it. */
export async function refreshFinanceDebts(
  { showNotification }: Pick<DebtShell, "showNotification">,
  { synchronize, state }: SyncedDebtBook,
): Promise<void> {
  try {
    await synchronize("refresh-error");
    const { error } = state.getState().sync;
    if (error) throw new Error(error);
    showNotification("Deudas y cobros sincronizados.");
  } catch (error) {
    console.warn("No se pudo sincronizar deudas/cobros:", error);
    showNotification("No se pudo sincronizar deudas y cobros.", "error");
  }
}
