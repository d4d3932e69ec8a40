import { expect, test } from "vitest";
import { mergeFinanceSalesAndPaidOrders } from "../../core/rules/financeRecords";
import { workAtOnce } from "../../core/runtime/slices";
import type { FinanceRecord, FinanceSale } from "../records/financeRecord";
import { addCreditAdvances } from "../records/orderAdvances";
import { buildPaymentWalletLedgers, createPaymentWalletReader, type PaymentWalletLedger } from "./walletLedgers";
import { filterWalletMovementsByPeriod } from "./walletMovements";

const nequi = {
  id: "f0",
  type: "payment_wallet",
  paymentWalletMovementType: "wallet_config",
  walletId: "nequi",
  walletName: "Nequi",
  openingBalance: 1_000,
  updatedAt: "2026-03-01T08:00:00Z",
};
const date = "2026-03-07T10:00:00Z";
const sale = (id: string, fields: object): FinanceSale => ({ id, orderNumber: `Q-${id}`, date, ...fields });
const guide = { provider: "99envios", guideNumber: "123", AplicaContrapago: false };
const shipped = { enabled: true, provider: "99envios", providerAmount: 12_000, envios99: guide };

function open(records: { sales?: FinanceSale[]; orders?: FinanceSale[]; finances?: FinanceRecord[] }) {
  const { sales = [], orders = [], finances = [] } = records;
  return buildPaymentWalletLedgers({ sales, shippingRecords: orders, finances, countryCode: "CO" });
}

const listBalances = (records: Parameters<typeof open>[0]) =>
  Object.fromEntries(open(records).flatMap(({ id, balance }) => (balance ? [[id, balance]] : [])));

test("a new store has its cash box, transfers in general and its card terminal, all empty", () => {
  const ledgers = open({}).map(({ id, balance, movements }) => [id, balance, movements()]);
  expect(ledgers).toEqual([
    ["cash", 0, []],
    ["transfer_general", 0, []],
    ["card", 0, []],
  ]);
});

const mixed = {
  paymentMethod: "Mixto",
  total: 50_000,
  financeWalletId: "nequi",
  paymentBreakdown: [
    { method: "Efectivo", amount: 30_000 },
    { method: "Transferencia", amount: 20_000 },
    { method: "Tarjeta", amount: 0 },
  ],
};

test.each([
  { what: "cash goes to the cash box", sales: [sale("1", { total: 50_000 })], balances: { cash: 50_000 } },
  {
    what: "of a mixed sale only the transfer goes to the chosen account",
    sales: [sale("1", mixed)],
    finances: [nequi],
    balances: { cash: 30_000, nequi: 21_000 },
  },
  {
    what: "the cents of a price are in the account too, though nobody divides them",
    sales: [sale("1", { ...mixed, total: 50_000.25 })],
    finances: [nequi],
    balances: { cash: 30_000.25, nequi: 21_000 },
  },
  {
    what: "what went to an account that is gone is in none",
    sales: [sale("1", mixed)],
    balances: { cash: 30_000 },
  },
  {
    what: "what was paid of a debt is in the cash box, wherever transfers go",
    sales: [sale("1", { total: 9_000, paymentMethod: "Fiado", financeWalletId: "nequi" })],
    finances: [nequi],
    balances: { cash: 9_000, nequi: 1_000 },
  },
  {
    what: "what buyers pay online arrives with the card payments, less what a marketplace keeps",
    sales: [
      sale("1", { total: 30_000, paymentMethod: "Mercado Pago" }),
      sale("2", { total: 9_000, paymentMethod: "Mercado Pago", marketplace: { provider: "x", netReceivable: 8_000 } }),
    ],
    balances: { card: 38_000 },
  },
  {
    what: "the surcharge of a card payment stays with whoever runs the terminal",
    sales: [
      sale("1", { total: 31_500, paymentMethod: "Tarjeta", cardSurchargeAmount: 1_500 }),
      sale("2", {
        total: 30_500,
        paymentMethod: "Mixto",
        cardSurchargeAmount: 500,
        paymentBreakdown: [
          { method: "Efectivo", amount: 20_000 },
          { method: "Tarjeta", amount: 10_500, surchargeAmount: 500 },
        ],
      }),
    ],
    balances: { cash: 20_000, card: 40_000 },
  },
  {
    what: "a guide is paid once, though sale and order tell of it",
    sales: [sale("1", { total: 90_000, paymentMethod: "Transferencia", shipping: shipped })],
    orders: [sale("9", { orderNumber: "q-1", paymentMethod: "Efectivo", shipping: shipped })],
    balances: { transfer_general: 78_000 },
  },
  {
    what: "an order's guide is paid by the account that its sale went to",
    sales: [sale("1", { total: 90_000, financeWalletId: "nequi" })],
    finances: [nequi],
    orders: [sale("1", { shipping: shipped })],
    balances: { nequi: 79_000 },
  },
  {
    what: "a guide that cost nothing takes nothing",
    orders: [sale("1", { paymentMethod: "Efectivo", shipping: { ...shipped, providerAmount: 0 } })],
    balances: {},
  },
  {
    what: "the carrier takes what it collects from the buyer",
    orders: [sale("1", { paymentMethod: "Contra entrega", financeWalletId: "cash", shipping: shipped })],
    balances: {},
  },
  {
    what: "money that is taken out or put in by hand counts where it says",
    finances: [
      { id: "f1", type: "profit", direction: "debit", amount: 5_000, targetPaymentWalletId: "cash" },
      { id: "f2", type: "payment_wallet", movementType: "wallet_deposit", amount: 7_000, walletId: "cash" },
      { id: "f3", type: "payment_wallet", movementType: "wallet_withdrawal", amount: 1_000, walletId: "cash" },
      { id: "f4", type: "expense", financeDirection: "outflow", amount: 400, walletId: "cash" },
    ],
    balances: { cash: 600 },
  },
])("$what", ({ balances, ...records }) => {
  expect(listBalances(records)).toEqual(balances);
});

