import { type BalanceAccount, getFinanceBalanceType } from "../../../core/rules/financeMovements";
import { roundMoney } from "../../../core/rules/money";
import { subtractAmount, toAmount } from "../../../core/rules/recordAmounts";
import { firstText, toText } from "../../../core/rules/text";
import type { FinanceRecord } from "../../records/financeRecord";
import { cashWallet } from "../../wallets/paymentWallets";
import type { DebtShell } from "../debtPanel";
import { sumAmounts, toDebtAmount } from "../records/debtAmounts";
import type { DebtPaymentForm } from "../records/debtForms";
import type { DebtPayment, FinanceDebtRecord } from "../records/debtRecord";
import { getPaymentInterest } from "../records/paymentSplit";

interface Share {
  balance: "capital" | "profit";
  amount: number;
  /** Names the share in its note when a receipt is divided in two. */
  part?: string;
}

/**
 * The finance records of a payment. Their ids are made from the payment's, so that two devices can't record it twice.
 */
export function buildPaymentFinances(
  record: FinanceDebtRecord,
  payment: DebtPayment,
  { walletId, shiftId, ...split }: Pick<DebtPaymentForm, "splitCapital" | "splitProfit" | "walletId" | "shiftId">,
  { activeStoreId, selectedProfile }: Pick<DebtShell, "activeStoreId" | "selectedProfile">,
): FinanceRecord[] {
  const isCharge = record.direction === "charge";
  const shares = isCharge ? divideReceipt(record, payment, split) : listDebtShares(payment);
  return shares
    .filter(({ amount }) => amount > 0)
    .map(({ balance, amount, part }) => ({
      id: `${isCharge ? "charge-income" : "debt-finance"}-${payment.id}-${balance}`,
      storeId: activeStoreId,
      type: balance,
      withdrawalType: balance,
      balanceType: balance,
      walletId,
      ...(shiftId && { shiftId }),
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
    }));
}

/**
 * The finance records of a payment after it was edited. If a receipt was divided, the new amount is divided in the same
 * proportion. Empty when the finances already know of the edit, or no longer have the payment because its year was
 * closed.
 */
export function correctPaymentFinances(
  record: FinanceDebtRecord,
  payment: DebtPayment,
  finances: readonly FinanceRecord[],
): FinanceRecord[] {
  const [first] = finances;
  const { amount: paid, editedAt: paymentEditedAt = "" } = payment;
  if (!first || finances.every((finance) => toText(finance.paymentEditedAt) >= paymentEditedAt)) return [];
  const sum = (balance: BalanceAccount) =>
    sumAmounts(finances, (finance) => (getFinanceBalanceType(finance) === balance ? toAmount(finance.amount) : 0));
  const splitProfit = roundMoney((paid * sum("profit")) / (sum("profit") + sum("capital") || 1));
  const split = {
    splitProfit: String(splitProfit),
    splitCapital: String(subtractAmount(paid, splitProfit)),
    walletId: firstText(first.walletId, cashWallet.id),
    shiftId: toText(first.shiftId),
  };
  const { storeId: activeStoreId } = record;
  const wanted = buildPaymentFinances(record, payment, split, { activeStoreId, selectedProfile: null });
  if (!wanted.length) return [];
  const findShare = (rows: readonly FinanceRecord[], finance: FinanceRecord) =>
    rows.find((other) => getFinanceBalanceType(other) === getFinanceBalanceType(finance));
  const { profileId, profileName } = first;
  const added = wanted.filter((finance) => !findShare(finances, finance));
  return [
    ...finances.map((finance) => ({ ...finance, amount: findShare(wanted, finance)?.amount ?? 0, paymentEditedAt })),
    ...added.map((finance) => ({ ...finance, profileId, profileName, paymentEditedAt })),
  ];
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
  // The payment's own split says how much of it is interest: a debtor pays interest only for the installments that are
  // covered.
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

/** All finance records that the payments of this debt have made. */
export const listDebtFinances = (finances: readonly FinanceRecord[], debtId: string): FinanceRecord[] =>
  finances.filter((finance) => finance.id && (finance.debtId === debtId || finance.chargeId === debtId));

/**
 * The finance records of one payment. Older ones have no link to it and are found by its date. Compares the debt too,
 * since a debt imported from a file has the same payments as its original.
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
