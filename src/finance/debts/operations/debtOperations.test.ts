/*
 * Tests the operations behind the debt windows without drawing them: payments and their undoing,
 * edits, increases, the debt form and contacts. A test opens debts in a panel, puts the window's
 * state in place with `panel.show`, and calls the operation, which reads from that state which
 * debt or movement is meant. The results are read from the panel's records, the finances and the
 * messages told. Many amounts follow from the few debts defined at the top, so changing one of
 * those changes the expected figures.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { type DebtForm, type DebtPaymentForm, emptyDebtForm, emptyDebtPaymentDialog } from "../records/debtForms";
import type { DebtPaymentKind } from "../records/debtRecord";
import { openTestDebts } from "../testing/openTestDebts";
import { confirmDebtPayment } from "./confirmDebtPayment";
import { deleteDebtPayment } from "./deleteDebtPayment";
import { fillDebtForm, keepPresentContact, takeEditSnapshot } from "./openDebtEditor";
import { recordDebtPaymentWithoutFinance } from "./recordDebtPaymentWithoutFinance";
import { saveBalanceIncrease, saveBalanceIncreaseEdit } from "./saveBalanceIncrease";
import { saveDebtContact } from "./saveDebtContact";
import { saveDebtPaymentEdit } from "./saveDebtPaymentEdit";
import { submitDebtForm } from "./submitDebtForm";

// Debts saved by one test would otherwise be there in the next.
beforeEach(() => localStorage.clear());

/**
 * With a rate of 2, the first installment of 94,560 holds 20,000 of interest (2 percent of
 * 1,000,000) and 74,560 of capital.
 */
const loan = {
  id: "loan",
  name: "Banco",
  mode: "credit",
  principal: 1_000_000,
  totalInstallments: 12,
  annualRate: 2,
  affectsFinance: true,
  financeApplication: "ask",
  nextDueDate: "2026-04-05T17:00:00.000Z",
};
/**
 * The same loan seen from the other side: Rosa pays, and the money comes in.
 */
const lent = { ...loan, direction: "charge", name: "Rosa" };
/**
 * 450,000 in 5 installments without interest: 90,000 each.
 */
const simple = { ...loan, mode: "simple", annualRate: 0, principal: 450_000, totalInstallments: 5 };

/**
 * Opens a debt with its payment window, as `confirmDebtPayment` returns false without one. `shell`
 * overrides parts of the test shell, such as the money available.
 */
function openPayment(debt: object, shell = {}, kind: DebtPaymentKind = "installment") {
  const opened = openTestDebts([debt], shell);
  const payment = { debtId: "loan", installment: null, kind, prepareReceiptAfterSave: false };
  opened.panel.show({ payment });
  return opened;
}

/**
 * Enough of both kinds that no payment here is refused for lack of money.
 */
const rich = { availableProfit: 10_000_000, availableCapital: 10_000_000 };

/**
 * The fields of the payment form that a case fills in, with what is expected of it. `what` only
 * serves the test's title.
 */
interface Receipt extends Partial<DebtPaymentForm> {
  what: string;
  kind?: DebtPaymentKind;
  /** The amounts in the finances, by the last word of their notes. */
  moved: Record<string, number>;
}