test("a guide that 99Envios takes out of what it collects isn't paid by an account too", () => {
  const sales = [sale("1", { total: 90_000, paymentMethod: "Transferencia", shipping: shipped })];
  const records = { sales, shippingRecords: [], finances: [], countryCode: "CO", autoDiscount99Envios: true };
  const account = buildPaymentWalletLedgers(records).find(({ id }) => id === "transfer_general");
  expect(account?.balance).toBe(90_000);
});

test("what was paid in advance for work stays on its day in the account, once the rest is paid too", () => {
  const [advance, rest] = ["2026-01-28T10:00:00Z", "2026-02-03T10:00:00Z"];
  const paidLater = { enabled: true, amount: 20_000, paidAmount: 80_000, balancePaidAt: rest };
  const order = { total: 80_000, paymentMethod: "Transferencia", financeWalletId: "nequi", createdAt: advance };
  const work = (balancePayment: object) =>
    sale("1", { ...order, date: rest, madeToOrderDownPayment: { ...paidLater, balancePayment } });
  const listPaid = (accountId: string, payment: object) =>
    open({ sales: [work(payment)], finances: [{ ...nequi, openingBalance: 0 }] })
      .find(({ id }) => id === accountId)
      ?.movements()
      .map(({ date: day, amount }) => [day, amount]);
  expect(listPaid("nequi", {})).toEqual([
    [rest, 60_000],
    [advance, 20_000],
  ]);
  expect(listPaid("nequi", { paymentMethod: "Efectivo" })).toEqual([[advance, 20_000]]);
  expect(listPaid("cash", { paymentMethod: "Efectivo" })).toEqual([[rest, 60_000]]);
});

