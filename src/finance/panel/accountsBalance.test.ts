/*
 * Checks that the money in a shop's accounts agrees with its profit and capital. The first test
 * plays a list of days one after another, adding each day's expected changes to a running tally
 * and comparing that with freshly read figures. The others look at single causes: opening balances
 * from before the books were closed, deposits by hand, and records without an account. All of them
 * send plain records through the finance reader and hand its figures to compareAccounts.
 */
import { afterEach, expect, test } from "vitest";
import { getCurrencySettings, switchCurrency } from "../../core/rules/money";
import { workAtOnce } from "../../core/runtime/slices";
import type { FinanceRecord, FinanceSale } from "../records/financeRecord";
import { ShopYear } from "../testing/shopYear";
import { compareAccounts, explainDifference } from "./accountsBalance";
import { createFinanceReader } from "./financeReader";

// The currency is shared by the whole module. Without this, the case in cents would leave its
// decimals switched on for the tests after it.
afterEach(() => switchCurrency(undefined));

/** The records of a shop's first days. A record with an id that was there before replaces the earlier one. */
interface Books {
  sales: FinanceSale[];
  orders: FinanceSale[];
  finances: FinanceRecord[];
}

/**
 * Every sale and order is created at this one moment, so what happens first is decided by the
 * place in DAYS and not by dates.
 */
const date = "2026-03-05T10:00:00";
/**
 * One piece at full price, so the profit is price less cost: 50,000 with a cost of 30,000 gives
 * 20,000 of profit and 30,000 of capital.
 */
const sell = (id: string, price: number, cost: number) => {
  return { id, date, createdAt: date, total: price, items: [{ price, cost, quantity: 1 }] };
};
const withShipping = (id: string, price: number, cost: number, fee: number) => {
  // The total has to come after the spread, as it replaces the one without shipping. For 40,000
  // and a fee of 6,000 the buyer pays 46,000, of which the 6,000 are owed for the delivery and
  // don't raise the profit.
  return {
    ...sell(id, price, cost),
    total: price + fee,
    shipping: { enabled: true, amount: fee, providerAmount: fee },
  };
};

/**
 * Until such a debt is paid in full, what the customer pays counts as capital alone. The first
 * 20,000 and the next 30,000 therefore add 50,000 to the capital and nothing to the profit.
 */
const credit = { ...sell("debt", 90_000, 40_000), paymentMethod: "Fiado", status: "con_saldo" };
/**
 * Paid and remaining always make up 90,000, the total of the debt: owe(20_000) leaves 70,000.
 */
const owe = (paid: number) => ({ layawayPaidAmount: paid, layawayRemainingBalance: 90_000 - paid });
/**
 * Says where part of the paid money lies. Of 50,000 paid, 30,000 are in this account and the other
 * 20,000 in the cash box.
 */
const transferred = { layawayTransfers: [{ financeWalletId: "nequi", amount: 30_000 }] };
/**
 * The status must follow the spread of credit to replace its con_saldo. Now the profit of 50,000
 * appears, and the capital falls from the 50,000 paid so far to the cost of 40,000, which is a
 * change of -10,000.
 */
const paidOff = { ...credit, ...owe(90_000), ...transferred, status: "paid", paidAt: "2026-03-20T17:00:00" };
/**
 * Its total is 81,000. While it is only shipped it changes no figure; on delivery the carrier owes
 * the store 70,000, which is the total less the fee of 11,000.
 */
const atDoor = { ...withShipping("door", 70_000, 45_000, 11_000), paymentMethod: "Contra entrega", status: "shipped" };
/**
 * Serves both the delivery and the return of the parcel, so the order keeps the same guide
 * throughout.
 */
const guide = { provider: "99envios", guideNumber: "77", realGuideCreated: true, AplicaContrapago: true };
/**
 * The order alone doesn't say how much was paid. That comes from the finance records that name it
 * in their orderId.
 */
const cake = {
  ...sell("cake", 80_000, 35_000),
  paymentMethod: "Efectivo",
  status: "pending",
  paymentStatus: "partial",
};
/**
 * The advance and the balance need different ids, or the second would replace the first. The
 * advance of 30,000 is capital at first; on delivery the capital rises by only 5,000 more, to the
 * cost of 35,000, and the profit by 45,000.
 */
