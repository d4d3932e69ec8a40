import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { workAtOnce } from "../core/runtime/slices";
import { createFinanceReader } from "../finance/panel/financeReader";
import { readOpeningBalances, type StoreMoney, summarizeFinances } from "../finance/panel/summarizeFinances";
import { readKeptAvailable } from "../finance/panel/summaryFigures";
import { createTestPanel } from "../finance/panel/testing/financePanel";
import type { FinanceRecord } from "../finance/records/financeRecord";
import { buildYearCloseSheets } from "../finance/yearClose/exportYear";
import { buildLocalSummaries, type SummaryRules } from "../local-first/periodSummaries/summaryRebuild";
import { buildPaymentExpense, buildPurchaseExpense, getPurchaseFunds } from "./purchaseMoney";
import { normalizeSupplierPurchase } from "./purchases";

beforeEach(() => void vi.useFakeTimers({ toFake: ["Date"], now: new Date(2026, 4, 31, 12) }));
afterEach(() => void vi.useRealTimers());

const now = new Date(2026, 4, 4, 12).toISOString();
const payer = { profileId: "ana", profileNameSnapshot: "Ana" };
const supplier = { storeId: "s1", supplierId: "sol", supplierNameSnapshot: "El Sol" };

/** What happens in a store: amounts are in thousands. */
const buy = (total: number, day = now) => ({ bought: total * 1_000, day });
const sell = (price: number, cost: number, tip = 0) => {
  const items = [{ name: "Pan", price: price * 1_000, cost: cost * 1_000, quantity: 1 }];
  const sold = { items, total: (price + tip) * 1_000, tipAmount: tip * 1_000, paymentMethod: "Efectivo" };
  return { sold: { id: `sale-${price}-${cost}`, storeId: "s1", date: now, status: "completed", ...sold } };
};
const take = (type: "profit" | "capital", amount: number) => {
  return { taken: { id: `taken-${type}`, storeId: "s1", type, amount: amount * 1_000, date: now, walletId: "cash" } };
};
/** What was in the cash box before there was Quorvi. */
const have = (amount: number) => {
  const account = { type: "payment_wallet", movementType: "wallet_config", walletId: "cash" };
  return { had: { id: "had", storeId: "s1", ...account, openingBalance: amount * 1_000, date: now } };
};
type Event = ReturnType<typeof buy | typeof sell | typeof take | typeof have>;

/** Half of each purchase is paid at once, the rest later. */
function payFor(total: number, day: string, restaurantMode: boolean): FinanceRecord[] {
  const context = { now: day, restaurantMode };
  const purchase = normalizeSupplierPurchase({ ...supplier, id: "p1", total: total / 2 });
  const payment = { ...supplier, ...payer, id: "pay", payableId: "debt", purchaseId: "p1", notes: "" };
  const paid = { ...payment, amount: total / 2, createdAt: day, updatedAt: day };
  return [buildPurchaseExpense(purchase, payer, context), buildPaymentExpense(paid, context)];
}

function keepBooks(events: readonly Event[], restaurantMode: boolean) {
  const finances = events.flatMap((event): FinanceRecord[] => {
    if ("bought" in event) return payFor(event.bought, event.day, restaurantMode);
    if ("had" in event) return [event.had];
    return "taken" in event ? [event.taken] : [];
  });
  return { sales: events.flatMap((event) => ("sold" in event ? [event.sold] : [])), finances };
}

test.each([
  { paidOut: 28_000, from: undefined, paid: 28_000 },
  { paidOut: 50_000, from: undefined, paid: 28_000 },
  { paidOut: 20_000, from: "cash", paid: 20_000 },
])("a purchase of 28,000 takes out what is missing after $paidOut were paid before", ({ paidOut, from, paid }) => {
  const context = { now, restaurantMode: true, shiftId: "chicken" };
  const payouts = [{ id: "chicken", reason: "Pollo", amount: paidOut, date: now }];
  const purchase = normalizeSupplierPurchase({ ...supplier, id: "p1", total: 28_000 });
  const expense: FinanceRecord = buildPurchaseExpense(purchase, payer, { ...context, payouts });
  expect([expense.walletId, expense.amount, expense.drawerPaidAmount]).toEqual([from, 28_000, paid]);
  // The payout is used up or gone by now: the whole amount leaves the account.
  const late: FinanceRecord = buildPurchaseExpense(purchase, payer, context);
  expect([late.walletId, late.drawerPayoutId]).toEqual(["cash", undefined]);
});

test("what a café's cashier pays for milk leaves the turn, unless it had left the drawer before", () => {
  const purchase = normalizeSupplierPurchase({ ...supplier, id: "p1", total: 28_000 });
  const payouts = [{ id: "milk", reason: "Leche", amount: 28_000, date: now }];
  const context = { now, restaurantMode: true, payouts };
  const pay = (shiftId: string): FinanceRecord => buildPurchaseExpense(purchase, payer, { ...context, shiftId });
  expect([pay("of-rosa").shiftId, pay("milk").shiftId]).toEqual(["of-rosa", undefined]);
});

