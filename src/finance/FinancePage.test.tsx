import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import type { LocalPeriodSummary } from "../local-first/periodSummaries/periodSummary";
import { click, find, findButton, prepareTestPage } from "../ui/controls/testing/testPage";
import { FinancePage } from "./FinancePage";
import type { FinanceShell } from "./panel/financePanel";
import { createFinanceReader } from "./panel/financeReader";
import { createTestPanel } from "./panel/testing/financePanel";

vi.mock("../core/backend/backendAuth", () => ({ backendAuth: {} }));
vi.mock("../ui/useIsWideScreen", () => ({
  useIsWideScreen: () => false,
  useIsRoomyScreen: () => false,
  useIsVastScreen: () => false,
}));
vi.mock("./exports/RestaurantAccounting", () => ({ default: () => null }));
// Runs sliced work at once: these tests have no idle moments.
vi.mock("../core/runtime/slices", async (load) => {
  const slices = await load<typeof import("../core/runtime/slices")>();
  const workInSlices: typeof slices.workInSlices = (work, onDone) => {
    onDone?.(slices.workAtOnce(work));
    return () => {};
  };
  return { ...slices, workInSlices };
});

const render = prepareTestPage();
beforeEach(() => localStorage.clear());

const cake = { storeId: "store", orderNumber: "QV-1", paymentMethod: "Efectivo", status: "completed", total: 50_000 };
const items = [{ name: "Torta", price: 50_000, cost: 20_000, quantity: 1 }];
const lastYear = new Date(new Date().getFullYear() - 1, 5, 15).toISOString();
const storeSales = [
  { ...cake, id: "s1", items, date: new Date().toISOString(), tableNumber: 4 },
  { ...cake, id: "s2", items, date: lastYear, orderNumber: "QV-2" },
];

interface Opening {
  data?: Partial<FinanceShell["data"]>;
  settings?: Partial<FinanceShell["settings"]>;
  actions?: Partial<FinanceShell["actions"]>;
  restoreSaleDetail?: { id: string };
}

function openPage({ data, settings, actions, restoreSaleDetail }: Opening = {}) {
  const { shell } = createTestPanel({ settings }).panel;
  const requests = {
    restoreSaleDetail: restoreSaleDetail ?? null,
    onRestoreSaleDetailConsumed: vi.fn(),
    openDebtManagerSignal: 0,
    onDebtManagerSignalConsumed() {},
  };
  const changed = {
    ...shell,
    data: { ...shell.data, storeSales, ...data },
    actions: { ...shell.actions, ...actions },
  };
  render(<FinancePage shell={changed} reader={createFinanceReader()} requests={requests} />);
  return requests;
}

const readPart = (name: string) => find(`section[aria-label="${name}"]`).textContent?.replaceAll("\u00a0", " ");

test("what was earned in years can be taken out, and lies in the accounts; a year's profit is that year's", () => {
  localStorage.setItem("quorvi-finance-profit-period-view", "año");
  openPage();
  expect(readPart("Ganancias disponibles")).toContain("Total:$ 100.000");
  expect(readPart("Ganancias disponibles")).toContain("$ 60.000");
  expect(readPart("Total en cuentas")).not.toContain("Diferencia");
  expect(readPart("Ganancias")).toContain("Ganancias del mes");

  click(find('section[aria-label="Ganancias"] [role="radio"]:last-child'));
  expect(readPart("Ganancias")).toContain("Año en curso$ 30.000");
  expect(findButton("Volver a año siguiente").disabled).toBe(true);
  click(findButton("Año anterior"));
  click(findButton("Año anterior"));
  click(findButton("Volver a año siguiente"));
  expect(readPart("Ganancias")).toContain(`Año ${new Date().getFullYear() - 1}$ 30.000`);
  expect(localStorage.getItem("quorvi-finance-profit-period-view")).toBe("year");
});

test("what customers still owe is told below the figures that leave it out", () => {
  const owed = {
    ...cake,
    id: "o1",
    items,
    paymentMethod: "Fiado",
    status: "con_saldo",
    layawayRemainingBalance: 50_000,
  };
  openPage({ data: { storeOrders: [{ ...owed, date: new Date().toISOString() }] } });
  const say = (amount: string) => `$ ${amount} en fiados. Cuentan cuando se pagan del todo.`;
  expect(readPart("Ventas")).toContain(`$ 50.000Sin contar: ${say("50.000")}`);
  expect(readPart("Ganancias")).toContain(`$ 30.000Sin contar: ${say("30.000")}`);
  click(findButton("Mes anterior"));
  expect(readPart("Ganancias")).not.toContain("Sin contar");
});

const fromDrawer = { type: "payment_wallet", movementType: "wallet_withdrawal", walletId: "cash" };
const fromCarrier = { financeScope: "cash_on_delivery_wallet", movementType: "withdrawal", direction: "debit" };
const purchase = { id: "f1", type: "expense", amount: 9_000 };

