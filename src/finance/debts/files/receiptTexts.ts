/*
 * Puts the content of a receipt into words: title, detail and rows of labels with values, ready to
 * be drawn. `describeReceipt` chooses between a payment and an increase. Amounts and balances come
 * from the movement itself, while direction and installment counts come from the record, so the
 * record has to be the one from right after the movement. `cutText` and `getReceiptFilename` keep
 * texts within the limits of the picture and of file names.
 */
import { generateShortId } from "../../../core/rules/codes";
import { formatMoney } from "../../../core/rules/money";
import type { DebtBalanceAdjustment, DebtPayment, FinanceDebtRecord } from "../records/debtRecord";
import { getDebtSchedule } from "../records/debtSchedules";
import { countInstallmentStatus } from "../records/loanSchedule";
import { getPaymentCapital, getPaymentInsurance, getPaymentInterest } from "../records/paymentSplit";
import { getIncreaseName } from "./statementMovements";

/** The payment or the increase that a receipt is for. */
export type ReceiptSubject =
  { kind: "payment"; movement: DebtPayment } | { kind: "balance_adjustment"; movement: DebtBalanceAdjustment };

export interface ReceiptTexts {
  title: string;
  detail: { heading: string; line: string };
  rows: readonly [label: string, value: string][];
}

/**
 * Checking `kind` also tells TypeScript which type `movement` has in each branch.
 */
export function describeReceipt(record: FinanceDebtRecord, subject: ReceiptSubject): ReceiptTexts {
  return subject.kind === "payment"
    ? describePayment(record, subject.movement)
    : describeIncrease(record, subject.movement);
}

/**
 * Gives seven rows with installments and six without. The balances are those stored in the
 * payment, so later payments do not change them.
 */
function describePayment(record: FinanceDebtRecord, payment: DebtPayment): ReceiptTexts {
  const { overAmount, balanceBefore, balanceAfter } = payment;
  return {
    title: record.direction === "charge" ? "Recibo de cobro Quorvi" : "Comprobante de pago Quorvi",
    detail: {
      heading: "Detalle de aplicacion del pago",
      line:
        overAmount > 0 ? `Incluye excedente de ${formatMoney(overAmount)}` : "Pago aplicado a la cuota seleccionada",
    },
    rows: [
      ["Capital aplicado", formatMoney(getPaymentCapital(payment))],
      ["Interes aplicado", formatMoney(getPaymentInterest(payment))],
      ["Seguro aplicado", formatMoney(getPaymentInsurance(payment))],
      ["Excedente aplicado", formatMoney(overAmount)],
      ...describeInstallments(record),
      ["Saldo antes", formatMoney(balanceBefore)],
      ["Saldo restante", formatMoney(balanceAfter)],
    ],
  };
}

/** The installments as they stand after the payment. */
function describeInstallments(record: FinanceDebtRecord): ReceiptTexts["rows"] {
  // An empty list adds no row where it is spread into the others.
  if (!record.installmentsEnabled) return [];
  const schedule = countInstallmentStatus(getDebtSchedule(record));
  // An empty schedule has nothing to count, so the record's own numbers are used. One payment of
  // five gives "1 pagas · 4 restantes".
  const { paid, pending } = schedule.total
    ? schedule
    : { paid: record.paidInstallments, pending: record.remainingInstallments };
  return [["Cuotas", `${paid} pagas · ${pending} restantes`]];
}

/**
 * The name serves as title, as type and, when the increase has no note, as the detail line. Only
 * that line is cut.
 */
function describeIncrease(record: FinanceDebtRecord, increase: DebtBalanceAdjustment): ReceiptTexts {
  const name = getIncreaseName(record);
  return {
    title: `${name} Quorvi`,
    detail: { heading: "Detalle del aumento de saldo", line: cutText(increase.note || name) },
    rows: [
      ["Incremento", formatMoney(increase.amount)],
      ["Saldo anterior", formatMoney(increase.balanceBefore)],
      ["Saldo actual", formatMoney(increase.balanceAfter)],
      ["Tipo", name],
    ],
  };
}

/** Cuts a text to what fits on one line of the picture. */
export function cutText(text: string, length = 40): string {
  // Spaces at the ends are removed before measuring, so they do not cost letters. The ellipsis
  // counts towards the length.
  const trimmed = text.trim();
  return trimmed.length > length ? `${trimmed.slice(0, length - 1)}…` : trimmed;
}

/** Uses only letters that are allowed in file names on every device. */
export function getReceiptFilename({ kind, movement }: ReceiptSubject): string {
  // A movement without an id gets a generated one, so its file name differs from call to call.
  // Each run of other characters becomes a single dash before the cut to 40, so the limit applies
  // to what is really written.
  const id = (movement.id || generateShortId()).replace(/[^a-zA-Z0-9-]+/g, "-").slice(0, 40);
  return `${kind === "payment" ? "pago" : "aumento-saldo"}-quorvi-${id}.png`;
}
