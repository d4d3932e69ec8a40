import { toText } from "../../../core/rules/text";
import type { FinanceRecord } from "../../records/financeRecord";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { isWaitingForCloud } from "./mergeDebtLists";

/**
 * What a payment moves in the finances stays on the device that took it. When somebody takes the payment back on another
 * one, only this device can take that along. A debt that was deleted leaves what it did.
 */
export function listWithdrawnFinances(
  storeFinances: readonly FinanceRecord[],
  records: readonly FinanceDebtRecord[],
): FinanceRecord[] {
  const confirmed = records.filter((record) => !isWaitingForCloud(record));
  const paymentIds = new Map(confirmed.map(({ id, payments }) => [id, new Set(payments.map((payment) => payment.id))]));
  return storeFinances.filter(({ localOnly, debtId, debtPaymentId, chargeId, chargePaymentId }) => {
    const paymentId = toText(debtPaymentId || chargePaymentId);
    const known = paymentIds.get(toText(debtId || chargeId));
    return localOnly && paymentId && known && !known.has(paymentId);
  });
}
