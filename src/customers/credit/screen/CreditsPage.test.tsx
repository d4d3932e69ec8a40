import { act, type ComponentProps } from "react";
import { expect, test, vi } from "vitest";
import { find, findButton, insert, prepareTestPage } from "../../../ui/controls/testing/testPage";
import type { ConfirmRequest } from "../../../ui/feedback/GlobalConfirmDialog";
import type { CreditPaymentShell } from "../paymentActions";
import { CreditsPage } from "./CreditsPage";

const show = prepareTestPage();

const plan = { customerName: "Eva", total: 300_000, installments: 6, installmentValue: 50_000 };
const free = { customerName: "Eva", total: 300_000 };

/** Opens the page without a network, so that payments are kept on the device. */
const cashDrawers = {
  title: "¿A qué caja entra?",
  options: [
    { value: "of-ana", label: "A la caja de Ana" },
    { value: "of-bea", label: "A la caja de Bea" },
  ],
  own: "of-ana",
};

function open(...credits: (typeof free)[]) {
  const layaways = credits.map((credit) => ({ ...credit, id: crypto.randomUUID() }));
  const keepPayment = vi.fn<CreditPaymentShell["onSaveLocalLayawayPayment"]>(async () => {});
  const removePayment = vi.fn<CreditPaymentShell["onSaveLocalLayawayPaymentRemoval"]>(async () => {});
  const showNotification = vi.fn();
  const addManualItem = vi.fn();
  const getPaymentShell = (): CreditPaymentShell => ({
    receivedBy: "Ana",
    shiftId: "of-ana",
    transferAccount: { id: "nequi", name: "Nequi" },
    findCredit: (layaway) => ({ layaway, relatedOrder: null }),
    listDebts: () => layaways,
    canReachCloud: () => false,
    onCloudRecordsWritten() {},
    onSaveLocalLayawayPayment: keepPayment,
    onSaveLocalLayawayPaymentRemoval: removePayment,
    showNotification,
    setConfirmDialog: ({ action }: ConfirmRequest) => action?.(),
  });
  const lists = { layaways, orders: [], activeCustomers: [] };
  /** The second time it is another page. */
  const draw = (visit = 1, changes: Partial<ComponentProps<typeof CreditsPage>> = {}) =>
    show(
      <CreditsPage
        key={visit}
        {...lists}
        getPaymentShell={getPaymentShell}
        transferAccountName="Nequi"
        cashDrawers={cashDrawers}
        showNotification={showNotification}
        today="2026-03-05"
        creditsOnDevice="whole"
        onAddManualItem={addManualItem}
        {...changes}
      />,
    );
  draw();
  return { draw, addManualItem, keepPayment, removePayment, showNotification };
}

/** Time that passes as somebody looks at the page. */
const wait = (ms: number) => act(() => void vi.advanceTimersByTime(ms));
const passTime = () => vi.useFakeTimers({ toFake: ["Date", "setTimeout"] });

const press = (name: string) => act(async () => findButton(name).click());

test.each([
  { layaway: plan, typed: "", buttons: ["Pago Cuota"], type: "installment", note: "Pago cuota", amount: 50_000 },
  { layaway: plan, typed: "", buttons: ["Pago total"], type: "full", note: "Pago total", amount: 300_000 },
  { layaway: plan, typed: "200000", buttons: ["Guardar abono"], type: "installment", note: "Abono a cuotas" },
  { layaway: free, typed: "20000", buttons: ["Guardar abono"], type: "capital", note: "Abono libre" },
  {
    layaway: plan,
    typed: "60000",
    buttons: ["Guardar abono", "Abono a capital"],
    type: "capital",
    note: "Abono a capital",
  },
  {
    layaway: plan,
    typed: "60000",
    buttons: ["Guardar abono", "Abono a cuotas"],
    type: "installment",
    note: "Abono a cuotas",
  },
])("$buttons with '$typed' typed is taken as $note", async ({ layaway, typed, buttons, type, note, amount }) => {
  const { keepPayment } = open(layaway);
  if (typed && layaway === plan) await press("Abono diferente");
  if (typed) insert(find<HTMLInputElement>("article input"), typed);
  for (const button of buttons) await press(button);
  const payment = expect.objectContaining({ type, note, amount: amount ?? Number(typed), receivedBy: "Ana" });
  expect(keepPayment).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ payment }));
  if (typed) expect(find<HTMLInputElement>("article input").value).toBe("");
});