const closedAt = new Date(2025, 11, 28).toISOString();
const rules: SummaryRules = {
  dedupeByOrderNumber: (records) => [...records],
  summarizeCashOnDeliveryWallets: () => ({}),
  sumFinances: (records) => summarizeFinances(records as unknown as StoreMoney, closedAt),
  getStockValue: () => 0,
  closedAt,
};
/** As a device goes on with its totals: record by record, and only the opening balances all at once. */
// biome-ignore lint/correctness/useYield: there is nothing to wait for
const sumOpeningsAlone: SummaryRules["sumFinances"] = function* ({ finances }) {
  return { openingBalances: readOpeningBalances(finances as unknown as FinanceRecord[], closedAt) };
};

/** The order of a closed year stays in the books, and says nothing any more. */
const orders = [{ ...sell(900, 400).sold, paymentStatus: "paid", date: new Date(2025, 11, 20).toISOString() }];
const afterClosing = new Date(2025, 11, 30).toISOString();

/** What the owner can take out by a sum on paper: of the profit, of the capital, and for the next purchase. */
test.each<[store: string, what: string, events: Event[], available: [profit: number, capital: number, funds: number]]>([
  ["shop", "goods come back with their sale", [buy(60), sell(100, 60)], [40, 0, 0]],
  ["shop", "more was bought than sold", [buy(90), sell(100, 60)], [40, -30, -30]],
  ["restaurant", "dishes don't tell what they cost", [buy(60), sell(100, 0)], [40, 0, 40]],
  ["restaurant", "dishes tell what they cost", [buy(60), sell(100, 60)], [40, 0, 40]],
  ["restaurant", "nothing is sold yet", [buy(60)], [-60, 0, -60]],
  ["restaurant", "the pantry is still full", [buy(90), sell(100, 60)], [10, 0, 10]],
  ["restaurant", "the pantry was full before", [sell(100, 60), buy(20)], [40, 40, 80]],
  ["restaurant", "guests left tips", [sell(100, 60, 10), buy(90)], [10, 10, 10]],
  ["restaurant", "the staff has got its tips", [sell(100, 60, 10), take("capital", 10), buy(60)], [40, 0, 40]],
  ["restaurant", "the owner has taken some profit", [buy(60), sell(100, 60), take("profit", 30)], [10, 0, 10]],
  [
    "shop",
    "an old debt is paid from what was there before",
    [have(950), take("capital", 150), sell(100, 60)],
    [40, 860, 860],
  ],
  ["restaurant", "there was money before", [have(950), buy(60), sell(100, 0)], [40, 950, 990]],
  [
    "restaurant",
    "an old debt is paid from it",
    [have(950), take("capital", 150), buy(60), sell(100, 60)],
    [40, 800, 840],
  ],
  [
    "restaurant",
    "the staff has got its tips too",
    [have(950), sell(100, 60, 10), take("capital", 160), buy(60)],
    [40, 800, 840],
  ],
  ["restaurant", "it was bought in December and sold in May", [buy(60, afterClosing), sell(100, 60)], [40, 0, 40]],
])("%s: %s, and page, kept totals and workbook agree", (store, _, events, [profit, capital, funds]) => {
  const restaurantMode = store === "restaurant";
  const { sales, finances } = keepBooks(events, restaurantMode);
  const expected = { profit: profit * 1_000, capital: capital * 1_000 };
  const records = { storeSales: sales, storeOrders: orders, storeFinances: finances, activeInventory: [] };
  const request = { ...records, countryCode: "CO", autoDiscount99Envios: true, closedAt };
  const page = workAtOnce(createFinanceReader().read(request));
  expect({ profit: page.availableProfit, capital: page.availableCapital }).toEqual(expected);

  for (const sumFinances of [rules.sumFinances, sumOpeningsAlone]) {
    const sources = { sales, orders, finances, inventory: [] };
    const summaries = workAtOnce(buildLocalSummaries("s1", sources, { ...rules, sumFinances }));
    const kept = readKeptAvailable(summaries.find(({ key }) => key === "s1:finance:year:2026") ?? null);
    expect(kept).toMatchObject(expected);
    expect(getPurchaseFunds(kept, restaurantMode)).toBe(funds * 1_000);
  }

  const { settings } = createTestPanel({ settings: { restaurantMode, financesClosedAt: closedAt } }).panel.shell;
  const [summary] = buildYearCloseSheets({ source: "", sales, orders, finances, inventory: [] }, settings);
  const read = (concept: string) => Number(summary?.rows.find(({ Concepto }) => Concepto === concept)?.Monto ?? 0);
  expect(read("Saldo operativo de ganancias")).toBe(expected.profit);
  const before = events.reduce((sum, event) => sum + ("had" in event ? event.had.openingBalance : 0), 0);
  expect(read("Saldo operativo de capital")).toBe(expected.capital - before);
  const earned = read("Ganancia estimada") - read("Retiros de ganancias");
  expect(earned + read("Compras pagadas con capital")).toBe(expected.profit);
});
