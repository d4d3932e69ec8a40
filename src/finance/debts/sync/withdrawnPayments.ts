import { asArray, toText } from "../../../core/rules/text";
import { readStoredJson, writeStored } from "../../../core/runtime/deviceStorage";
import { isRestoredCopy } from "../../../local-first/recordStamps";
import type { FinanceRecord } from "../../records/financeRecord";
import { correctPaymentFinances, findPaymentFinanceRecords } from "../operations/paymentFinances";
import type { FinanceDebtRecord } from "../records/debtRecord";

/** The newest; by then what they had moved is long gone. */
const REMEMBERED_PAYMENTS = 500;

const getKey = (storeId: string) => `quorvi-finance-debts-withdrawn:${storeId.trim() || "default"}`;
/** Copies of a debt have the same payments. */
const nameOf = (debtId: unknown, paymentId: unknown) => `${toText(debtId)}/${toText(paymentId)}`;

const listNames = ({ id, payments }: FinanceDebtRecord) => payments.map((payment) => nameOf(id, payment.id));

/** Whoever took them back, here or on another device. A debt that was deleted leaves what it did to the finances. */
export function noteWithdrawnPayments(
  storeId: string,
  before: readonly FinanceDebtRecord[],
  after: readonly FinanceDebtRecord[],
): void {
  const debtIds = new Set(after.map(({ id }) => id));
  const present = new Set(after.flatMap(listNames));
  const withdrawn = before.filter(({ id }) => debtIds.has(id)).flatMap(listNames);
  const names = withdrawn.filter((name) => !present.has(name));
  if (!names.length) return;
  const known = asArray(readStoredJson(getKey(storeId)));
  writeStored(getKey(storeId), JSON.stringify([...names, ...known].slice(0, REMEMBERED_PAYMENTS)));
}

/**
 * What a payment had moved in the finances, although somebody has taken it back: on another device, which didn't know of that
 * money yet.
 */
export function listWithdrawnFinances(
  storeId: string,
  debts: readonly FinanceDebtRecord[],
  storeFinances: readonly FinanceRecord[],
): FinanceRecord[] {
  const names = new Set(asArray(readStoredJson(getKey(storeId))));
  for (const name of debts.flatMap(listNames)) names.delete(name);
  return storeFinances.filter(({ debtId, chargeId, debtPaymentId, chargePaymentId }) =>
    names.has(nameOf(debtId || chargeId, debtPaymentId || chargePaymentId)),
  );
}

/**
 * What the finances don't know yet of payments that were edited on another device, or of debts that are gone. What a backup
 * has brought stays as it is: the cloud hears nothing of it. What an older version kept on this device is shared first: its
 * year may be closed.
 */
export function listOutdatedFinances(
  debts: readonly FinanceDebtRecord[],
  storeFinances: readonly FinanceRecord[],
  { isListWhole }: { isListWhole: boolean },
): FinanceRecord[] {
  const shared = storeFinances.filter((finance) => finance.localOnly !== true && !isRestoredCopy(finance));
  const edited = debts.flatMap((debt) =>
    debt.payments
      .filter(({ editedAt }) => editedAt)
      .flatMap((payment) => correctPaymentFinances(debt, payment, findPaymentFinanceRecords(shared, debt, payment))),
  );
  return isListWhole ? [...listUnboundFinances(debts, shared), ...edited] : edited;
}

/**
 * Payments are taken back in their debt. Once that is deleted, whoever looks after the finances deletes there what they had
 * moved: these say so, or say that the debt is back.
 */
function listUnboundFinances(debts: readonly FinanceDebtRecord[], finances: readonly FinanceRecord[]): FinanceRecord[] {
  const debtIds = new Set(debts.map(({ id }) => id));
  const isGone = ({ debtId }: FinanceRecord) => !debtIds.has(toText(debtId));
  return finances
    .filter((finance) => finance.debtId && isGone(finance) !== (finance.isDebtGone === true))
    .map((finance) => ({ ...finance, isDebtGone: isGone(finance) }));
}
