/*
 * Tests what a person sees and presses in a debt's detail and its payment windows. A test debt is
 * opened in a panel, the rows and windows are drawn from it, and each press is followed by a new
 * drawing. The tests then compare the panel's records and windows, the messages told and the money
 * that reached the finances. A change made directly with `panel.show` needs a call of `drawAll`
 * before the page is searched.
 */
import { act } from "react";
import { beforeEach, expect, test } from "vitest";
import { click, find, findButton, insert, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { DebtPaymentDialog } from "../payment/DebtPaymentDialog";
import { payDebtInstallment } from "../payment/payDebtInstallment";
import { getUpcomingInstallments } from "../records/debtSchedules";
import { openTestDebts } from "../testing/openTestDebts";
import { DebtBalanceAdjustmentRow } from "./DebtBalanceAdjustmentRow";
import { DebtMovementDialogs } from "./DebtMovementDialogs";
import { DebtPaymentRow } from "./DebtPaymentRow";

const draw = prepareTestPage();
// Keeps what one test saved on the device out of the next.
beforeEach(() => localStorage.clear());

/**
 * 450,000 in 5 installments without interest makes 90,000 each, the figure that the tests below
 * count with.
 */
const simple = {
  id: "loan",
  name: "Rosa",
  direction: "charge",
  mode: "simple",
  principal: 450_000,
  totalInstallments: 5,
  affectsFinance: true,
  financeApplication: "ask",
  nextDueDate: "2026-04-05T17:00:00.000Z",
};

/** Opens a debt's detail with its windows, and draws both again after each press, as the page does. */
function openDetail(debt: object) {
  const opened = openTestDebts([debt]);
  const { panel } = opened;
  panel.show({ detailId: "loan" });
  // Reads the record anew at each call and copies the panel, so the rows and windows get its
  // present values. After the debt is deleted there is no record, and only the windows are drawn.
  const drawAll = () => {
    const [record] = panel.records;
    draw(
      <ul>
        {record?.payments.map((payment) => (
          <DebtPaymentRow key={payment.id} panel={{ ...panel }} record={record} payment={payment} />
        ))}
        {record?.balanceAdjustments.map((adjustment) => (
          <DebtBalanceAdjustmentRow key={adjustment.id} panel={{ ...panel }} record={record} adjustment={adjustment} />
        ))}
        <DebtPaymentDialog panel={{ ...panel }} />
        <DebtMovementDialogs panel={{ ...panel }} />
      </ul>,
    );
  };
  // Clicks, waits and draws, in that order: drawing before the save has settled would show the
  // state from before it.
  const press = async (name: string) => {
    click(findButton(name));
    // Lets the promises settle with which the device has saved it.
    await act(async () => {});
    drawAll();
  };
  drawAll();
  return { ...opened, drawAll, press };
}

/**
 * One full installment, all of it capital.
 */
const payment = { amount: 90_000, capital: 90_000, interest: 0, insurance: 0 };
/**
 * Two installments of 90,000 are paid, which leaves 270,000 of 450,000. The payment called
 * "second" is a day newer than "first".
 */
const paid = {
  ...simple,
  currentBalance: 270_000,
  payments: [
    { ...payment, id: "second", date: "2026-03-02T15:00:00.000Z" },
    { ...payment, id: "first", date: "2026-03-01T15:00:00.000Z" },
  ],
};

test("only the newest payment can be changed", async () => {
  const { panel, told, drawAll, press } = openDetail(paid);
  // Unfolds the row and draws it before pressing, since the button has to be on the page to be
  // found.
  const editPayment = async (paymentId: string) => {
    panel.show({ unfolded: { ...panel.windows.unfolded, paymentId } });
    drawAll();
    await press("Editar pago");
  };
  // The older payment is refused with a message, and no window opens for it. The newer one then
  // opens the window.
  await editPayment("first");
  expect(panel.windows.paymentEdit).toBeNull();
  expect(told).toMatchObject([{ msg: "Solo puedes editar la ultima cuota pagada.", type: "error" }]);
  await editPayment("second");
  expect(find("[role=dialog]").textContent).toContain("Editar pago");
});

test("an amount above the installment is registered once somebody says what it is for", async () => {
  const { panel, told, finances, press, drawAll } = openDetail(simple);
  // The first installment still to be paid, or null if there is none, as the window's state
  // expects.
  const [installment = null] = getUpcomingInstallments(panel.records[0] ?? {});
  panel.show({ payment: { debtId: "loan", installment, kind: "installment", prepareReceiptAfterSave: false } });
  drawAll();
  expect(find("[role=dialog]").textContent).not.toContain("Excedente");
  const field = find<HTMLInputElement>("[role=dialog] input");
  // Selects the amount that is already there, so the typed one replaces it.
  field.select();
  insert(field, "90001");
  // 90,001 is one more than the installment. The first press is refused until a switch says where
  // the excess goes; the second registers it and leaves 450,000 - 90,001 = 359,999.
  await press("Ninguno, solo marcar recibido");
  expect(told.map(({ msg }) => msg)).toEqual(["Elige como aplicar el excedente del pago."]);
  click(find("[role=switch]"));
  await press("Ninguno, solo marcar recibido");
  expect(panel.records).toMatchObject([{ currentBalance: 359_999, payments: [{ amount: 90_001, source: "none" }] }]);
  // Marked as received only, the payment brings nothing to the finances, and its window closes.
  expect([finances.size, panel.windows.payment]).toEqual([0, null]);
});

test("what is collected reaches the account that somebody chooses, and a drawer only if that is cash", async () => {
  const { panel, finances, press, drawAll } = openDetail({ ...simple, financeApplication: "profit" });
  // Set before the window is drawn, so that it can offer this drawer.
  panel.shell.drawers = [{ shiftId: "turn", name: "Luz", isOwn: true }];
  const [installment = null] = getUpcomingInstallments(panel.records[0] ?? {});
  panel.show({ payment: { debtId: "loan", installment, kind: "installment", prepareReceiptAfterSave: false } });
  drawAll();
  expect(find("[role=dialog]").textContent).toContain("A la caja de Luz");
  await press("Cuenta a la que llega el dinero: Efectivo");
  await press("Transferencia general");
  expect(find("[role=dialog]").textContent).not.toContain("A la caja de Luz");
  await press("Recibir");
  // Exactly one entry arrives, with the whole installment and the chosen account.
  expect([...finances.values()]).toMatchObject([{ amount: 90_000, walletId: "transfer_general" }]);
});

test("a double tap pays one installment, whichever stands there next, and a receipt follows", async () => {
  const simpler = { ...simple, affectsFinance: false };
  const { panel } = openTestDebts([simpler, { ...simpler, id: "other" }]);
  // The first round pays. The second finds the next installment of the same debt, the third
  // another debt, and neither is paid: 450,000 - 90,000 = 360,000, and the other debt keeps its
  // 450,000.
  for (const place of [0, 0, 1]) {
    const record = panel.records[place];
    const [next] = getUpcomingInstallments(record ?? {});
    if (record && next) await payDebtInstallment(panel, record, next);
  }
  expect(panel.records).toMatchObject([{ currentBalance: 360_000 }, { currentBalance: 450_000 }]);
  expect(panel.windows.receipt).toMatchObject({ debtId: "loan" });
});

test("an increase is deleted without a question, and a debt with one; what it brought to the finances stays", async () => {
  const { panel, told, finances, press, drawAll } = openDetail(simple);
  // Stands for money that an earlier payment brought, so the test can see that it outlives the
  // debt.
  finances.set("f1", { id: "f1", chargeId: "loan", amount: 90_000 });
  panel.show({ increase: { debtId: "loan", adjustment: null } });
  drawAll();
  insert(find<HTMLInputElement>("[role=dialog] input"), "100000");
  await press("Guardar aumento");
  // 450,000 + 100,000. Deleting the increase takes the balance back to 450,000 with one press.
  expect(panel.records).toMatchObject([{ currentBalance: 550_000 }]);
  await press("Eliminar aumento de saldo");
  expect(panel.records).toMatchObject([{ currentBalance: 450_000, balanceAdjustments: [] }]);
  // For the debt itself, `deletionId` opens the question first, and "Eliminar" answers it.
  panel.show({ deletionId: "loan" });
  drawAll();
  await press("Eliminar");
  // The debt is gone, its money remains, and the detail closes because it showed that debt.
  expect([panel.records.length, finances.size, panel.windows.detailId]).toEqual([0, 1, ""]);
  expect(told.map(({ msg }) => msg)).toEqual([
    "Saldo del cobro aumentado.",
    "Aumento de saldo eliminado.",
    "Cobro eliminado.",
  ]);
});