const cakeAdvance = { type: "capital", financeDirection: "income", orderId: "cake" };
/**
 * Has no id of its own, so two settings of one account can stand side by side. The later one
 * replaces the opening balance and isn't added to it: 230,000 after 200,000 adds 30,000.
 */
const nequi = { type: "payment_wallet", movementType: "wallet_config", walletId: "nequi", walletName: "Nequi" };

/**
 * Such money has left the drawer but is no expense yet, so it is held under forPurchases. When the
 * chicken is entered at 30,000 with 28,000 already paid, the cash falls by only 2,000, while the
 * whole 30,000 leave the profit.
 */
const paidByHand = {
  type: "payment_wallet",
  movementType: "wallet_withdrawal",
  walletId: "cash",
  drawerPurpose: "purchase",
};

/** What happens each day and which figures change by it, as the owner would write it down. */
const DAYS: { what: string; records: Partial<Books>; adds: Partial<Record<Figure, number>> }[] = [
  {
    what: "the bank account had 200,000 before",
    records: { finances: [{ id: "nequi", ...nequi, openingBalance: 200_000 }] },
    adds: { nequi: 200_000, capital: 200_000 },
  },
  {
    what: "a debt of last December is paid from it",
    records: { finances: [{ id: "debt-before", type: "capital", amount: 120_000, walletId: "nequi" }] },
    adds: { nequi: -120_000, capital: -120_000 },
  },
  {
    what: "the account had 230,000 before, and not 200,000: the newest settings count",
    records: { finances: [{ id: "nequi-2", ...nequi, openingBalance: 230_000, updatedAt: date }] },
    adds: { nequi: 30_000, capital: 30_000 },
  },
  {
    what: "goods of 30,000 are sold for 50,000 in cash",
    records: { sales: [{ ...sell("v1", 50_000, 30_000), paymentMethod: "Efectivo" }] },
    adds: { cash: 50_000, profit: 20_000, capital: 30_000 },
  },
  {
    what: "goods of 60,000 are paid online with 100,000, of which the gateway keeps 3,500",
    records: {
      sales: [{ ...sell("v2", 100_000, 60_000), paymentMethod: "Wompi", financeWalletId: "card" }],
      finances: [{ id: "fee", type: "expense", category: "catalog_payment_fee", amount: 3_500, walletId: "card" }],
    },
    adds: { card: 96_500, profit: 36_500, capital: 60_000 },
  },
  {
    what: "a customer takes goods for 90,000 on credit, and pays 20,000",
    records: { orders: [{ ...credit, ...owe(20_000) }] },
    adds: { cash: 20_000, capital: 20_000 },
  },
  {
    what: "the own courier brings goods of 25,000, for which the buyer has paid 40,000 and 6,000 for the way",
    records: { sales: [{ ...withShipping("v3", 40_000, 25_000, 6_000), paymentMethod: "Efectivo" }] },
    adds: { cash: 46_000, forCouriers: 6_000, profit: 15_000, capital: 25_000 },
  },
  { what: "a parcel leaves that is paid at the door", records: { orders: [atDoor] }, adds: {} },
  {
    what: "the customer transfers another 30,000 of the debt",
    records: { orders: [{ ...credit, ...owe(50_000), ...transferred }] },
    adds: { nequi: 30_000, capital: 30_000 },
  },
  {
    what: "the carrier collects 81,000 at the door, of which 11,000 are its own",
    records: {
      orders: [{ ...atDoor, status: "delivered", shipping: { ...atDoor.shipping, envios99: guide } }],
    },
    adds: { collected: 70_000, profit: 25_000, capital: 45_000 },
  },
  {
    what: "somebody orders a cake for 80,000 and pays 30,000",
    records: {
      orders: [cake],
      finances: [{ ...cakeAdvance, id: "c1", category: "made_to_order_down_payment", amount: 30_000 }],
    },
    adds: { cash: 30_000, capital: 30_000 },
  },
  {
    what: "the courier gets 4,000 of the 6,000, from the cash box",
    records: {
      finances: [{ id: "f1", type: "store_delivery_wallet", direction: "debit", amount: 4_000, walletId: "cash" }],
    },
    adds: { cash: -4_000, forCouriers: -4_000 },
  },
  {
    what: "the drawer begins with 15,000 less than it ended with",
    records: { finances: [{ id: "f2", type: "profit", amount: 15_000, walletId: "cash" }] },
    adds: { cash: -15_000, profit: -15_000 },
  },
  {
    what: "the carrier sends 60,000 to the bank account",
    records: {
      finances: [
        {
          id: "f3",
          financeScope: "cash_on_delivery_wallet",
          direction: "debit",
          amount: 60_000,
          arrivalWalletId: "nequi",
        },
      ],
    },
    adds: { nequi: 60_000, collected: -60_000 },
  },
  {
    what: "the rest of the debt is paid: goods of 40,000 have brought 90,000",
    records: { orders: [paidOff] },
    adds: { cash: 40_000, profit: 50_000, capital: 40_000 - 50_000 },
  },
  {
    what: "a sale is made of it, which doesn't tell where the money lies",
    records: {
      sales: [{ ...sell("sold-debt", 90_000, 40_000), orderId: "debt", paymentMethod: "Fiado", status: "paid" }],
      orders: [{ ...paidOff, saleId: "sold-debt" }],
    },
    adds: {},
  },
  {
    what: "the cake of 35,000 is fetched, and the other 50,000 are paid",
    records: {
      orders: [{ ...cake, status: "delivered", paymentStatus: "paid" }],
      finances: [{ ...cakeAdvance, id: "c2", category: "made_to_order_balance", amount: 50_000 }],
    },
    adds: { cash: 50_000, profit: 45_000, capital: 35_000 - 30_000 },
  },
  {
    what: "a parcel is paid by transfer, with 9,000 for a guide that nobody has bought yet",
    records: {
      sales: [
        {
          ...withShipping("v4", 30_000, 18_000, 9_000),
          shipping: { enabled: true, amount: 9_000, providerAmount: 9_000, quoteSnapshot: { provider: "99envios" } },
          paymentMethod: "Transferencia",
          financeWalletId: "nequi",
        },
      ],
    },
    adds: { nequi: 39_000, forGuides: 9_000, profit: 12_000, capital: 18_000 },
  },
  {
    what: "somebody buys the guide at the carrier's counter, and notes that the money left the cash box",
    records: {
      orders: [
        {
          ...withShipping("parcel", 30_000, 18_000, 9_000),
          orderId: "parcel",
          saleId: "v4",
          paymentMethod: "Transferencia",
          paymentStatus: "paid",
          shipping: {
            enabled: true,
            providerAmount: 9_000,
            envios99: { provider: "99envios", manualExternalGuide: true },
          },
        },
      ],
      finances: [
        { id: "f4", type: "payment_wallet", movementType: "wallet_withdrawal", walletId: "cash", amount: 9_000 },
      ],
    },
    adds: { cash: -9_000, forGuides: -9_000 },
  },
  {
    what: "the parcel of 81,000 comes back, and its buyer gets that out of the cash box; the carrier keeps its 11,000",
    records: {
      orders: [
        { ...atDoor, status: "canceled", collectedByCarrier: true, shipping: { ...atDoor.shipping, envios99: guide } },
      ],
      finances: [
        { id: "f5", type: "payment_wallet", movementType: "wallet_withdrawal", walletId: "cash", amount: 81_000 },
      ],
    },
    adds: { cash: -81_000, forGuides: -11_000, profit: -25_000, capital: -45_000 },
  },
  {
    what: "the drawer pays 28,000 for chicken, and 12,000 for potatoes",
    records: {
      finances: [
        { id: "chicken", ...paidByHand, amount: 28_000 },
        { id: "potatoes", ...paidByHand, amount: 12_000 },
      ],
    },
    adds: { cash: -40_000, forPurchases: 40_000 },
  },
  {
    what: "somebody enters the chicken, which was 30,000 with the bones",
    records: {
      finances: [
        {
          id: "f6",
          type: "expense",
          amount: 30_000,
          walletId: "cash",
          drawerPayoutId: "chicken",
          drawerPaidAmount: 28_000,
        },
      ],
    },
    adds: { cash: -2_000, forPurchases: -28_000, profit: -30_000 },
  },
  {
    what: "the potatoes were cheaper, and 1,000 comes back into the drawer",
    records: {
      finances: [
        {
          id: "f7",
          type: "payment_wallet",
          movementType: "wallet_deposit",
          walletId: "cash",
          drawerPurpose: "purchase_change",
          amount: 1_000,
        },
      ],
    },
    adds: { cash: 1_000, forPurchases: -1_000 },
  },
];