test("what was paid of store credit stays on its day in each account, before and after the rest is paid", () => {
  const [november, december, january] = ["2026-11-20T10:00:00Z", "2026-12-04T10:00:00Z", "2027-01-08T10:00:00Z"];
  const payments = [
    { financeWalletId: "cash", amount: 5_000, date: november },
    { financeWalletId: "nequi", amount: 20_000, date: november },
    { financeWalletId: "nequi", amount: 15_000, date: december },
  ];
  const listPaid = (layawayPaidAmount: number, lastPaidAt: string, layawayTransfers: unknown[]) => {
    const days = { layawayLastPaidAt: lastPaidAt, paidAt: lastPaidAt };
    const owed = { layawayPaidAmount, layawayRemainingBalance: 90_000 - layawayPaidAmount };
    const credit = sale("o1", { total: 90_000, paymentMethod: "Fiado", ...days, ...owed, layawayTransfers });
    const sales = mergeFinanceSalesAndPaidOrders([], [credit]) as FinanceSale[];
    const finances = [...addCreditAdvances([{ ...nequi, openingBalance: 0 }], [credit])];
    const accounts = open({ sales, orders: [credit], finances });
    return accounts.flatMap(({ id, movements }) => movements().map(({ date: day, amount }) => [id, day, amount]));
  };
  const earlier = [
    ["cash", november, 5_000],
    ["nequi", december, 15_000],
    ["nequi", november, 20_000],
  ];
  expect(listPaid(40_000, december, payments)).toEqual(earlier);
  const rest = { financeWalletId: "cash", amount: 50_000, date: january };
  expect(listPaid(90_000, january, [...payments, rest])).toEqual([["cash", january, 50_000], ...earlier]);

  // Older orders only say how much each account got by transfer.
  expect(listPaid(90_000, january, [{ financeWalletId: "nequi", amount: 35_000 }])).toEqual([
    ["cash", january, 55_000],
    ["nequi", january, 35_000],
  ]);
  // Whoever sells can write anything there.
  const forged = [null, { financeWalletId: "nequi", amount: -5_000 }, { financeWalletId: "nequi", amount: "x" }];
  expect(listPaid(90_000, january, forged)).toEqual([["cash", january, 90_000]]);
});

test("a history tells where each amount comes from, the newest first", () => {
  const own = {
    paymentMethod: "Transferencia",
    financeWalletId: "nequi",
    shipping: { enabled: true, providerAmount: 8_000 },
  };
  const withdrawal = {
    id: "f1",
    type: "payment_wallet",
    movementType: "wallet_withdrawal",
    walletId: "nequi",
    amount: 500,
    date: "2026-03-08",
    profileName: "Ana",
  };
  const ledgers = open({ sales: [sale("1", { ...own, total: 60_000 })], finances: [nequi, withdrawal] });
  const movements = ledgers.at(-1)?.movements() ?? [];
  expect(movements).toMatchObject([
    { sourceKey: "finance:f1", title: "Retiro manual", detail: "Sin nota", profileName: "Ana", persisted: true },
    {
      id: "sale:1:nequi:Transferencia",
      title: "Venta con domicilio propio",
      persisted: false,
      detail: "Q-1 · Domicilio 8.000",
      amount: 60_000,
      internalDeliveryAmount: 8_000,
      orderNumber: "Q-1",
    },
    { id: "opening:nequi", title: "Saldo inicial", detail: "Saldo configurado", amount: 1_000 },
  ]);
  const march7 = { start: new Date("2026-03-07T00:00:00Z"), end: new Date("2026-03-08T00:00:00Z") };
  expect(filterWalletMovementsByPeriod(movements, march7)).toEqual([movements[1]]);
});

test("accounts keep up with sales that come, change and go", () => {
  const read = createPaymentWalletReader();
  const follow = (sales: FinanceSale[]) => {
    const records = {
      sales,
      shippingRecords: [sale("2", { shipping: shipped })],
      finances: [nequi],
      countryCode: "CO",
    };
    const known = workAtOnce(read(records));
    const summarize = (ledger: PaymentWalletLedger) => [ledger.id, ledger.balance, ledger.movements()];
    expect(known.map(summarize)).toEqual(buildPaymentWalletLedgers(records).map(summarize));
    return Object.fromEntries(known.map(({ id, balance }) => [id, balance]));
  };
  const first = sale("1", { total: 30_000 });
  const second = sale("2", { total: 90_000, financeWalletId: "nequi" });
  expect(follow([first])).toMatchObject({ cash: 30_000, transfer_general: -12_000, nequi: 1_000 });
  expect(follow([first, second])).toMatchObject({ cash: 30_000, nequi: 79_000 });
  expect(follow([{ ...first, total: 40_000 }, second])).toMatchObject({ cash: 40_000, nequi: 79_000 });
  expect(follow([second])).toMatchObject({ cash: 0, nequi: 79_000 });
});

