import { expect, test } from "vitest";
import type { StoreRow } from "../../core/rules/storeRow";
import { noteCashChange } from "../../sales/records/cashChanges";
import { getTurnCash } from "./turnCash";

const turn = { id: "t1", baseAmount: 50_000 };
const cashSale = (id: string, total: number, more = {}) => ({
  id,
  shiftId: "t1",
  paymentMethod: "Efectivo",
  total,
  ...more,
});

test("the drawer holds its base, the cash of the turn's own sales that weren't voided, and what the shop's payments have left", () => {
  const paymentBreakdown = [
    { method: "Efectivo", baseAmount: 30_000 },
    { method: "Tarjeta", baseAmount: 20_000 },
  ];
  const sales = [
    cashSale("1", 12_000),
    cashSale("2", 9_000, { paymentMethod: "Tarjeta" }),
    cashSale("3", 50_000, { paymentMethod: "Mixto", paymentBreakdown }),
    cashSale("4", 7_000, { status: "canceled" }),
    cashSale("5", 8_000, { shiftId: "general" }),
  ];
  const storeFinances = [
    { id: "supplier", type: "expense", walletId: "cash", amount: 24_000, shiftId: "t1" },
    { id: "by transfer", type: "expense", walletId: "nequi", amount: 500_000, shiftId: "t1" },
    { id: "out of no drawer", type: "expense", walletId: "cash", amount: 300_000 },
    {
      id: "change",
      type: "payment_wallet",
      movementType: "wallet_deposit",
      walletId: "cash",
      amount: 10_000,
      shiftId: "t1",
    },
  ];
  const income = { cashSales: 42_000, cashAdvances: 0, otherAdvances: 0, cashRefunds: 0, otherSales: 29_000 };
  expect(
    getTurnCash(turn, { storeSales: sales, allSales: [], orders: [], layaways: [], storeFinances, shifts: [] }),
  ).toEqual({ ...income, paidIn: 10_000, paidOut: 24_000, expectedCash: 78_000 });
});

test("what is paid in cash for a cake lies in the drawer of the turn that took it, until the cake is cancelled", () => {
  const cake = {
    id: "cake",
    paymentMethod: "Efectivo",
    total: 100_000,
    paidAmount: 100_000,
    advanceShiftId: "t1",
    madeToOrderDownPayment: {
      enabled: true,
      amount: 30_000,
      payments: [
        { id: "p1", amount: 20_000, shiftId: "t2" },
        { id: "p2", amount: 10_000 },
      ],
      paidAmount: 100_000,
      balancePaidAt: "2026-03-05T10:00:00.000Z",
      balanceShiftId: "t2",
    },
  };
  const byTransfer = { ...cake, id: "by-transfer", paymentMethod: "Transferencia" };
  const count = (id: string, orders: StoreRow[]) =>
    getTurnCash({ id }, { storeSales: [], allSales: [], orders, layaways: [], storeFinances: [], shifts: [] })
      .expectedCash;
  expect(count("t1", [cake, byTransfer])).toBe(30_000);
  expect(count("t2", [cake, byTransfer])).toBe(60_000);
  expect(count("t1", [{ ...cake, status: "canceled" }, byTransfer])).toBe(0);

  // Each payment that says so went elsewhere than the advance.
  const transfer = { paymentMethod: "Transferencia", financeWalletId: "bank" };
  const { payments, ...advance } = cake.madeToOrderDownPayment;
  const paidOff = { ...advance, payments: payments.slice(0, 1), balancePayment: transfer };
  expect(count("t2", [{ ...cake, madeToOrderDownPayment: paidOff }])).toBe(20_000);
  const partly = { ...advance, payments: payments.map((payment) => ({ ...payment, ...transfer })) };
  expect(count("t2", [{ ...cake, madeToOrderDownPayment: partly }])).toBe(40_000);
  const inCash = { ...advance, balancePayment: { paymentMethod: "Efectivo" } };
  expect(count("t2", [{ ...byTransfer, madeToOrderDownPayment: inCash }])).toBe(70_000);
});

