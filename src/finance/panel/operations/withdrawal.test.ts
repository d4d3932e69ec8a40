/*
 * Registers, undoes and deletes withdrawals on a test panel whose actions are mocks, and looks at
 * what comes out: the saved record, the notifications, the confirm dialog and the kept reasons.
 * Nobody clicks anything here. The tests take the callback out of the last notification or dialog
 * and call it themselves, so they can also check what has not happened before that call. Failures
 * are staged with a rejection that holds for one call, after which the same mock succeeds again.
 */
import { beforeEach, expect, test } from "vitest";
import { readCapitalWithdrawalReasons, saveCapitalWithdrawalReasons } from "../../withdrawalReasons";
import { createTestPanel } from "../testing/financePanel";
import { confirmDeleteFinanceWithdrawal, registerFinanceWithdrawal, type WithdrawalForm } from "./withdrawal";

// Kept reasons outlive a single test in storage, so without this the list that one test expects
// could hold the reasons of another.
beforeEach(() => localStorage.clear());

/**
 * The amount is the most that the test panel's profit allows: "80.000" is read as 80,000 and
 * accepted, while "80.001" is refused further down.
 */
const form: WithdrawalForm = {
  account: "profit",
  amount: "80.000",
  reason: " ",
  sourceWalletId: "cash",
  keepsReason: false,
};

test("a withdrawal says from which balance and which account it was taken, and can be undone", async () => {
  const { panel, actions, readSaved } = createTestPanel();
  await registerFinanceWithdrawal(panel, form);
  // The blank reason of the form is saved as "Sin motivo", and the wallet is saved with its name
  // as well as its id.
  expect(readSaved()).toMatchObject({
    storeId: "store",
    profileId: "admin",
    profileName: "Admin",
    amount: 80_000,
    note: "Sin motivo",
    type: "profit",
    withdrawalType: "profit",
    balanceType: "profit",
    direction: "debit",
    financeDirection: "outflow",
    walletId: "cash",
    targetPaymentWalletId: "cash",
    targetPaymentWalletSnapshot: { id: "cash", name: "Efectivo" },
  });
  expect(panel.show).toHaveBeenCalledWith({ withdrawalForm: null });

  // The second argument, the kind of notification, is skipped. The third holds the undo button.
  const [message, , undo] = actions.showNotification.mock.lastCall ?? [];
  expect([message, undo?.label, undo?.durationMs]).toEqual(["Retiro registrado", "DESHACER", 10_000]);
  actions.onDeleteFinanceWithdrawal.mockRejectedValueOnce(new Error("storage-full"));
  // The first deletion is rejected, so the click resolves to false. The rejection is then used up
  // and the second click succeeds.
  expect(await undo?.onClick()).toBe(false);
  await undo?.onClick();
  // The id "saved" isn't in the form. It comes from the record that saving returned, which is the
  // one that undo has to delete.
  expect(actions.onDeleteFinanceWithdrawal).toHaveBeenCalledWith(expect.objectContaining({ id: "saved" }));
  expect(actions.showNotification).toHaveBeenLastCalledWith("Retiro deshecho");
});

test.each([
  { change: { amount: "" }, told: "Monto inválido" },
  { change: { amount: "80.001" }, told: "No tienes suficiente ganancia disponible" },
  { change: { amount: "80.001" }, restaurantMode: true, told: "No tienes suficiente utilidad disponible" },
  { change: { account: "capital", amount: "120.001" }, told: "No tienes suficiente capital disponible" },
] as const)("$change isn't taken out: «$told»", async ({ change, restaurantMode = false, told }) => {
  const { panel, actions, readSaved } = createTestPanel({ settings: { restaurantMode } });
  await registerFinanceWithdrawal(panel, { ...form, ...change });
  expect(actions.showNotification).toHaveBeenCalledWith(told, "error");
  // A refusal saves nothing and never calls panel.show, so the form stays open with what was
  // typed.
  expect([readSaved(), panel.show.mock.calls]).toEqual([undefined, []]);
});

test("all that the page shows can be taken, though there are some cents less", async () => {
  // The page shows 79,999.6 as 80,000, so a person who types the amount they see must not be
  // refused for the missing 0.4.
  const { panel, readSaved } = createTestPanel({ figures: { availableProfit: 79_999.6 } });
  await registerFinanceWithdrawal(panel, form);
  expect(readSaved()).toMatchObject({ amount: 80_000 });
});

test("only the reason of a successful withdrawal of capital is kept, before the older ones", async () => {
  saveCapitalWithdrawalReasons("store", ["Luz", "arriendo"]);
  const { panel, actions } = createTestPanel();
  // An amount of 1 fits in either balance, so that the account and the outcome of saving alone
  // decide whether the reason is kept.
  const withReason = { ...form, amount: "1", reason: " Arriendo ", keepsReason: true };
  await registerFinanceWithdrawal(panel, withReason);
  actions.onPersistFinance.mockRejectedValueOnce(new Error("storage-full"));
  // This one is from capital, but saving fails, so "Agua" must not appear in the list.
  await registerFinanceWithdrawal(panel, { ...withReason, account: "capital", reason: "Agua" });
  expect(actions.showNotification).toHaveBeenLastCalledWith("Error", "error");
  expect(readCapitalWithdrawalReasons("store")).toEqual(["Luz", "arriendo"]);
  await registerFinanceWithdrawal(panel, { ...withReason, account: "capital" });
  // " Arriendo " is trimmed, goes first and takes the place of "arriendo", which differs only in
  // its capital letter.
  expect(readCapitalWithdrawalReasons("store")).toEqual(["Arriendo", "Luz"]);
});

test("a withdrawal is deleted once that is confirmed", async () => {
  const { panel, actions } = createTestPanel({ settings: { restaurantMode: true } });
  const withdrawal = { id: "f1", type: "profit", amount: 5_000 };
  confirmDeleteFinanceWithdrawal(panel, withdrawal);
  const request = actions.setConfirmDialog.mock.lastCall?.[0];
  // The amount is written with a no-break space after the peso sign. A plain space in the expected
  // text wouldn't match.
  expect(request).toMatchObject({ title: "Borrar retiro", msg: expect.stringContaining("utilidad por $\u00a05.000.") });
  expect(actions.onDeleteFinanceWithdrawal).not.toHaveBeenCalled();
  await request?.action?.();
  expect(actions.onDeleteFinanceWithdrawal).toHaveBeenCalledWith(withdrawal);
});

test.each([
  { paid: { supplierPaymentId: "p1" }, stays: "el pago sigue descontado de la deuda." },
  { paid: { supplierPurchaseId: "c1" }, stays: "la compra sigue pagada." },
  { paid: {}, stays: "los disponibles de Finanzas." },
])("before money of $paid is back in its account, the question says what stays as it is", ({ paid, stays }) => {
  const { panel, actions } = createTestPanel();
  // The balance type is what makes this expense a withdrawal of capital.
  confirmDeleteFinanceWithdrawal(panel, { id: "f1", type: "expense", balanceType: "capital", amount: 5_000, ...paid });
  const { msg } = actions.setConfirmDialog.mock.lastCall?.[0] ?? {};
  expect(String(msg).endsWith(stays)).toBe(true);
});