// In the case of two installments, the second takes 2 percent of the 925,440 left after the first,
// so 18,509. That makes 38,509 of interest, and 150,611 of the 189,120 is capital. A payment
// straight to capital contains no interest.
test.each<Receipt>([
  {
    source: "capital_interest",
    amount: "94560",
    what: "an installment",
    moved: { capital: 74_560, intereses: 20_000 },
  },
  { source: "interest_only", amount: "94560", what: "an installment", moved: { intereses: 20_000 } },
  { source: "all_capital", amount: "94560", what: "an installment", moved: { Rosa: 94_560 } },
  { source: "none", amount: "94560", what: "an installment", moved: {} },
  {
    what: "two installments at once",
    source: "capital_interest",
    amount: "189120",
    overpayTarget: "next_installment",
    moved: { capital: 150_611, intereses: 38_509 },
  },
  {
    what: "straight to capital",
    source: "capital_interest",
    amount: "50000",
    kind: "capital",
    moved: { capital: 50_000 },
  },
])("a receipt ($source, $what) brings the finances what it contains", async ({ moved, kind, what: _, ...form }) => {
  // Where a case names no kind, undefined lets the default "installment" apply.
  const { panel, finances } = openPayment(lent, {}, kind);
  const place = { walletId: "nequi", shiftId: "turn" };
  expect(await confirmDebtPayment(panel, { ...emptyDebtPaymentDialog, ...form, ...place })).toBe(true);
  // Cuts each note at " - " and ": " and keeps the last piece as the key for its amount.
  const parts = [...finances.values()].map(({ note, amount }) => [
    String(note)
      .split(/ - |: /)
      .at(-1),
    amount,
  ]);
  expect(Object.fromEntries(parts)).toEqual(moved);
  const [payment] = panel.records[0]?.payments ?? [];
  // Each entry carries the account and shift of the form, and names its payment both in its id and
  // in a field of its own.
  for (const finance of finances.values()) {
    expect(finance.id).toContain(payment?.id);
    expect(finance).toMatchObject({ ...place, chargePaymentId: payment?.id });
  }
});

// Each case changes the least that is needed over a payment of 94,560. 94,561 is one above the
// installment. 1,100,000 is below the 1,134,720 or so that 12 installments add up to, but above
// the 1,000,000 of capital. The split of 60,000 and 50,000 makes 110,000, not 94,560.
test.each([
  { amount: "1200000", told: "El valor no puede superar el saldo pendiente." },
  { source: "", told: "Selecciona como aplicar este pago en Finanzas." },
  { shell: { availableProfit: 80_000 }, told: "No tienes suficiente ganancia disponible." },
  { source: "capital", shell: {}, told: "No tienes suficiente capital disponible." },
  { shell: { known: "nothing" }, told: "Quorvi aún calcula lo disponible." },
  { amount: "94561", told: "Elige como aplicar el excedente del pago." },
  // Paid towards the capital, the loan takes no interest for the months to come.
  { amount: "1100000", overpayTarget: "capital" as const, told: "El valor no puede superar el saldo pendiente." },
  {
    debt: { ...lent, mode: "simple" },
    source: "split",
    splitCapital: "60000",
    splitProfit: "50000",
    told: "La division",
  },
])("a payment is refused: $told", async ({ debt = loan, shell = rich, told: expected, ...typed }) => {
  // What isn't debt, shell or message is typed into the form, over the defaults.
  const { panel, told, finances } = openPayment(debt, shell);
  expect(await confirmDebtPayment(panel, { ...emptyDebtPaymentDialog, amount: "94560", ...typed })).toBe(false);
  expect(told).toMatchObject([{ msg: expect.stringContaining(expected), type: "error" }]);
  // A refusal leaves the debt and the finances alone, and the window open, so that the person can
  // correct the form.
  expect([panel.records[0]?.payments, finances.size, panel.windows.payment !== null]).toEqual([[], 0, true]);
});

test("a payment can be undone for some seconds: the debt is as it was, and so are the finances", async () => {
  const { panel, told, finances } = openPayment({ ...loan, paidInstallments: 3 }, rich);
  const [before] = panel.records;
  await confirmDebtPayment(panel, { ...emptyDebtPaymentDialog, amount: "50000" });
  expect(finances.size).toBe(1);
  expect(panel.records[0]?.payments).toHaveLength(1);
  // The first message carries the action that undoes the payment. It resolves to true once that is
  // done.
  expect(await told[0]?.action?.onClick()).toBe(true);
  // The debt equals the earlier one in each field but `updatedAt`, which dates the undoing.
  expect(panel.records).toEqual([{ ...before, updatedAt: expect.any(String) }]);
  expect(finances.size).toBe(0);
  expect(told.map(({ msg }) => msg)).toEqual(["Pago registrado.", "Pago deshecho."]);
});