test("what is paid in cash on store credit lies in the drawer of the turn that took it, until the credit is cancelled", () => {
  const credit = {
    id: "credit",
    orderId: "order",
    status: "paid",
    total: 100_000,
    paidAmount: 100_000,
    payments: [
      { clientMutationId: "first", amount: 20_000, shiftId: "t1" },
      { clientMutationId: "from before there were turns", amount: 10_000 },
      { clientMutationId: "by-card", amount: 5_000, shiftId: "t1", paymentMethod: "Tarjeta" },
      { clientMutationId: "last", amount: 65_000, shiftId: "t2" },
    ],
  };
  const order = {
    id: "order",
    layawayId: "credit",
    paymentMethod: "Fiado",
    status: "paid",
    layawayPaidAmount: 100_000,
  };
  // Finished work that was paid off counts as sold.
  const sale = { id: "sale", orderId: "order", paymentMethod: "Fiado", total: 100_000, shiftId: "t2" };
  const count = (layaway: StoreRow, ofCredit: StoreRow = order) =>
    ["t1", "t2"].map((id) => {
      const records = {
        storeSales: [sale],
        allSales: [],
        orders: [ofCredit],
        layaways: [layaway],
        storeFinances: [],
        shifts: [],
      };
      return getTurnCash({ id }, records).expectedCash;
    });
  expect(count(credit)).toEqual([20_000, 65_000]);
  expect(count({ ...credit, payments: credit.payments.slice(1) })).toEqual([0, 65_000]);
  expect(count({ ...credit, status: "canceled" })).toEqual([0, 0]);
  // Without a network only the order is cancelled.
  expect(count(credit, { ...order, status: "canceled" })).toEqual([0, 0]);
});

test("what is paid by card or transfer for a cake or on store credit is told apart, as the terminal's slip has it", () => {
  const advance = { enabled: true, amount: 30_000 };
  const cake = { id: "cake", paymentMethod: "Transferencia", advanceShiftId: "t1", madeToOrderDownPayment: advance };
  const payments = [
    { amount: 5_000, shiftId: "t1", paymentMethod: "Tarjeta" },
    { amount: 7_000, shiftId: "t1" },
    { amount: 9_000, shiftId: "t2", paymentMethod: "Tarjeta" },
  ];
  const credit = { id: "credit", payments };
  const count = (state: StoreRow) => {
    const [orders, layaways] = [[{ ...cake, ...state, id: "cake" }], [{ ...credit, ...state, id: "credit" }]];
    const { otherAdvances, otherSales, expectedCash } = getTurnCash(turn, {
      storeSales: [],
      allSales: [],
      orders,
      layaways,
      storeFinances: [],
      shifts: [],
    });
    return { otherAdvances, otherSales, expectedCash };
  };
  expect(count({ id: "" })).toEqual({ otherAdvances: 35_000, otherSales: 0, expectedCash: 57_000 });
  expect(count({ id: "", status: "canceled" })).toEqual({ otherAdvances: 0, otherSales: 0, expectedCash: 50_000 });
});

test("what is voided or taken back after its turn was counted is given back out of the same drawer, in the turn that is open then", () => {
  const yesterday = { id: "t1", profileId: "rosa", startTime: "2026-03-04T08:00:00Z", endTime: "2026-03-04T20:00:00Z" };
  const today = { id: "t2", profileId: "rosa", baseAmount: 90_000, startTime: "2026-03-05T08:00:00Z" };
  const elsewhere = { id: "t3", profileId: "luis", baseAmount: 50_000, startTime: "2026-03-05T08:00:00Z" };
  const voided = { status: "canceled", canceledAt: "2026-03-05T09:00:00Z" };
  const payments = [{ amount: 4_000, shiftId: "t1" }];
  const takeBack = (amount: number, shiftId: string, returnedAt: string) => ({ amount, shiftId, returnedAt });
  const returnedPayments = [
    takeBack(800, "t1", "2026-03-05T09:00:00Z"),
    takeBack(60, "t1", "2026-03-04T12:00:00Z"),
    takeBack(50, "t2", "2026-03-05T09:00:00Z"),
    { ...takeBack(40, "t1", "2026-03-05T09:00:00Z"), paymentMethod: "Transferencia", financeWalletId: "bank" },
  ];
  const openCredit = { id: "open-credit", payments: [], returnedPayments };
  const cake = {
    ...voided,
    id: "cake",
    advanceShiftId: "t1",
    paymentMethod: "Efectivo",
    madeToOrderDownPayment: { enabled: true, amount: 2_000 },
  };
  const records = {
    storeSales: [],
    allSales: [
      cashSale("1", 7_000, { ...voided, shiftId: "t1" }),
      cashSale("before the count", 500, { ...voided, shiftId: "t1", canceledAt: "2026-03-04T12:00:00Z" }),
      cashSale("by card", 300, { ...voided, shiftId: "t1", paymentMethod: "Tarjeta" }),
      cashSale("of today", 100, { ...voided, shiftId: "t2" }),
    ],
    orders: [cake],
    layaways: [{ ...voided, id: "credit", payments }, openCredit],
    storeFinances: [],
    shifts: [yesterday, today, elsewhere],
  };
  expect(getTurnCash(today, records)).toMatchObject({ cashSales: 0, cashRefunds: 13_800, expectedCash: 76_200 });
  expect(getTurnCash(elsewhere, records)).toMatchObject({ cashRefunds: 0, expectedCash: 50_000 });

  // Nothing was counted in a second turn that is still open, or was until now.
  for (const endTime of [undefined, "2026-03-05T10:00:00Z"]) {
    const shifts = [{ ...yesterday, endTime }, today];
    expect(getTurnCash(today, { ...records, shifts })).toMatchObject({ cashRefunds: 0, expectedCash: 90_000 });
  }
});