/** Finds the button for the next instalment of the first card, or of the second. */
function findInstallment(place: number): HTMLButtonElement {
  const buttons = [...document.querySelectorAll("button")].filter(({ textContent }) => textContent === "Pago Cuota");
  if (!buttons[place]) throw new Error(`There are ${buttons.length} instalments to pay`);
  return buttons[place];
}

test("a payment by transfer names the account that the till uses, and the next one is in cash again", async () => {
  passTime();
  const { keepPayment } = open(plan);
  await press("PagoEfectivo");
  await press("Transferencia");
  expect(findButton("PagoTransferenciaNequi")).toBeDefined();
  await press("Pago Cuota");
  wait(1_000);
  await press("Pago total");
  const [transfer, cash] = keepPayment.mock.calls.map(([{ payment }]) => payment);
  const account = { financeWalletId: "nequi", financeWalletName: "Nequi" };
  expect(transfer).toMatchObject({ amount: 50_000, paymentMethod: "Transferencia", ...account });
  expect(cash).toMatchObject({ paymentMethod: "Efectivo" });
  expect(cash).not.toHaveProperty("financeWalletId");
});

test("cash that a colleague took lies in their drawer, and the next payment in one's own again", async () => {
  passTime();
  const { keepPayment } = open(plan);
  await press("¿A qué caja entra?: A la caja de Ana");
  await press("A la caja de Bea");
  await press("Pago Cuota");
  wait(1_000);
  await press("Pago total");
  expect(keepPayment.mock.calls.map(([{ payment }]) => payment.shiftId)).toEqual(["of-bea", "of-ana"]);
});

test("whoever has no drawer goes on with the one that got the payment before, until its turn ends", async () => {
  const { draw, keepPayment } = open(plan, plan, plan);
  const none = { value: "", label: "No entra a una caja abierta" };
  const others = { ...cashDrawers, options: [...cashDrawers.options, none], own: "" };
  draw(1, { cashDrawers: others });
  const pay = (card: number) => act(async () => findInstallment(card).click());
  await press("¿A qué caja entra?: No entra a una caja abierta");
  await press("A la caja de Bea");
  await pay(0);
  await pay(1);
  draw(1, { cashDrawers: { ...others, options: [none] } });
  await pay(2);
  expect(keepPayment.mock.calls.map(([{ payment }]) => payment.shiftId)).toEqual(["of-bea", "of-bea", undefined]);
});

test("a double tap pays one instalment, also on a page that was opened in between, and the next customer's counts", async () => {
  passTime();
  const { draw, keepPayment } = open(plan, plan);
  const tap = (card: number) => act(async () => findInstallment(card).click());
  let finish = () => {};
  keepPayment.mockReturnValueOnce(new Promise<void>((resolve) => (finish = resolve)));
  await tap(0);
  draw(2);
  for (const card of [0, 1]) await tap(card);
  expect(keepPayment).toHaveBeenCalledOnce();
  await act(async () => finish());
  expect(keepPayment).toHaveBeenCalledTimes(2);
  for (const msLater of [144, 229]) {
    wait(msLater);
    for (const card of [0, 1]) await tap(card);
  }
  const [one, other] = keepPayment.mock.calls.map(([{ layaway }]) => layaway.id);
  expect([keepPayment.mock.calls.length, one === other]).toEqual([2, false]);
  wait(200);
  await tap(0);
  expect(keepPayment).toHaveBeenCalledTimes(3);
});

test.each([
  { paid: 200_000, says: "2 pendientes · $\u00a050.000 c/u" },
  { paid: 280_000, says: "1 pendiente · $\u00a020.000" },
])("after $paid the card says «$says»", ({ paid, says }) => {
  open({ ...plan, paidAmount: paid } as typeof plan);
  expect(find("article").textContent).toContain(says);
});

test("a payment is undone also while the next one is on its way", async () => {
  passTime();
  const { keepPayment, removePayment, showNotification } = open(free);
  await press("Pago total");
  const undo = showNotification.mock.lastCall?.[2];
  wait(1_000);
  let finishNext = () => {};
  keepPayment.mockReturnValueOnce(
    new Promise<void>((resolve) => {
      finishNext = resolve;
    }),
  );
  await press("Pago total");
  const undoing = undo.onClick();
  expect(removePayment).not.toHaveBeenCalled();
  await act(async () => finishNext());
  expect(await undoing).toBe(true);
  const { payment } = keepPayment.mock.calls[0]?.[0] ?? {};
  expect(removePayment).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ removedPayment: payment }));
});