/**
 * The names have to match the account ids and the parts that compareAccounts returns. Each day's
 * changes must balance: accounts plus collected plus forPurchases, less forCouriers and forGuides,
 * equals profit plus capital. For v3 that is 46,000 - 6,000 = 15,000 + 25,000.
 */
const NOTHING = {
  cash: 0,
  card: 0,
  nequi: 0,
  collected: 0,
  forCouriers: 0,
  forGuides: 0,
  forPurchases: 0,
  outdatedOpenings: 0,
  profit: 0,
  capital: 0,
};
/**
 * Taken from the keys above, so a day that names an unknown figure doesn't compile.
 */
type Figure = keyof typeof NOTHING;

test("day by day the accounts hold what the shop has earned, less what isn't its own", () => {
  // One reader serves all the days, so anything it wrongly carried over from the day before would
  // show up as a wrong figure.
  const reader = createFinanceReader();
  const books: Books = { sales: [], orders: [], finances: [] };
  // A copy, since the loop adds to it.
  const noted = { ...NOTHING };
  for (const { what, records, adds } of DAYS) {
    for (const [figure, amount] of Object.entries(adds) as [Figure, number][]) noted[figure] += amount;
    for (const name of ["sales", "orders", "finances"] as const) {
      const added = records[name] ?? [];
      // A record with a known id takes the place of the old one and moves to the end. The arrays
      // are built anew instead of being changed in place.
      books[name] = [...books[name].filter(({ id }) => !added.some((record) => record.id === id)), ...added];
    }
    const { sales: storeSales, orders: storeOrders, finances: storeFinances } = books;
    const request = { storeSales, storeOrders, storeFinances, activeInventory: [], countryCode: "CO", closedAt: "" };
    const figures = workAtOnce(reader.read({ ...request, autoDiscount99Envios: true }));
    // Whatever else compareAccounts returns lands in parts and is compared by name, so a new part
    // there fails this test until the tally knows it.
    const { inAccounts, available, difference, ...parts } = compareAccounts(figures);
    const balances = Object.fromEntries(figures.paymentWallets.map(({ id, balance }) => [id, balance]));
    const { availableProfit: profit, availableCapital: capital } = figures;
    // Accounts without money must be listed with 0 from the first day, and an account that nobody
    // expects fails the comparison. The text of the day is given along so that a failure tells
    // which one it was.
    expect({ ...parts, ...balances, profit, capital, difference }, what).toEqual({
      ...noted,
      transfer_general: 0,
      difference: 0,
    });
    // What the carrier has collected isn't in the accounts yet. On the last evening they hold
    // 421,500, while profit and capital make 451,500; the 30,000 between them are 10,000
    // collected, 11,000 for purchases and -11,000 for guides, less 2,000 for couriers.
    expect({ inAccounts, available }, what).toEqual({
      inAccounts: noted.cash + noted.card + noted.nequi,
      available: noted.profit + noted.capital,
    });
  }
  // The balances on the last evening, added up by hand.
  expect(noted).toEqual({
    cash: 50_000 + 60_000 + 46_000 + 80_000 - 4_000 - 15_000 - 9_000 - 81_000 - 40_000 - 2_000 + 1_000,
    card: 100_000 - 3_500,
    nequi: 230_000 - 120_000 + 30_000 + 60_000 + 39_000,
    collected: 70_000 - 60_000,
    forCouriers: 6_000 - 4_000,
    forGuides: -11_000,
    forPurchases: 12_000 - 1_000,
    outdatedOpenings: 0,
    profit: 20_000 + 40_000 - 3_500 + 50_000 + 15_000 + 45_000 + 12_000 - 15_000 - 30_000,
    capital: 230_000 - 120_000 + 30_000 + 60_000 + 40_000 + 25_000 + 35_000 + 18_000,
  });
});