test("a payment that is noted after the count, and deleted again, leaves each drawer as it was", () => {
  const yesterday = { id: "t1", profileId: "rosa", startTime: "2026-03-04T08:00:00Z", endTime: "2026-03-04T20:00:00Z" };
  const today = { id: "t2", profileId: "rosa", startTime: "2026-03-05T08:00:00Z" };
  const payment = { amount: 800, shiftId: "t1", date: "2026-03-04T21:00:00Z" };
  const nothing = { storeSales: [], allSales: [], orders: [], storeFinances: [], shifts: [yesterday, today] };
  for (const returnedAt of ["2026-03-04T21:00:09Z", "2026-03-05T09:00:00Z"]) {
    const layaways = [{ id: "credit", payments: [], returnedPayments: [{ ...payment, returnedAt }] }];
    const cash = [yesterday, today].map((turn) => getTurnCash(turn, { ...nothing, layaways }).expectedCash);
    expect(cash).toEqual([0, 0]);
  }
});

test("whoever voids a colleague's earlier sale gives the money back, unless the colleague is at the till again", () => {
  const ofAna = { id: "t1", profileId: "ana", startTime: "2026-03-04T08:00:00Z", endTime: "2026-03-04T20:00:00Z" };
  const ofBeto = { id: "t2", profileId: "beto", baseAmount: 100_000, startTime: "2026-03-05T08:00:00Z" };
  const anaAgain = { id: "t3", profileId: "ana", baseAmount: 80_000, startTime: "2026-03-05T09:00:00Z" };
  const voided = { status: "canceled", canceledAt: "2026-03-05T10:00:00Z", canceledByProfileId: "beto" };
  const allSales = [cashSale("sale", 50_000, voided)];
  const count = (...shifts: StoreRow[]) => {
    const records = {
      storeSales: [],
      allSales,
      orders: [],
      layaways: [],
      storeFinances: [],
      shifts: [ofAna, ...shifts],
    };
    return shifts.map((open) => getTurnCash(open, records).expectedCash);
  };
  expect(count(ofBeto)).toEqual([50_000]);
  expect(count(ofBeto, anaAgain)).toEqual([100_000, 30_000]);
});