// The payment leaves 360,000 and the increase makes that 460,000. Undoing the payment gives back
// its 90,000, so 550,000 is owed, and the increase remains. Restoring the record from before the
// payment would lose it.
test("an undone payment leaves what has happened to the debt since", async () => {
  const { panel, told } = openPayment(simple, rich);
  await confirmDebtPayment(panel, { ...emptyDebtPaymentDialog, amount: "90000" });
  // A null adjustment stands for a new increase rather than the correction of one.
  panel.show({ increase: { debtId: "loan", adjustment: null } });
  expect(saveBalanceIncrease(panel, { amount: "100000", note: "" })).toBe(true);
  await told[0]?.action?.onClick();
  expect(panel.records).toMatchObject([
    { currentBalance: 550_000, payments: [], balanceAdjustments: [{ note: "Aumento de deuda" }] },
  ]);
});

test("a payment that the finances can't keep isn't registered at all", async () => {
  // The failure is logged on purpose, and would clutter the test's output.
  vi.spyOn(console, "error").mockImplementation(() => {});
  // The debt itself can be saved and only the money fails, so the debt has to be put back to
  // 1,000,000 without payments.
  const onKeepDebtMoney = () => Promise.reject(new Error("No room"));
  const { panel, told } = openPayment(loan, { ...rich, onKeepDebtMoney });
  expect(await confirmDebtPayment(panel, { ...emptyDebtPaymentDialog, amount: "94560" })).toBe(false);
  expect(panel.records).toMatchObject([{ currentBalance: 1_000_000, payments: [] }]);
  expect(told).toMatchObject([{ type: "error" }]);
});

test("a payment that is edited or deleted leaves the right rest", async () => {
  // Without installments, no amount counts as above one, and only the balance limits it.
  const { panel, told, finances } = openPayment({ ...simple, installmentsEnabled: false, principal: 500_000 }, rich);
  await confirmDebtPayment(panel, { ...emptyDebtPaymentDialog, amount: "100000" });
  const [payment] = panel.records[0]?.payments ?? [];
  if (!payment) throw new Error("The payment isn't there.");
  panel.show({ paymentEdit: { debtId: "loan", payment } });
  const edit = { overpayTarget: "", overpayReduction: "capital_term" } as const;
  // Before this payment 500,000 was owed, so 500,001 is too much, although only 400,000 is left
  // now. An edit to 120,000 is counted from the same 500,000 and leaves 380,000.
  expect(await saveDebtPaymentEdit(panel, { ...edit, amount: "500001" })).toBe(false);
  expect(await saveDebtPaymentEdit(panel, { ...edit, amount: "120000" })).toBe(true);
  expect(panel.records).toMatchObject([{ currentBalance: 380_000, payments: [{ amount: 120_000 }] }]);
  // The entry in the finances is changed; no second one is added for the difference.
  expect([...finances.values()]).toMatchObject([{ amount: 120_000 }]);
  const [record] = panel.records;
  // `payment` is still the object from before the edit, with 100,000. The debt nevertheless
  // returns to the full 500,000.
  if (record) await deleteDebtPayment(panel, record, payment);
  expect(panel.records).toMatchObject([{ currentBalance: 500_000, payments: [] }]);
  expect(finances.size).toBe(0);
  expect(told.at(-1)?.msg).toBe("Pago eliminado.");
});

