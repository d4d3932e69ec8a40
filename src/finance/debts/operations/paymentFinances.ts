import { generateShortId } from "../../../core/rules/codes";
import { subtractAmount } from "../../../core/rules/recordAmounts";
import { toText } from "../../../core/rules/text";
import type { FinanceRecord } from "../../records/financeRecord";
import type { DebtShell } from "../debtPanel";
import { toDebtAmount } from "../records/debtAmounts";
import type { DebtPaymentForm } from "../records/debtForms";
import type { DebtPayment, FinanceDebtRecord } from "../records/debtRecord";
import { getPaymentInterest } from "../records/paymentSplit";

interface Share {
  balance: "capital" | "profit";
  amount: number;
  /** Named where a receipt is divided. */
  part?: string;
}

/** What a payment moves in the store's finances. These records stay on the device that took it. */
export function buildPaymentFinances(
  record: FinanceDebtRecord,
  payment: DebtPayment,
  split: Pick<DebtPaymentForm, "splitCapital" | "splitProfit">,
  { activeStoreId, selectedProfile }: Pick<DebtShell, "activeStoreId" | "selectedProfile">,
): FinanceRecord[] {
  const isCharge = record.direction === "charge";
  const shares = isCharge ? divideReceipt(record, payment, split) : listDebtShares(payment);
  return shares
    .filter(({ amount }) => amount > 0)
    .map(({ balance, amount, part }) => ({
      id: `${isCharge ? "local-charge-income" : "local-debt-finance"}-${generateShortId()}`,
      storeId: activeStoreId,
      type: balance,
      withdrawalType: balance,
      balanceType: balance,
      amount,
      ...(isCharge && { financeDirection: "income", transactionType: "income" }),
      note: [isCharge ? `Ingreso cobro: ${record.name}` : `Pago deuda: ${record.name}`, part]
        .filter(Boolean)
        .join(" - "),
      date: payment.appliedAt,
      profileId: selectedProfile?.id ?? "admin",
      profileName: selectedProfile?.name ?? "Admin",
      ...(isCharge
        ? { chargeId: record.id, chargePaymentId: payment.id }
        : { debtId: record.id, debtPaymentId: payment.id }),
      localOnly: true,
    }));
}

const listDebtShares = ({ source, amount }: DebtPayment): Share[] =>
  source === "profit" || source === "capital" ? [{ balance: source, amount }] : [];

function divideReceipt(
  { mode }: FinanceDebtRecord,
  payment: DebtPayment,
  { splitCapital, splitProfit }: Pick<DebtPaymentForm, "splitCapital" | "splitProfit">,
): Share[] {
  const { amount, source } = payment;
  if (mode === "simple") {
    if (source !== "split") return listDebtShares(payment);
    return [
      { balance: "capital", amount: toDebtAmount(splitCapital), part: "capital" },
      { balance: "profit", amount: toDebtAmount(splitProfit), part: "ganancia" },
    ];
  }
  // Whoever owes pays interest only for what the payment covers: its own split tells how much.
  const interest: Share = { balance: "profit", amount: getPaymentInterest(payment), part: "intereses" };
  const capital: Share = { balance: "capital", amount: subtractAmount(amount, interest.amount), part: "capital" };
  const options: Record<string, Share[]> = {
    all_capital: [{ balance: "capital", amount }],
    all_profit: [{ balance: "profit", amount }],
    capital_interest: [capital, interest],
    interest_only: [interest],
  };
  return options[source] ?? [];
}

/** What the payments of a debt have brought to the finances. */
export const listDebtFinances = (finances: readonly FinanceRecord[], debtId: string): FinanceRecord[] =>
  finances.filter((finance) => finance.id && (finance.debtId === debtId || finance.chargeId === debtId));

/**
 * Those made with the payment. Older ones carry no link to it: their date is the payment's. A debt that came from a file has
 * the payments of another one, which may be here too.
 */
export function findPaymentFinanceRecords(
  storeFinances: readonly FinanceRecord[],
  debt: FinanceDebtRecord,
  payment: DebtPayment,
): FinanceRecord[] {
  const finances = listDebtFinances(storeFinances, debt.id);
  const linked = finances.filter(
    ({ debtPaymentId, chargePaymentId }) => debtPaymentId === payment.id || chargePaymentId === payment.id,
  );
  if (linked.length) return linked;
  const paidAt = payment.appliedAt || payment.date;
  return finances.filter(
    ({ debtPaymentId, chargePaymentId, date, createdAt }) =>
      !debtPaymentId && !chargePaymentId && toText(date || createdAt).trim() === paidAt.trim(),
  );
}