test("what is paid in advance for an order is in its account, once", () => {
  const order = sale("o1", { total: 100_000, paymentMethod: "Transferencia", financeWalletId: "nequi" });
  const advance = { id: "f1", type: "capital", financeDirection: "income", category: "made_to_order_down_payment" };
  const finances = [nequi, { ...advance, orderId: "o1", amount: 40_000 }];
  expect(listBalances({ orders: [order], finances })).toEqual({ nequi: 41_000 });
  const paidOrder = { ...order, id: "finance-order-o1", orderId: "o1" };
  expect(listBalances({ sales: [paidOrder], orders: [order], finances })).toEqual({ nequi: 101_000 });
  expect(listBalances({ finances })).toEqual({ nequi: 1_000, cash: 40_000 });
  // The carrier collects the rest.
  const atDoor = { ...paidOrder, paymentMethod: "Contra entrega" };
  expect(listBalances({ sales: [atDoor], orders: [{ ...atDoor, id: "o1" }], finances })).toEqual({ nequi: 41_000 });
});

test("of made-to-order work each payment is in the account that it names, also once all of it is paid", () => {
  const transfer = { paymentMethod: "Transferencia", financeWalletId: "nequi" };
  const advance = { enabled: true, amount: 40_000, payments: [{ id: "p1", amount: 25_000, ...transfer }] };
  const order = sale("o1", { total: 100_000, paymentMethod: "Efectivo", madeToOrderDownPayment: advance });
  const ofOrder = {
    type: "capital",
    financeDirection: "income",
    category: "made_to_order_down_payment",
    orderId: "o1",
  };
  const finances = [
    nequi,
    { ...ofOrder, id: "f1", amount: 40_000 },
    { ...ofOrder, id: "p1", amount: 25_000, ...transfer },
  ];
  expect(listBalances({ orders: [order], finances })).toEqual({ cash: 40_000, nequi: 26_000 });

  const end = { paidAmount: 100_000, balancePaidAt: date, balancePayment: transfer };
  const paidOff = { ...order, madeToOrderDownPayment: { ...advance, ...end } };
  const sales = [{ ...paidOff, id: "finance-order-o1", orderId: "o1" }];
  expect(listBalances({ sales, orders: [paidOff], finances })).toEqual({ cash: 40_000, nequi: 61_000 });
});

test("whatever an order is paid with, in how many parts, each account has its parts on their days", () => {
  const choose = createChoice(7);
  const manners = [
    { account: "cash", paid: { paymentMethod: "Efectivo" } },
    { account: "card", paid: { paymentMethod: "Tarjeta" } },
    { account: "nequi", paid: { paymentMethod: "Transferencia", financeWalletId: "nequi" } },
  ] as const;
  const expected: string[] = [];
  const sales = Array.from({ length: 300 }, (_, number) => {
    const parts = Array.from({ length: 2 + choose(3) }, (_, day) => {
      const { account, paid } = manners[choose(3)] ?? manners[0];
      return { account, paid, amount: (1 + choose(9)) * 1_000, date: `2026-03-0${day + 1}T10:00:00.000Z` };
    });
    const total = parts.reduce((sum, { amount }) => sum + amount, 0);
    expected.push(...parts.map(({ account, amount, date }) => `${number} ${account} ${date} ${amount}`));
    if (choose(2) === 0) {
      const layawayTransfers = parts.map(({ account: financeWalletId, amount, date }) => {
        return { financeWalletId, amount, date };
      });
      return sale(`${number}`, { total, paymentMethod: "Fiado", layawayTransfers });
    }
    const [first, ...payments] = parts.map(({ paid, amount, date }, id) => ({ ...paid, id: `p${id}`, amount, date }));
    const madeToOrderDownPayment = { enabled: true, amount: first?.amount, createdAt: first?.date, payments };
    return sale(`${number}`, { ...first, id: `${number}`, total, madeToOrderDownPayment });
  });
  const ledgers = open({ sales, finances: [{ ...nequi, openingBalance: 0 }] });
  const movements = ledgers.flatMap(({ id, movements }) =>
    movements().map(({ orderNumber, date, amount }) => `${orderNumber?.slice(2)} ${id} ${date} ${amount}`),
  );
  expect(movements.sort()).toEqual(expected.sort());
});

/** Numbers by chance, the same each time. */
function createChoice(seed: number) {
  let state = seed;
  return (limit: number) => {
    state = (state * 48_271) % 2_147_483_647;
    return state % limit;
  };
}
