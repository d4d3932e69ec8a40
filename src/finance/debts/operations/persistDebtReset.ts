import type { DebtPanel } from "../debtPanel";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { listDebtFinances } from "./paymentFinances";

/**
 * Gives a debt new conditions without its payments, and removes them from the finances too. Without the cloud it
 * rejects, and nothing has changed.
 */
export async function persistDebtReset(
  { shell, book }: Pick<DebtPanel, "shell" | "book">,
  record: FinanceDebtRecord,
): Promise<FinanceDebtRecord> {
  const finances = listDebtFinances(shell.storeFinances, record.id);
  const stored = await book.reset(
    record,
    finances.map(({ id }) => id),
  );
  // A finance record that still waits for the cloud would otherwise come back.
  const changes = { saved: [], removed: finances };
  await shell
    .onKeepDebtMoney(shell.activeStoreId, [record.id], changes)
    .catch((error) => console.warn("El dispositivo aún muestra movimientos del crédito anterior:", error));
  return stored;
}