/** Of a store that has nothing else. */
function compareFinances(storeFinances: FinanceRecord[], closedAt = "") {
  // Without sales and orders, every figure can only come from the finance records given.
  const records = { storeSales: [], storeOrders: [], storeFinances, activeInventory: [] };
  const request = { ...records, countryCode: "CO", closedAt, autoDiscount99Envios: true };
  return compareAccounts(workAtOnce(createFinanceReader().read(request)));
}

test("what an account had before the books were closed can't be spent again, until its owner writes what it has now", () => {
  const closedAt = "2027-01-02T08:00:00-05:00";
  const read = (openingBalance: number, updatedAt: string) => {
    const storeFinances = [{ id: "nequi", ...nequi, openingBalance, updatedAt }];
    return compareFinances(storeFinances, closedAt);
  };
  // Written before the closing, the 950,000 still lie in the account, but they are set aside in
  // full as outdated. That leaves 0 to spend and no difference to explain.
  const before = read(950_000, "2026-01-05T08:00:00-05:00");
  expect(before).toMatchObject({ inAccounts: 950_000, outdatedOpenings: 950_000, available: 0, difference: 0 });
  // Written ten minutes after the closing, so the whole 310,000 can be spent and nothing is
  // outdated.
  const now = read(310_000, "2027-01-02T08:10:00-05:00");
  expect(now).toMatchObject({ inAccounts: 310_000, outdatedOpenings: 0, available: 310_000, difference: 0 });
});