// Interest comes first: of 30,000 it takes its 20,000, and 10,000 is left for capital. A split
// keeps its proportion instead: 75,648 of 94,560 is 80 percent, so 30,000 becomes 24,000 and
// 6,000.
test.each([
  { source: "capital_interest", split: {}, before: [74_560, 20_000], after: [10_000, 20_000] },
  { source: "interest_only", split: {}, before: [20_000], after: [20_000] },
  {
    source: "split",
    split: { splitCapital: "75648", splitProfit: "18912" },
    before: [75_648, 18_912],
    after: [24_000, 6_000],
  },
])("a receipt of 94,560 ($source) that was 30,000 moves as much", async ({ source, split, before, after }) => {
  // The split is tried on a simple debt without interest. Its installment is about 83,333, so
  // 94,560 is above it and needs the target that the form below gives.
  const debt = source === "split" ? { ...lent, mode: "simple", annualRate: 0 } : lent;
  const { panel, finances } = openPayment(debt, {});
  const payment = { ...emptyDebtPaymentDialog, amount: "94560", overpayTarget: "next_installment", source, ...split };
  await confirmDebtPayment(panel, payment as DebtPaymentForm);
  // Reads the finances at each call, so it serves both before and after the edit.
  const listAmounts = () => [...finances.values()].map(({ amount }) => amount);
  expect(listAmounts()).toEqual(before);
  const [paid] = panel.records[0]?.payments ?? [];
  panel.show({ paymentEdit: paid ? { debtId: "loan", payment: paid } : null });
  const edit = { overpayTarget: "", overpayReduction: "capital_term" } as const;
  expect(await saveDebtPaymentEdit(panel, { ...edit, amount: "30000" })).toBe(true);
  expect(listAmounts()).toEqual(after);
});

test("a payment to capital can't be edited to more than was owed", async () => {
  const { panel, told } = openPayment(loan, rich, "capital");
  await confirmDebtPayment(panel, { ...emptyDebtPaymentDialog, amount: "200000", overpayTarget: "capital" });
  const [payment] = panel.records[0]?.payments ?? [];
  if (!payment) throw new Error("The payment isn't there.");
  panel.show({ paymentEdit: { debtId: "loan", payment } });
  const edit = { overpayTarget: "", overpayReduction: "capital_term" } as const;
  // The limit is what was owed before the payment, 1,000,000, and not the 800,000 that is left
  // after it. Exactly 1,000,000 is accepted and pays off the loan.
  expect(await saveDebtPaymentEdit(panel, { ...edit, amount: "1000001" })).toBe(false);
  expect(told.at(-1)?.msg).toBe("El valor no puede superar el saldo total vigente.");
  expect(await saveDebtPaymentEdit(panel, { ...edit, amount: "1000000" })).toBe(true);
  expect(panel.records).toMatchObject([{ currentBalance: 0 }]);
});

test("a debt in cents is paid off, installment by installment", async () => {
  const { panel } = openTestDebts([{ id: "loan", principal: 100.4, totalInstallments: 2 }]);
  // The list is made before the first payment, so the second round passes the record as it was
  // then. The payment must still count from the present balance. Two halves of 100.4 leave no
  // cents behind.
  for (const record of [...panel.records, ...panel.records]) await recordDebtPaymentWithoutFinance(panel, record, null);
  expect(panel.records).toMatchObject([{ currentBalance: 0, remainingInstallments: 0 }]);
});

test("whoever pays what an older debt shows has paid all of it, cents included", async () => {
  // 100,000.4 is shown as 100,000. Paying that amount must not leave 0.4 owed, nor an installment
  // open.
  const { panel } = openPayment({ ...simple, principal: 100_000.4, totalInstallments: 1 }, rich);
  expect(await confirmDebtPayment(panel, { ...emptyDebtPaymentDialog, amount: "100000" })).toBe(true);
  expect(panel.records).toMatchObject([{ currentBalance: 0, remainingInstallments: 0 }]);
});

// One principal is shown rounded down and the other rounded up, so the typed amount is a little
// less or a little more than what is owed. Both count as the whole debt.
test.each([
  { principal: 100_000.4, amount: "100000" },
  { principal: 100_000.6, amount: "100001" },
])("a payment edited to the $amount on the screen pays off $principal", async ({ principal, amount }) => {
  const { panel } = openPayment({ ...simple, installmentsEnabled: false, principal }, rich);
  await confirmDebtPayment(panel, { ...emptyDebtPaymentDialog, amount: "40000" });
  const [payment] = panel.records[0]?.payments ?? [];
  panel.show({ paymentEdit: payment ? { debtId: "loan", payment } : null });
  const edit = { amount, overpayTarget: "", overpayReduction: "capital_term" } as const;
  expect(await saveDebtPaymentEdit(panel, edit)).toBe(true);
  // The payment keeps the exact principal, not the amount typed.
  expect(panel.records).toMatchObject([{ currentBalance: 0, payments: [{ amount: principal }] }]);
});

