import { asArray, toText } from "../../../core/rules/text";
import { readStoredJson, writeStored } from "../../../core/runtime/deviceStorage";
import { isRestoredCopy } from "../../../local-first/recordStamps";
import type { FinanceRecord } from "../../records/financeRecord";
import { correctPaymentFinances, findPaymentFinanceRecords } from "../operations/paymentFinances";
import type { FinanceDebtRecord } from "../records/debtRecord";

/** Only the newest are remembered: the finance records of older ones are long gone. */
const REMEMBERED_PAYMENTS = 500;

const getKey = (storeId: string) => `quorvi-finance-debts-withdrawn:${storeId.trim() || "default"}`;
/** Includes the debt's id, since an imported copy of a debt has payments with the same ids. */
const nameOf = (debtId: unknown, paymentId: unknown) => `${toText(debtId)}/${toText(paymentId)}`;

const listNames = ({ id, payments }: FinanceDebtRecord) => payments.map((payment) => nameOf(id, payment.id));

/**
 * Remembers payments that were taken back, here or on another device. A deleted debt doesn't count: what it moved in
 * the finances remains.
 */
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
 * Finance records of payments that were taken back, which have to go too. The device that took a payment back may not
 * have had them yet.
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
 * Finance records that don't match the debts yet: a payment was edited on another device, or its debt is gone. Restored
 * backup copies stay as they are, since they never reach the cloud. Records that an older version kept on this device
 * are left out until they are shared, because their year may be closed.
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
 * Marks finance records whose debt was deleted, and unmarks them when it is back. Unmarked ones can only be taken back
 * in their debt; marked ones can be deleted in the finances.
 */
function listUnboundFinances(debts: readonly FinanceDebtRecord[], finances: readonly FinanceRecord[]): FinanceRecord[] {
  const debtIds = new Set(debts.map(({ id }) => id));
  const isGone = ({ debtId }: FinanceRecord) => !debtIds.has(toText(debtId));
  return finances
    .filter((finance) => finance.debtId && isGone(finance) !== (finance.isDebtGone === true))
    .map((finance) => ({ ...finance, isDebtGone: isGone(finance) }));
}