test("what changes about a sale after its turn was counted is paid or given back in the turn that is open then", () => {
  const open = (id: string, day: number, more = {}) => {
    return {
      id,
      profileId: "rosa",
      startTime: `2026-03-0${day}T08:00:00Z`,
      endTime: `2026-03-0${day}T20:00:00Z`,
      ...more,
    };
  };
  const shifts = [open("t1", 4), open("t2", 5), open("t3", 6), open("of-luis", 5, { profileId: "luis" })];
  const charge = (total: number, paymentMethod = "Efectivo") => ({ total, paymentMethod });
  const edit = (sale: StoreRow, day: number, paid: ReturnType<typeof charge>): StoreRow => {
    return { ...sale, ...paid, ...noteCashChange(sale, paid, `2026-03-0${day}T09:00:00Z`) };
  };
  const cancel = (sale: StoreRow, day: number) => {
    return { ...sale, status: "canceled", canceledAt: `2026-03-0${day}T10:00:00Z` };
  };
  const sold = cashSale("sale", 10_000);
  const reduced = edit(sold, 5, charge(7_000));
  const count = (sale: StoreRow) =>
    shifts.slice(1).map((ofTurn) => {
      const records = { storeSales: [sale], allSales: [sale], orders: [], layaways: [], storeFinances: [], shifts };
      const { cashSales, cashRefunds, otherSales, expectedCash } = getTurnCash(ofTurn, records);
      expect([otherSales, expectedCash]).toEqual([0, cashSales - cashRefunds]);
      return expectedCash;
    });
  expect(count(edit(sold, 4, charge(7_000)))).toEqual([0, 0, 0]);
  expect(count(reduced)).toEqual([-3_000, 0, 0]);
  expect(count(edit(sold, 5, charge(12_000)))).toEqual([2_000, 0, 0]);
  expect(count(edit(reduced, 6, charge(7_500)))).toEqual([-3_000, 500, 0]);
  expect(count(edit(reduced, 5, charge(10_000)))).toEqual([0, 0, 0]);
  expect(count(cancel(reduced, 5))).toEqual([-10_000, 0, 0]);
  expect(count(cancel(reduced, 6))).toEqual([-3_000, -7_000, 0]);
  // Where only the method was wrong, no money moves.
  const byCard = edit(sold, 5, charge(10_000, "Tarjeta"));
  expect([byCard, edit(byCard, 6, charge(10_000))].map(count)).toEqual([
    [0, 0, 0],
    [0, 0, 0],
  ]);
  expect(count(edit(byCard, 6, charge(12_000)))).toEqual([0, 2_000, 0]);
});

test("it stays right through a day of sales, edits, voids and news from other devices", () => {
  const shifts = [turn];
  let sales = [cashSale("first", 1_000)];
  const changes: ((list: typeof sales) => typeof sales)[] = [
    (list) => [...list, cashSale("a", 5_000), cashSale("b", 6_000)],
    (list) => list.map((sale) => (sale.id === "a" ? cashSale("a", 5_500) : sale)),
    (list) => list.map((sale) => (sale.id === "b" ? cashSale("b", 6_000, { status: "canceled" }) : sale)),
    (list) => list.filter(({ id }) => id !== "b"),
    (list) => [cashSale("older", 300), ...list.toReversed()],
    () => [],
    () => [cashSale("a", 5_500), cashSale("c", 20)],
  ];
  const seen = changes.map((change) => {
    sales = change(sales);
    return getTurnCash(turn, { storeSales: sales, allSales: [], orders: [], layaways: [], storeFinances: [], shifts })
      .cashSales;
  });
  expect(seen).toEqual([12_000, 12_500, 6_500, 6_500, 6_800, 0, 5_520]);
});

test("a turn in which the year's books were closed goes on expecting what it took in, whatever a device has heard of that", () => {
  const [before, after] = ["2026-12-31T20:00:00.000Z", "2027-01-01T09:00:00.000Z"];
  const closedYearSales = { closedAt: "2026-12-31T23:00:00.000Z", cash: 90_000, total: 100_000 };
  const gone = [
    cashSale("a", 90_000, { updatedAt: before }),
    cashSale("b", 10_000, { updatedAt: before, paymentMethod: "Tarjeta" }),
  ];
  // Sold without a network before the close: one still waits, and the other one has come to the cloud since.
  const waiting = cashSale("c", 3_000, { updatedAt: before, pendingSync: true });
  const late = cashSale("d", 2_000, { updatedAt: after });
  const closedTurn = { ...turn, closedYearSales };
  const count = (ofTurn: typeof turn, storeSales: StoreRow[]) => {
    const { expectedCash, otherSales } = getTurnCash(ofTurn, {
      storeSales,
      allSales: [],
      orders: [],
      layaways: [],
      storeFinances: [],
      shifts: [],
    });
    return { expectedCash, otherSales };
  };
  const expected = { expectedCash: 145_000, otherSales: 10_000 };
  expect(count(turn, [...gone, waiting, late])).toEqual(expected);
  expect(count(closedTurn, [...gone, waiting, late])).toEqual(expected);
  expect(count(closedTurn, [waiting, late])).toEqual(expected);
});