test("more is owed, and the increase can be corrected", () => {
  const { panel } = openTestDebts([simple]);
  panel.show({ increase: { debtId: "loan", adjustment: null } });
  // An increase of 0 is refused, and the window's state serves for the next attempt.
  expect(saveBalanceIncrease(panel, { amount: "0", note: "" })).toBe(false);
  saveBalanceIncrease(panel, { amount: "100000", note: " Mercancía " });
  const [adjustment = null] = panel.records[0]?.balanceAdjustments ?? [];
  // With the adjustment in the window's state, saving corrects that increase.
  panel.show({ increase: { debtId: "loan", adjustment } });
  saveBalanceIncreaseEdit(panel, { amount: "50000", note: "Mercancía" });
  // The 50,000 replaces the 100,000: 450,000 + 50,000 = 500,000, both as principal and as the
  // balance after the increase.
  expect(panel.records).toMatchObject([{ principal: 500_000, balanceAdjustments: [{ balanceAfter: 500_000 }] }]);
});

/**
 * Text as a person types it. The principal is what is still owed, so the 900,000 is spread over
 * the 9 installments that aren't paid yet, 100,000 each.
 */
const typedLoan: DebtForm = {
  ...emptyDebtForm,
  name: "Banco",
  mode: "credit",
  principal: "900000",
  totalInstallments: "12",
  paidInstallments: "3",
  startDate: "2026-03-05",
  nextDueDate: "2026-04-30",
};

test("of a loan that is partly paid already, the other installments are due from the given date on", () => {
  const { panel, told } = openTestDebts();
  submitDebtForm(panel, typedLoan);
  const [record] = panel.records;
  const pending = record?.installmentSchedule.filter(({ status }) => status === "pending") ?? [];
  expect(record).toMatchObject({ currentBalance: 900_000, paidInstallments: 3, remainingInstallments: 9 });
  // The 3 paid installments keep the first numbers, so the pending ones run from 4 to 12.
  expect(pending.map(({ index, amount }) => [index, amount])).toEqual(
    Array.from({ length: 9 }, (_, place) => [place + 4, 100_000]),
  );
  // Compared as a local day, since the form takes a day without a time.
  expect(new Date(pending[0]?.dueDate ?? "").toDateString()).toBe("Thu Apr 30 2026");
  // The form closes and the new debt's detail opens in its place.
  expect(panel.windows).toMatchObject({ form: "", detailId: record?.id });
  expect(told[0]?.msg).toBe("Deuda creada.");
});

// Each case spoils one thing in a form that is otherwise accepted. Without installments, the
// message doesn't ask for them, and a name of spaces counts as empty.
test.each([
  [{ principal: "" }, "Completa nombre, valor y cuotas."],
  [{ mode: "simple", installmentsEnabled: false, name: " " }, "Completa nombre y valor."],
  [{ mode: "simple", remainingInstallments: "3" }, "Completa nombre, valor y cuotas."],
  [
    { insuranceMode: "balance_percent", insuranceRate: "101" },
    "El porcentaje del seguro debe ser mayor que 0 y maximo 100.",
  ],
] as const)("a form with %j is refused", (change, message) => {
  const { panel, told } = openTestDebts();
  submitDebtForm(panel, { ...typedLoan, ...change });
  // Nothing is saved, and one message is told.
  expect([panel.records, told]).toMatchObject([[], [{ msg: message, type: "error" }]]);
});