test.each([
  { what: "an older purchase", storeFinances: [purchase], said: "$ 9.000Salidas sin cuenta+$ 9.000" },
  {
    what: "an older purchase of which a part was taken out of the account",
    storeFinances: [purchase, { ...fromDrawer, id: "f2", amount: 4_000 }],
    said: "$ 5.000Ingresos y retiros manuales-$ 4.000Salidas sin cuenta+$ 9.000",
  },
  {
    what: "what a carrier has handed over",
    storeFinances: [{ ...fromCarrier, id: "f1", amount: 9_000 }],
    said: "$ 9.000Entradas sin cuenta-$ 9.000",
  },
])("a difference in the accounts is explained by $what", ({ storeFinances, said }) => {
  openPage({ data: { storeFinances } });
  expect(readPart("Total en cuentas")).toContain(`Diferencia ${said}Domicilios`);
});

test("a restaurant sees how its guests were served, and no carrier's money", () => {
  openPage({ settings: { restaurantMode: true } });
  expect(readPart("Ingresos por canal")).toContain("A mesa 1$ 50.0001 cuenta cobrada");
  expect(document.body.textContent).not.toMatch(/Cuentas abiertas|Saldo contra entrega/);
  openPage({ settings: { restaurantMode: true }, actions: { onOpenRestaurantAccounts: vi.fn() } });
  findButton("Cuentas abiertas");
});

test("whoever has a restaurant's page open at midnight finds the new day without the old one's sales", () => {
  vi.useFakeTimers({ now: new Date(2026, 2, 5, 23, 50), toFake: ["Date"] });
  localStorage.setItem("quorvi-finance-profit-period-view", "day");
  const evening = {
    data: { storeSales: [{ ...cake, id: "s3", items, date: new Date().toISOString() }] },
    settings: { restaurantMode: true },
  };
  openPage(evening);
  expect(readPart("Cobros del período")).toContain("Cuentas cobradas1");
  vi.setSystemTime(new Date(2026, 2, 6, 0, 10));
  openPage(evening);
  expect(readPart("Cobros del período")).toContain("Cuentas cobradas0");
});

test.each([
  { holds: "goods alone", componentGroup: false, note: "Costo total del stock actual." },
  { holds: "components", componentGroup: true, note: "Costo total del stock actual. Sin contar componentes." },
])("the capital in stock names what it leaves out: $holds", ({ componentGroup, note }) => {
  openPage({
    data: { activeInventory: [{ id: "food", name: "Concentrado", stock: 2, cost: 35_000, componentGroup }] },
  });
  expect(readPart("Capital actual en inventario")?.endsWith(note)).toBe(true);
});

test("while the records are read a summary knows the totals, and nobody takes what isn't known for nothing", () => {
  const summarize = (data: object) => ({ data }) as LocalPeriodSummary;
  const summaries = {
    financeYear: summarize({ availableProfit: 54_000, availableCapital: 9_000, inventoryCapital: 70_000 }),
    salesMonth: summarize({ countedRevenue: 30_000, countedProfit: 20_000 }),
    ordersMonth: summarize({ countedRevenue: 5_000, countedProfit: 3_000 }),
  };
  openPage({ data: { areRecordsReady: false, summaries } });
  expect(readPart("Ganancias disponibles")).toContain("$ 54.000");
  expect(readPart("Ganancias")).toContain("$ 23.000");
  expect(readPart("Ventas")).toContain("$ 35.000");
  click(find('section[aria-label="Ganancias"] [role="radio"]'));
  expect(readPart("Ganancias")).toContain("Hoy…");
  expect(document.querySelector('section[aria-label="Total en cuentas"]')).toBeNull();
  expect(find<HTMLButtonElement>('section[aria-label="Ganancias disponibles"] > button').disabled).toBe(true);
  expect(readPart("Capital actual en inventario")).toContain("$ 70.000");
  // The first sales of a new store: nobody has counted its stock yet.
  openPage({ data: { areRecordsReady: false, summaries: { ...summaries, financeYear: summarize({}) } } });
  expect(readPart("Capital actual en inventario")).toContain("…");
  openPage({ data: { areRecordsReady: false, isAddingUp: true } });
  expect(document.querySelector("p[role=status]")?.textContent).toBe(
    "Quorvi aún está sumando las ventas de la tienda.",
  );
  expect(readPart("Ganancias disponibles")).toContain("…");
  openPage({ data: { lacksRecords: true } });
  expect(document.body.textContent).toContain("las cifras están incompletas");
});

test("whoever comes back from a customer finds the sale open, over the history", async () => {
  const sale = { ...cake, id: "s1", items, customerName: "Marta Rincón" };
  const { onRestoreSaleDetailConsumed } = openPage({ restoreSaleDetail: sale });
  await act(() => vi.dynamicImportSettled());
  const titles = [...document.querySelectorAll("[role=dialog]")].map((dialog) => dialog.textContent);
  expect(titles).toHaveLength(2);
  expect(titles.at(-1)).toContain("Marta Rincón");
  expect(onRestoreSaleDetailConsumed).toHaveBeenCalled();
});
