import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { formatMoney } from "../../../core/rules/money";
import { BackLayerProvider, useBackLayerContext } from "../../../ui/backLayer/BackLayerProvider";
import { click, find, findButton, insert, listFaults, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { createWalletLedger, type WalletMovement } from "../../wallets/walletMovements";
import { saveCapitalWithdrawalReasons } from "../../withdrawalReasons";
import { createTestPanel } from "../testing/financePanel";
import FinanceDialogs from "./FinanceDialogs";

vi.mock("../../../ui/useIsWideScreen", () => ({
  useIsWideScreen: () => false,
  useIsRoomyScreen: () => false,
}));

const show = prepareTestPage();
beforeEach(() => localStorage.clear());

const findField = (label: string) => {
  const named = [...document.querySelectorAll("label")].find(({ textContent }) => textContent?.startsWith(label));
  return named?.querySelector("input") ?? find<HTMLInputElement>(`input[aria-label="${label}"]`);
};
const readDialog = () => find("[role=dialog]").textContent;

test("two taps withdraw once, and until it is written the form can't be left", async () => {
  const { panel, actions } = createTestPanel({ windows: { withdrawalForm: "profit" } });
  let finish = (_: { id: string }) => {};
  actions.onPersistFinance.mockReturnValue(new Promise((resolve) => (finish = resolve)));
  show(<FinanceDialogs panel={panel} />);
  expect(readDialog()).toContain(`Efectivo · ${formatMoney(150_000)}`);
  insert(findField("Monto"), "5000");
  act(() => {
    findButton("Confirmar").click();
    findButton("Confirmar").click();
  });
  expect(document.querySelector("[aria-label=Cerrar]")).toBeNull();
  click(findButton("Cancelar"));
  expect([actions.onPersistFinance.mock.calls.length, panel.show.mock.calls]).toEqual([1, []]);
  await act(async () => finish({ id: "f1" }));
  expect(panel.show).toHaveBeenCalledExactlyOnceWith({ withdrawalForm: null });
});

test.each([{ withdrawals: "profit" }, { cashOnDelivery: "history" }] as const)(
  "while the records are read, the history of %o calls nothing empty",
  (windows) => {
    const { panel } = createTestPanel({ windows, figures: { known: "totals" } });
    show(<FinanceDialogs panel={panel} />);
    expect(readDialog()).toMatch(/Cargando (retiros|movimientos)/);
    expect(readDialog()).not.toContain("No hay");
  },
);

const NO_AMOUNT = "Escribe un valor mayor que cero.";

test.each([
  { windows: { withdrawalForm: "profit" }, faults: [NO_AMOUNT], notice: "Monto inválido" },
  {
    windows: { walletMovement: { walletId: "", direction: "debit" } },
    faults: [NO_AMOUNT],
    notice: "Ingresa un valor válido.",
  },
  { windows: { walletAccount: "new" }, faults: ["Completa este dato."], notice: "Ponle un nombre a la cuenta." },
  { windows: { cashOnDeliveryForm: "withdrawal" }, faults: [NO_AMOUNT], notice: "Ingresa un valor de retiro válido." },
  { windows: { deliveryForm: "withdrawal" }, faults: [NO_AMOUNT], notice: "Ingresa un valor de retiro válido." },
] as const)("sent empty, $windows says $faults at its field, and $notice", async ({ windows, faults, notice }) => {
  const { panel, actions } = createTestPanel({ windows });
  show(<FinanceDialogs panel={panel} />);
  await act(async () => find("button[type=submit]").click());
  expect(listFaults()).toEqual(faults);
  expect(document.activeElement?.getAttribute("aria-invalid")).toBe("true");
  expect(actions.showNotification.mock.calls).toEqual([[notice, "error"]]);
});

test("more than there is can't be taken, which the field says too", async () => {
  const { panel, actions } = createTestPanel({ windows: { withdrawalForm: "profit" } });
  show(<FinanceDialogs panel={panel} />);
  insert(findField("Monto"), "80001");
  await act(async () => find("button[type=submit]").click());
  expect(listFaults()).toEqual([`Hay ${formatMoney(80_000)}.`]);
  expect(actions.showNotification.mock.calls).toEqual([["No tienes suficiente ganancia disponible", "error"]]);
});

test.each([
  { windows: { withdrawalForm: "profit" }, line: "De la caja de Ana" },
  { windows: { deliveryForm: "withdrawal" }, line: "De la caja de Ana" },
  { windows: { cashOnDeliveryForm: "withdrawal" }, line: "A la caja de Ana" },
  { windows: { walletMovement: { walletId: "cash", direction: "debit" } }, line: "De la caja de Ana" },
  { windows: { walletMovement: { walletId: "cash", direction: "credit" } }, line: "A la caja de Ana" },
] as const)("cash that moves in $windows notes its drawer: $line", async ({ windows, line }) => {
  const wallets = createTestPanel().panel.figures.paymentWallets;
  for (const wallet of "walletMovement" in windows ? wallets.slice(0, 1) : wallets) {
    const figures = { defaultPaymentWallet: wallet, paymentWallets: [wallet] };
    const { panel, readSaved } = createTestPanel({ windows, figures });
    panel.shell.data.drawers = [{ shiftId: "turn", name: "Ana", isOwn: true, cash: 5_000 }];
    // Each account has a window of its own.
    show(<FinanceDialogs key={wallet.id} panel={panel} />);
    insert(find("input[inputmode]"), "5000");
    const isCash = wallet.id === "cash";
    expect(readDialog()?.includes(line)).toBe(isCash);
    await act(async () => find("button[type=submit]").click());
    expect(readSaved()?.shiftId).toBe(isCash ? "turn" : undefined);
  }
});

test("what somebody takes home after the count wasn't missing in it, and what they took before was", () => {
  const { panel } = createTestPanel({ windows: { withdrawalForm: "profit" } });
  panel.shell.data.drawers = [{ shiftId: "turn", name: "Ana", isOwn: false, isCounted: true, difference: -5_000 }];
  show(<FinanceDialogs panel={panel} />);
  const drawers = ["", "5000", "50000"].map((amount) => {
    insert(findField("Monto"), amount);
    return readDialog()?.includes("No sale de una caja abierta");
  });
  expect(drawers).toEqual([false, true, false]);
});

test("of cash there is only what was in it at first, and the form says that it is cash", () => {
  const [cash] = createTestPanel().panel.figures.paymentWallets;
  show(<FinanceDialogs panel={createTestPanel({ windows: { walletAccount: cash ?? "new" } }).panel} />);
  expect(readDialog()).toMatch(/^Configurar efectivo/);
  expect([...document.querySelectorAll("label")].map(({ textContent }) => textContent)).toEqual(["Saldo inicial"]);
});

test("money that was there before Quorvi is entered as what was in the account at first, once", () => {
  const { panel } = createTestPanel({ windows: { walletMovement: { walletId: "cash", direction: "credit" } } });
  show(<FinanceDialogs panel={panel} />);
  insert(find("input[inputmode]"), "80000");
  click(findButton("¿Ya estaba antes de usar Quorvi? Saldo inicial"));
  const walletAccount = expect.objectContaining({ id: "cash", openingBalance: 80_000 });
  expect(panel.show).toHaveBeenCalledWith({ walletMovement: null, walletAccount });

  panel.figures.paymentWallets = panel.figures.paymentWallets.map((wallet) => ({ ...wallet, openingBalance: 80_000 }));
  show(<FinanceDialogs panel={{ ...panel }} />);
  expect(readDialog()).not.toContain("antes de usar Quorvi");
});

const sale = { id: "v1", orderNumber: "QV-7", items: [] };

/** Lists the open windows in the order in which "back" closes them. */
function OpenLayers() {
  const layers = useBackLayerContext()?.getOpenLayers() ?? [];
  return <output>{layers.map(({ id }) => id).join(" ")}</output>;
}

test.each([
  { windows: { withdrawals: "capital", withdrawalForm: "capital" }, first: "finance:withdraw" },
  { windows: { salesHistory: { kind: "month", offset: 0 }, saleDetail: sale }, first: "finance:sale-detail" },
  { windows: { delivery: "history", saleDetail: sale }, first: "finance:sale-detail" },
] as const)("«back» closes $first first: it lies over the other window", ({ windows, first }) => {
  const { panel } = createTestPanel({ windows });
  const drawPage = () =>
    show(
      <BackLayerProvider>
        <FinanceDialogs panel={panel} />
        <OpenLayers />
      </BackLayerProvider>,
    );
  drawPage();
  // The second drawing shows what the first one has opened.
  drawPage();
  expect(find("output").textContent).toMatch(new RegExp(`^${first} finance:[a-z-]+$`));
});

test("for capital a kept reason can be tapped, and a new one kept; for profit neither", () => {
  saveCapitalWithdrawalReasons("store", ["Arriendo", "Luz"]);
  const { panel } = createTestPanel({ windows: { withdrawalForm: "capital" } });
  show(<FinanceDialogs panel={panel} />);
  insert(findField("Motivo"), "arr");
  expect(readDialog()).not.toContain("Luz");
  click(findButton("Arriendo"));
  expect(findField("Motivo").value).toBe("Arriendo");
  click(find("[role=switch]"));
  expect(readDialog()).toContain("Se guardará este motivo como recurrente");
  click(findButton("Ganancia"));
  expect(document.querySelector("[role=switch]")).toBeNull();
  click(findButton("Capital"));
  expect(find<HTMLInputElement>("[role=switch]").checked).toBe(false);
});

test("a cashier only takes money out of an account", () => {
  const { panel } = createTestPanel({
    settings: { canRegisterWalletIncome: false },
    windows: { walletMovement: { walletId: "cash", direction: "debit" } },
  });
  show(<FinanceDialogs panel={panel} />);
  expect(findButton("Ingresar").disabled).toBe(true);
  expect(readDialog()).toContain("Los ingresos solo están disponibles para administradores.");
  expect(readDialog()).toContain("Saldo: $\u00a0150.000");
});

test("the payment of a debt is undone in the debt, and among the withdrawals only once that is deleted", () => {
  const taken = { type: "capital", amount: 5_000, date: new Date().toISOString() };
  const { panel } = createTestPanel({
    figures: {
      financeMovements: [
        { ...taken, id: "rent" },
        { ...taken, id: "payment", debtId: "bank" },
        { ...taken, id: "left", debtId: "deleted", isDebtGone: true },
      ],
    },
    windows: { withdrawals: "capital" },
  });
  show(<FinanceDialogs panel={panel} />);
  expect(document.querySelectorAll("[aria-label='Borrar retiro']")).toHaveLength(2);
  click(findButton("Se deshace en la deuda"));
  expect(panel.show).toHaveBeenCalledWith({ withdrawals: null, debts: true });
});

test("the setting of the discount stays in sight until it is saved", async () => {
  const { panel, actions } = createTestPanel({ windows: { cashOnDeliveryForm: "settings" } });
  let finish = (_: boolean) => {};
  actions.onCashOnDeliveryAutoDiscountChange.mockReturnValue(new Promise((resolve) => (finish = resolve)));
  show(<FinanceDialogs panel={panel} />);
  click(find("[role=switch]"));
  click(findButton("Cerrar"));
  expect([find<HTMLInputElement>("[role=switch]").disabled, panel.show.mock.calls]).toEqual([true, []]);
  await act(async () => finish(false));
  click(findButton("Cerrar"));
  expect(panel.show).toHaveBeenCalledWith({ cashOnDeliveryForm: null });
});

test("a history says an order's number once, and nothing where there is none", () => {
  const collected: WalletMovement = {
    id: "a",
    sourceKey: "a",
    sourceType: "order_delivery",
    direction: "credit",
    amount: 80_000,
    date: new Date().toISOString(),
    title: "Pedido contra entrega",
    detail: "Eva",
    persisted: false,
    orderNumber: "QV-7",
  };
  const movements = [
    collected,
    { ...collected, id: "b", orderNumber: "Pedido", detail: "Juan" },
    { ...collected, id: "c", orderNumber: "QV-8", detail: "QV-8", direction: "debit" as const },
  ];
  const { panel } = createTestPanel({
    figures: { cashOnDeliveryWallet: createWalletLedger(movements, () => movements) },
    windows: { cashOnDelivery: "history" },
  });
  show(<FinanceDialogs panel={panel} />);
  const lines = [...document.querySelectorAll("li")].map((line) => line.textContent);
  expect(lines[0]).toContain("QV-7 · Eva");
  expect(lines[0]).toContain("+$\u00a080.000");
  expect(lines[1]).toContain("entregaJuan");
  expect(lines[2]?.match(/QV-8/g)).toHaveLength(1);
  expect(readDialog()).toContain("Ingresos$\u00a0160.000");
});
