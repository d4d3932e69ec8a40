import { expect, test } from "vitest";
import {
  type CreditTab,
  createCreditReader,
  createDayFilter,
  getShownLayaway,
  listCredits,
  listCustomerDebts,
  listCustomerOrderHistory,
  openLayawayOrderDetail,
} from "./creditList";
import { buildLayawayPaymentRows } from "./paymentRows";

const TODAY = "2026-03-05";
const layaways = [
  { id: "late", total: 90, reminderDates: ["2026-03-01"], customerId: "ana", items: [{ barcode: "770123" }] },
  { id: "open", total: 90, orderId: "o1", customerName: "Eva", createdAt: "2026-02-10T12:00:00" },
  { id: "cart", total: 0, status: "con_saldo", createdAt: "2026-01-10T12:00:00" },
  { id: "paid", total: 90, status: "Pagado", paidAmount: 90 },
  { id: "void", total: 90, status: "anulado", remainingBalance: 90 },
  { id: "void-paid", total: 90, status: "anulado", remainingBalance: 0 },
];
const orders = [
  { id: "o1", status: "anulado", invoiceNumber: "FV-77", customerName: "Eva", items: [{ name: "Café" }] },
  { id: "o2", sourceId: "late", status: "delivered", createdAt: "2026-02-20T12:00:00" },
];
const reader = createCreditReader();
const lists = { layaways, orders, activeCustomers: [{ id: "ana", name: "Ana Ruiz" }] };
const entries = reader.read(lists);
const getIds = (found: typeof entries) => found.map(({ layaway }) => layaway.id);

test.each<{ tab: CreditTab; ids: string[] }>([
  { tab: "active", ids: ["late", "cart"] },
  { tab: "paid", ids: ["paid"] },
  { tab: "all", ids: ["late", "open", "cart", "void", "paid", "void-paid"] },
])("among $tab are $ids", ({ tab, ids }) => {
  expect(getIds(listCredits(entries, tab, TODAY))).toEqual(ids);
});

test.each([
  { text: "ruiz", ids: ["late"] },
  { text: "770123", ids: ["late"] },
  { text: "fv 77", ids: ["open"] },
])("'$text' finds $ids", ({ text, ids }) => {
  expect(getIds(reader.search(entries, text))).toEqual(ids);
});

test.each([
  { start: "", end: "2026-02-20", ids: ["late"] },
  { start: "2026-02-15", end: "2026-01-05", ids: ["open", "cart"] },
  { start: "", end: "", ids: getIds(entries) },
])("from '$start' to '$end' there are $ids", ({ ids, ...range }) => {
  expect(getIds(entries.filter(createDayFilter(range)))).toEqual(ids);
});

test("credit goes with its order, which stays the same until something changes", () => {
  const [late, open] = entries;
  expect(late?.order?.id).toBe("o2");
  expect(open && getShownLayaway(open).status).toBe("canceled");
  expect(open && openLayawayOrderDetail(open)).toMatchObject({ id: "o1", items: [{ name: "Café" }], total: 90 });
  expect(listCustomerOrderHistory({ id: "open", customerName: "Eva" }, orders)).toEqual([orders[0]]);
  expect(reader.read({ ...lists, orders: [...orders] })[0]).toBe(late);
});

test("a customer's oldest debt comes first, and what is paid or void is none", () => {
  const credit = (id: string, createdAt: string, status = "con_saldo") => {
    return { id, createdAt, status, customerId: "eva", total: 50 };
  };
  const layaways = [
    credit("new", "2026-03-02"),
    credit("old", "2026-02-02"),
    credit("paid", "2026-01-02", "paid"),
    credit("void", "2026-01-03", "canceled"),
    { ...credit("of-luz", "2026-01-04"), customerId: "luz" },
  ];
  const all = createCreditReader().read({ layaways, orders: [], activeCustomers: [] });
  expect(listCustomerDebts({ layaway: credit("new", "") }, all).map(({ id }) => id)).toEqual(["old", "new"]);
});

test("the days of what is still to be paid follow those that were paid", () => {
  const plan = { total: 180, remainingBalance: 130, installmentValue: 50, installments: 4 };
  const reminderDates = ["2026-05-01", "2026-03-01", "2026-04-01", "2026-06-01"];
  const payments = [{ amount: 50, type: "installment", date: TODAY }];
  const rows = buildLayawayPaymentRows({ id: "c", ...plan, reminderDates, payments });
  expect(rows.map(({ label, amount, date }) => [label, amount, date])).toEqual([
    ["Abono 1", 50, TODAY],
    ["Pago pendiente 1", 50, "2026-04-01"],
    ["Pago pendiente 2", 50, "2026-05-01"],
    ["Pago pendiente 3", 30, "2026-06-01"],
  ]);
  expect(buildLayawayPaymentRows({ id: "c", total: 180 })).toEqual([]);
});