test("whoever pays the whole pesos that the page shows has paid all of it", async () => {
  const { keepPayment } = open({ ...free, total: 3_999.6 });
  insert(find<HTMLInputElement>("article input"), "4000");
  await press("Guardar abono");
  const payment = expect.objectContaining({ amount: 3_999.6 });
  expect(keepPayment).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ payment }));
});

test("an amount above the balance isn't taken, and stays as it was typed", async () => {
  const { keepPayment, showNotification } = open(free);
  insert(find<HTMLInputElement>("article input"), "300001");
  await press("Guardar abono");
  expect(showNotification).toHaveBeenCalledWith("El abono no puede superar el saldo pendiente.", "error");
  expect(find<HTMLInputElement>("article input").value).toBe("300.001");
  expect(keepPayment).not.toHaveBeenCalled();
});

test("a payment for several credits is spread over them in one go, and undone in one", async () => {
  passTime();
  const { keepPayment, removePayment, showNotification } = open(
    { ...free, total: 3_000 },
    { ...free, total: 2_500 },
    { ...free, total: 9_000 },
  );
  const field = () => document.querySelectorAll<HTMLInputElement>("article input")[1] ?? expect.unreachable();
  insert(field(), "6000");
  await press("Guardar abono");
  expect(keepPayment.mock.calls.map(([{ payment }]) => payment.amount)).toEqual([3_000, 2_500, 500]);
  expect(field().value).toBe("");
  const [notice, , undo] = showNotification.mock.lastCall ?? [];
  expect(notice).toBe("Abono repartido: $\u00a06.000");
  await act(async () => expect(await undo.onClick()).toBe(true));
  expect(removePayment).toHaveBeenCalledTimes(3);
  expect(showNotification).toHaveBeenLastCalledWith("Abono deshecho.");
});

test("what couldn't be spread over several credits, or taken back from all of them, is named", async () => {
  passTime();
  vi.spyOn(console, "error").mockImplementation(() => {});
  const credits = [3_000, 2_500, 9_000].map((total) => ({ ...free, total }));
  const { keepPayment, removePayment, showNotification } = open(...credits);
  const field = () => find<HTMLInputElement>("article input");
  insert(field(), "6000");
  keepPayment.mockRejectedValueOnce(new Error("disk-full"));
  await press("Guardar abono");
  expect(showNotification).toHaveBeenCalledExactlyOnceWith("No se pudo registrar el abono", "error");
  expect(field().value).toBe("6.000");

  keepPayment.mockResolvedValueOnce(undefined).mockResolvedValueOnce(undefined);
  keepPayment.mockRejectedValueOnce(new Error("disk-full"));
  await press("Guardar abono");
  const [notice, type, undo] = showNotification.mock.lastCall ?? [];
  expect([notice, type]).toEqual(["Abono repartido: $\u00a05.500. Falta registrar $\u00a0500.", "warning"]);
  removePayment.mockResolvedValueOnce(undefined).mockRejectedValueOnce(new Error("disk-full"));
  await act(async () => expect(await undo.onClick()).toBe(false));
  const left = "Solo se deshizo una parte del abono. Siguen registrados $\u00a02.500.";
  expect(showNotification).toHaveBeenLastCalledWith(left, "error");
});

test("what somebody owes for all credits stands beside what is left of one, and a search says what it found", async () => {
  open(free, { ...free, total: 5_000 }, { ...free, customerName: "Luz" }, {
    ...free,
    status: "anulado",
  } as typeof free);
  await press("Buscar fiados");
  insert(find<HTMLInputElement>("section input"), "eva");
  expect(find("section [role=status]").textContent).toContain(
    "2 de 3 fiados del filtro actual. Por cobrar: $\u00a0305.000.",
  );
  await press("Eva");
  const dialog = find("[role=dialog]").textContent;
  expect(dialog).toContain("Saldo de este fiado: $\u00a0300.000");
  expect(dialog).toContain("Debe en total: $\u00a0305.000");
});

test("a shop without credits learns how to note what it was owed before, if it sells with a cart", async () => {
  const { draw, addManualItem } = open();
  expect(find("[data-quorvi-empty-place]").textContent).toContain("lo mismo en «Costo» y en «Venta»");
  await press("Registro manual");
  expect(addManualItem).toHaveBeenCalledOnce();
  draw(2, { onAddManualItem: undefined });
  expect(find("[data-quorvi-empty-place]").textContent).toBe("No hay fiados en este filtro.");
});
