import type { DebtPanel } from "../debtPanel";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { listDebtFinances } from "./paymentFinances";

/** The debt begins anew without its payments, and the finances without them too. Rejects, and nothing has changed, without the cloud. */
export async function persistDebtReset(
  { shell, book }: Pick<DebtPanel, "shell" | "book">,
  record: FinanceDebtRecord,
): Promise<FinanceDebtRecord> {
  const finances = listDebtFinances(shell.storeFinances, record.id);
  const stored = await book.reset(
    record,
    finances.map(({ id }) => id),
  );
  // One that was still on its way to the cloud would come back.
  const changes = { saved: [], removed: finances };
  await shell
    .onKeepDebtMoney(shell.activeStoreId, [record.id], changes)
    .catch((error) => console.warn("El dispositivo aún muestra movimientos del crédito anterior:", error));
  return stored;
}