// A deposit by hand raises the cash box but neither profit nor capital, so it remains as a
// difference. An amount of 0.35 vanishes in a currency without decimals and counts once two places
// are switched on.
test.each([
  { amount: 700, difference: 700 },
  { amount: 0.35, difference: 0 },
  { amount: 0.35, isInCents: true, difference: 0.35 },
])(
  "$amount that somebody puts into the cash box leaves a difference of $difference",
  ({ amount, isInCents, ...left }) => {
    // Only the number of decimals changes; the other settings stay as they are.
    if (isInCents) switchCurrency({ ...getCurrencySettings(), decimalsEnabled: true, decimalPlaces: 2 });
    const storeFinances = [
      { id: "f1", type: "payment_wallet", movementType: "wallet_deposit", amount, walletId: "cash" },
    ];
    expect(compareFinances(storeFinances).difference).toBe(left.difference);
  },
);

test.each([1, 2, 3])(
  "a difference is what was moved by hand, and what older versions noted without an account (%i)",
  (seed) => {
    const shop = new ShopYear(seed);
    for (let event = 0; event < 500; event++) shop.live();
    // Returns a copy, so the shop's own records keep their accounts. Both fields are emptied,
    // since either could tell where the money went.
    const dropAccount = (finance: FinanceRecord) => ({ ...finance, walletId: "", arrivalWalletId: "" });
    // Takes the account from the records at places 1, 4, 7 and so on. Payments to couriers are
    // spared.
    const storeFinances = shop.finances.map((finance, place) =>
      place % 3 === 1 && finance.type !== "store_delivery_wallet" ? dropAccount(finance) : finance,
    );
    const request = {
      storeSales: shop.sales,
      storeOrders: shop.orders,
      storeFinances,
      activeInventory: [],
      countryCode: "CO",
      closedAt: "",
    };
    const { difference } = compareAccounts(
      workAtOnce(createFinanceReader().read({ ...request, autoDiscount99Envios: true })),
    );
    // Gets the finance records alone, yet has to account for the whole difference that was worked
    // out with sales and orders as well.
    const { byHand, unplaced } = explainDifference(storeFinances);
    // The two checks for nonzero amounts make sure that the shop really had both causes. Otherwise
    // the sum could agree merely because everything was 0.
    expect([difference, byHand !== 0, unplaced !== 0]).toEqual([byHand + unplaced, true, true]);
  },
);
