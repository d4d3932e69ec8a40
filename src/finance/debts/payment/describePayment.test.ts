/*
 * Checks the dialog's logic without rendering it, from a raw record to the words on screen. Each
 * case normalizes a variation of one loan, then either fills the form or works out the figures and
 * passes them to the summary or the estimate. The expected amounts all follow from that loan, so
 * changing its principal, rate or number of installments changes nearly every case.
 */
import { expect, test } from "vitest";
import { getPaymentFigures } from "../operations/paymentFigures";
import { type DebtPaymentForm, emptyDebtPaymentDialog } from "../records/debtForms";
import type { DebtPaymentKind } from "../records/debtRecord";
import { normalizeFinanceDebt } from "../records/normalizeFinanceDebt";
import { describePayment } from "./describePayment";
import { fillPaymentForm } from "./openDebtPaymentDialog";
import { projectDebtPayment } from "./projectDebtPayment";

/**
 * The first installment is 94,560: 20,000 interest and 74,560 capital, which leaves a balance of
 * 925,440.
 */
const loan = {
  id: "loan",
  name: "Banco",
  mode: "credit",
  principal: 1_000_000,
  totalInstallments: 12,
  annualRate: 2,
  affectsFinance: true,
  financeApplication: "capital",
  nextDueDate: "2026-04-05T17:00:00.000Z",
};
/**
 * Without an installment the figures must come from the record itself.
 */
const openPayment = (kind: DebtPaymentKind = "installment") => ({
  debtId: "loan",
  installment: null,
  kind,
  prepareReceiptAfterSave: false,
});

interface Beginning {
  of: string;
  change: object;
  kind?: DebtPaymentKind;
  amount: string;
  source: string;
}

// An empty amount means that the field suggests nothing, and an empty source that the person still
// has to choose.
test.each<Beginning>([
  { of: "a debt", change: {}, amount: "94560", source: "capital" },
  { of: "a debt, straight to capital", change: {}, kind: "capital", amount: "", source: "capital" },
  { of: "a debt that asks", change: { financeApplication: "ask" }, amount: "94560", source: "" },
  { of: "a debt without finances", change: { affectsFinance: false }, amount: "94560", source: "none" },
  { of: "a free debt", change: { mode: "simple", installmentsEnabled: false }, amount: "", source: "capital" },
  { of: "a charge", change: { direction: "charge" }, amount: "94560", source: "all_capital" },
  {
    of: "a charge that earns",
    change: { direction: "charge", interestAsProfit: true },
    amount: "94560",
    source: "capital_interest",
  },
  {
    of: "a charge that is profit",
    change: { direction: "charge", financeApplication: "profit" },
    amount: "94560",
    source: "all_profit",
  },
])("the payment of $of begins with «$amount» and «$source»", ({ change, kind, amount, source }) => {
  const record = normalizeFinanceDebt({ ...loan, ...change }, "s1");
  // Only the two named fields are compared; the rest of the form may differ.
  expect(fillPaymentForm(record, openPayment(kind))).toMatchObject({ amount, source });
});

/**
 * Fields of the form that a case sets, such as overpayTarget, end up in the rest and are laid over
 * the empty form.
 */
interface Plan extends Partial<DebtPaymentForm> {
  amount: string;
  kind?: DebtPaymentKind;
  /** True for a debt without installments. */
  isFree?: boolean;
  /**
   * The expected lines by label, without "Valor aplicado", which the test adds itself.
   */
  told: Record<string, number | string>;
}