test("a new contact changes nothing else; new conditions begin the debt anew, if the person agrees", async () => {
  const { panel, told, asked, finances } = openPayment(loan, rich);
  await confirmDebtPayment(panel, { ...emptyDebtPaymentDialog, amount: "94560" });
  const [paid] = panel.records;
  if (!paid) throw new Error("The debt isn't there.");
  const form = fillDebtForm(paid);
  // Taken before anything is typed, so that `submitDebtForm` can tell what has changed since.
  const snapshot = takeEditSnapshot(form);
  // Submitted untouched, the form only gets the message that there is nothing to save. With
  // another contact, the payment stays, and so does the balance of 1,000,000 - 74,560 = 925,440.
  submitDebtForm(panel, form, snapshot);
  submitDebtForm(panel, { ...form, contactId: "rosa", contactName: "Rosa" }, snapshot);
  expect(panel.records).toMatchObject([{ contactName: "Rosa", payments: [{}], currentBalance: 925_440 }]);

  const opened = { id: "rosa", name: "Rosa", phone: "", email: "", document: "" };
  const contact = { ...opened, name: "Rosa Díaz", phone: "300" };
  // A blank name gives null and changes no debt.
  expect(saveDebtContact(panel, { ...contact, name: " " }, opened)).toBeNull();
  expect(saveDebtContact(panel, contact, opened)).toEqual(contact);
  expect(panel.records).toMatchObject([{ contactName: "Rosa Díaz", contactPhone: "300" }]);

  // A new principal only raises a question. The payment is still there until the action of the
  // question runs.
  submitDebtForm(panel, { ...form, principal: "800000" }, snapshot);
  expect(asked).toMatchObject([{ title: "Reiniciar credito", msg: expect.stringContaining("eliminaran 1 pago(s)") }]);
  expect(panel.records[0]?.payments).toHaveLength(1);
  await asked[0]?.action?.();
  // The debt starts over from 800,000 without payments, and what the deleted payment had moved
  // leaves the finances too.
  expect(panel.records).toMatchObject([{ currentBalance: 800_000, payments: [], resetCount: 1 }]);
  expect(finances.size).toBe(0);
  // Skips the message of the payment made at the start.
  expect(told.slice(1).map(({ msg }) => msg)).toEqual([
    "No hay cambios por guardar.",
    "Contacto asignado sin reiniciar el credito.",
    "Escribe el nombre del contacto.",
    "Contacto actualizado en todos sus creditos.",
    "Credito reiniciado con las nuevas condiciones.",
  ]);
});

// Two debts share one contact, so a correction has to reach both.
test("what another device corrected of a contact stays, where a window that was open meanwhile didn't touch it", () => {
  const rosa = { contactId: "rosa", contactName: "Rosa", contactPhone: "300" };
  const { panel } = openTestDebts([
    { ...loan, ...rosa },
    { ...lent, ...rosa, id: "lent" },
  ]);
  const opened = { id: "rosa", name: "Rosa", phone: "300", email: "", document: "" };
  const form = fillDebtForm(panel.records[0] as never);
  const corrected = { contactPhone: "311", contactDocument: "52" };
  // Writes to the book directly, after the form was filled, as a change arriving from elsewhere
  // would.
  panel.book.commit(panel.book.getRecords().map((record) => ({ ...record, ...corrected })));

  // Only the name differs from what the window opened with. The phone is still its old 300, which
  // counts as untouched, so the corrected 311 stays.
  saveDebtContact(panel, { ...opened, name: "Rosa Díaz" }, opened);
  const contact = { ...corrected, contactName: "Rosa Díaz" };
  expect(panel.records).toMatchObject([contact, contact]);
  // The form still holds the old name and phone, but nobody changed them in it, so the present
  // ones are kept.
  submitDebtForm(panel, keepPresentContact(panel, form, form), takeEditSnapshot(form));
  expect(panel.records).toMatchObject([contact, contact]);
  // Another person is chosen here, so the contact is taken as a whole: Ana's empty phone replaces
  // 311. The second debt keeps Rosa.
  const chosen = { ...form, contactId: "ana", contactName: "Ana", contactPhone: "" };
  submitDebtForm(panel, keepPresentContact(panel, chosen, form), takeEditSnapshot(form));
  expect(panel.records).toMatchObject([{ contactId: "ana", contactPhone: "", contactName: "Ana" }, contact]);
});
