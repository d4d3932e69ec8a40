import type { FinanceRecord } from "../../records/financeRecord";
import type { DebtPanel } from "../debtPanel";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { listDebtFinances } from "./paymentFinances";

/** Those that the cloud has too: payments keep theirs on the device, older versions sent them. */
export const listCloudFinanceIds = (finances: readonly FinanceRecord[]): string[] =>
  finances.filter(({ localOnly }) => !localOnly).map(({ id }) => id);

/** The debt begins anew without its payments, and the finances without them too. Rejects, and nothing has changed, without the cloud. */
export async function persistDebtReset(
  { shell, book }: Pick<DebtPanel, "shell" | "book">,
  record: FinanceDebtRecord,
): Promise<FinanceDebtRecord> {
  const finances = listDebtFinances(shell.storeFinances, record.id);
  const stored = await book.reset(record, listCloudFinanceIds(finances));
  shell.onLocalFinanceDeleted(finances.map(({ id }) => id));
  return stored;
}