// Interest is paid first: of 30,000, only 10,000 lowers the balance, to 990,000. With 94,561 the
// excess of 1 has no target yet, so the balance stays at 925,440. Paying 189,120 towards the next
// installment covers a second one, whose capital part of 76,051 brings the balance to 849,389.
test.each<Plan>([
  { amount: "94560", told: { "Cuota base": 94_560, "Saldo capital despues": 925_440 } },
  { amount: "30000", told: { "Cuota base": 94_560, "Saldo capital despues": 990_000 } },
  {
    amount: "94561",
    told: { "Cuota base": 94_560, Excedente: 1, "Saldo capital despues": 925_440 },
  },
  {
    amount: "194560",
    overpayTarget: "capital",
    told: {
      "Cuota base": 94_560,
      Excedente: 100_000,
      "Saldo capital despues": 825_440,
      "Destino excedente": "Abono a capital, reduce tiempo",
    },
  },
  {
    amount: "189120",
    overpayTarget: "next_installment",
    told: {
      "Cuota base": 94_560,
      Excedente: 94_560,
      "Saldo capital despues": 849_389,
      "Destino excedente": "Abono a la siguiente cuota",
    },
  },
  {
    amount: "50000",
    kind: "capital",
    overpayReduction: "capital_payment",
    told: { Tipo: "Abono neto a capital", "Saldo capital despues": 950_000, Aplicacion: "Reduce cuota" },
  },
  { amount: "50000", isFree: true, kind: "partial", told: { "Saldo capital despues": 950_000 } },
])("$amount will do this: $told", ({ told, amount, kind, isFree, ...given }) => {
  const record = normalizeFinanceDebt({ ...loan, ...(isFree && { mode: "simple", installmentsEnabled: false }) }, "s1");
  const payment = openPayment(kind);
  const form = { ...emptyDebtPaymentDialog, amount, ...given };
  const lines = describePayment(record, payment, form, getPaymentFigures(record, payment, amount));
  // Drops the currency sign and separators, so "$ 94.560" becomes 94560. This works for whole
  // amounts only. Lines that are words stay as they are.
  const readAmount = (value: string) => (value.startsWith("$") ? Number(value.replace(/\D/g, "")) : value);
  // The whole object is compared, so a line too many fails as well as a missing one. Their order
  // isn't checked.
  expect(Object.fromEntries(lines.map(([label, value]) => [label, readAmount(value)]))).toEqual({
    "Valor aplicado": Number(amount),
    ...told,
  });
});

// Paying 100,000 above the installment leaves 825,440. Over the 11 installments that remain this
// gives 84,342 each; at the old amount it takes 10, which saves one. The 500,000 to capital leaves
// 6 of 12.
test.each([
  { amount: "194560", overpayReduction: "capital_payment", effect: "Nueva cuota estimada: $ 84.342" },
  { amount: "194560", overpayReduction: "capital_term", effect: "Tiempo estimado ahorrado: 1 cuota" },
  { amount: "500000", kind: "capital", overpayReduction: "capital_term", effect: "Tiempo estimado ahorrado: 6 cuotas" },
  { amount: "194560", overpayTarget: "next_installment", effect: "Cuotas cubiertas: 2" },
] as const)("$amount changes the plan as it says: $effect", ({ effect, amount, ...given }) => {
  const record = normalizeFinanceDebt(loan, "s1");
  // Only one case names a kind; undefined makes the default "installment" apply.
  const payment = openPayment("kind" in given ? given.kind : undefined);
  const form: DebtPaymentForm = { ...emptyDebtPaymentDialog, overpayTarget: "capital", amount, ...given };
  const { label, value } = projectDebtPayment(record, payment, form, getPaymentFigures(record, payment, amount));
  // The formatted amount holds a no-break space, which would not equal the plain one in the
  // expected text.
  expect(`${label}: ${value.replace("\u00a0", " ")}`).toBe(effect);
});

test("what is due can be paid as it is shown, also where cents are left of an older debt", () => {
  const record = normalizeFinanceDebt({ ...loan, annualRate: 0, principal: 100_000.6, totalInstallments: 1 }, "s1");
  const payment = openPayment();
  const { amount } = fillPaymentForm(record, payment);
  // The suggestion is rounded up from 100,000.6 to 100,001, and those 0.4 must not count as an
  // excess.
  expect([amount, getPaymentFigures(record, payment, amount).excess]).toEqual(["100001", 0]);
});
