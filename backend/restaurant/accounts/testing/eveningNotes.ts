/*
 * Works out from the notes of an evening what the records should say, and lists where they say
 * something else. compareWithNotes sorts orders, payments and waivers by account, checks each
 * account with its orders and sales, and then the whole store once. compareReports does the same
 * for the reports when the evening is over. The checks give pairs of a found and an expected value
 * to listDifferences, which turns unequal pairs into text. Nothing is kept between calls, so the
 * caller hands in the former accounts. The expected sums use simple arithmetic of their own and
 * not the account's rules.
 */
import { mergeFinanceSalesAndPaidOrders } from "../../../../src/core/rules/financeRecords";
import { roundTo, sum } from "../../../../src/core/rules/rounding";
import { getSaleItemsCost } from "../../../../src/core/rules/saleFinance";
import type { FinanceSale } from "../../../../src/finance/records/financeRecord";
import { cashWallet } from "../../../../src/finance/wallets/paymentWallets";
import { listSaleShares } from "../../../../src/finance/wallets/saleWallets";
import {
  type AccountCheck,
  hasActivePayments,
  type RestaurantAccount,
} from "../../../../src/restaurant/account/restaurantAccount";
import type { RestaurantAnalyticsSummary } from "../../../../src/restaurant/reports/restaurantSummaries";
import type { PlainRecord } from "../../../firestore/values";
import { readNumber, readText } from "../../../plainData";

/** What happened on an evening, noted as simply as a waiter would do it on paper. */
export interface EveningNotes {
  orders: NotedOrder[];
  payments: NotedPayment[];
  /** What guests still owed and weren't charged. */
  waivers: { accountId: string; amount: number }[];
}

/**
 * An order as the guests want it now. Its lines are changed in place when the staff corrects it.
 */
interface NotedOrder {
  id: string;
  /**
   * By the id of the line, so that a correction finds its dish.
   */
  lines: Map<string, { dish: Dish; quantity: number }>;
  /**
   * A void order keeps its lines, because it can be taken up again. listCooked leaves it out until
   * then.
   */
  isVoid: boolean;
}

interface NotedPayment {
  saleId: string;
  accountId: string;
  /**
   * Included in the parts, not added to them. It stays as first noted when money is given back, so
   * readers limit it to what is left.
   */
  tip: number;
  /** What is left of the payment, in the order in which it was paid. */
  parts: { method: string; amount: number }[];
}

/**
 * The uneven prices make shares and costs round. Fish at 33,333 can't be halved, and wine at
 * 50,000 can't be split in three.
 */
export const prices = { soup: 18_000, fish: 33_333, wine: 50_000, cake: 9_001 };
export type Dish = keyof typeof prices;
export const menu = Object.keys(prices) as Dish[];
/**
 * Rounded down to whole numbers: 16,666 for wine and 3,000 for cake. The seeded inventory uses it
 * too, so the cost in the sales can be compared exactly.
 */
export const getCost = (dish: Dish) => Math.floor(prices[dish] / 3);
/**
 * The expected stock is counted down from here. It has to be more than an evening can use, or
 * orders could be refused for want of a dish.
 */
export const STOCK = 10_000;
/** The value of a loyalty point. */
export const POINT_VALUE = 100;

/**
 * Rounds the sum to two decimals, so that tiny errors of fractions don't count as differences.
 */
export const total = <Row>(rows: readonly Row[], read: (row: Row) => number): number => roundTo(sum(rows.map(read)), 2);
/**
 * What is left of a payment, with its tip.
 */
export const getKept = ({ parts }: NotedPayment) => total(parts, ({ amount }) => amount);
/**
 * Returned money reduces the dishes' part first and the tip last, as getKeptMoney does without a
 * returned tip. With 2,000 left and a tip of 3,333 nothing counts for the dishes.
 */
const getConsumption = (payment: NotedPayment) => Math.max(0, getKept(payment) - payment.tip);
const listCooked = (orders: readonly NotedOrder[]) =>
  orders.filter(({ isVoid }) => !isVoid).flatMap(({ lines }) => [...lines.values()]);

/** The records of the cloud. */
export interface EveningRecords {
  orders: (PlainRecord & { id: string })[];
  sales: PlainRecord[];
  inventory: PlainRecord[];
  /** What the shift expects in the drawer, which was empty when it began. */
  expectedCash: unknown;
}

/** Returns the accounts of the cloud, and what their records have in another way than it happened. */
export function compareWithNotes(
  records: EveningRecords,
  notes: EveningNotes,
  former: readonly RestaurantAccount[],
): { accounts: RestaurantAccount[]; differences: string[] } {
  // The first account comes first, whatever its id is: an evening has to be the same each time.
  const accountIds = new Set(
    notes.orders.map(({ id }) => {
      // The account is read from the record and not from the notes, because moving guests can
      // change which one an order belongs to.
      const order = records.orders.find((record) => record.id === id);
      return readText(order ?? {}, "restaurantAccountId");
    }),
  );
  const compared = [...accountIds].map((accountId) => {
    const ofAccount = (record: PlainRecord) => record.restaurantAccountId === accountId;
    const orders = records.orders.filter(ofAccount);
    const own = {
      orders: notes.orders.filter(({ id }) => orders.some((order) => order.id === id)),
      payments: notes.payments.filter((payment) => payment.accountId === accountId),
      waivers: notes.waivers.filter((waiver) => waiver.accountId === accountId),
    };
    // The open orders of an account are given the same view of it, so the first order's copy
    // stands for all.
    const account = orders[0]?.account as RestaurantAccount;
    // Missing when the account is new since the last comparison. The check for being asked again
    // then finds nothing.
    const before = former.find(({ id }) => id === accountId);
    const sales = records.sales.filter((sale) => ofAccount(sale) && sale.status !== "canceled");
    const differences = [
      ...compareAccount(account, own, before),
      ...compareOrders(account, orders),
      ...compareSales(account, sales, own),
    ];
    return { account, differences };
  });
  return {
    accounts: compared.map(({ account }) => account),
    differences: [...compared.flatMap(({ differences }) => differences), ...compareStore(records, notes)],
  };
}

/** Lists the facts that were found in another way than they happened. */
const listDifferences = (facts: Record<string, [found: unknown, happened: unknown]>): string[] =>
  Object.entries(facts)
    .map(([name, values]) => [name, ...values.map((value) => JSON.stringify(value))])
    .filter(([, found, happened]) => found !== happened)
    .map(([name, found, happened]) => `${name}: ${found}, and not ${happened}`);

/**
 * Compares the account's totals, and the sum of its checks, with what was ordered, paid and
 * waived. The checks have to add up to the account, however it is divided.
 */
function compareAccount(account: RestaurantAccount, notes: EveningNotes, before?: RestaurantAccount): string[] {
  const { checks, originalTotal, balanceDue, waivedAmount } = account;
  // It is less when a dish was taken off the account since, or its guests have paid after all.
  const mostWaived = total(notes.waivers, ({ amount }) => amount);
  const ordered = total(listCooked(notes.orders), ({ dish, quantity }) => prices[dish] * quantity);
  // Above zero it is owed, and below zero it was paid too much. With 50,000 due and 60,000 paid
  // for dishes it is -10,000, so the balance has to be 0 and the overpaid amount 10,000.
  const open = total(checks, getDue) - total(notes.payments, getConsumption);
  // A missing balance isn't an integer either, so it is listed as well.
  const isOdd = (check: AccountCheck) => !Number.isInteger(check.balanceDue) || Number(check.balanceDue) < 0;
  // Somebody who has paid mustn't owe again because others order or divide the rest. That holds
  // while the check's own dishes cost the same and no money was given back on the account.
  const isAskedAgain = (check: AccountCheck) => {
    const known = before?.checks.find(({ id }) => id === check.id);
    const wasPaid = known?.balanceDue === 0 && hasActivePayments(known) && known.subtotal === check.subtotal;
    return wasPaid && before?.refundedAmount === account.refundedAmount && check.balanceDue !== 0;
  };
  // The last point can be worth more than what is left for it to pay.
  const hasIdlePoints = ({ loyaltyRedemptionPoints, loyaltyDiscountAmount }: AccountCheck) =>
    loyaltyRedemptionPoints * POINT_VALUE - loyaltyDiscountAmount >= POINT_VALUE;
  // A waiver may have shrunk, so the greater amount is compared with the most that was waived:
  // 3,000 against a noted 5,000 gives 5,000 twice and passes, while 6,000 is listed. Checks that
  // break a rule are compared with an empty list, so the text shows them whole.
  return listDifferences({
    ordered: [originalTotal, ordered],
    "on the checks": [total(checks, ({ subtotal }) => subtotal), ordered],
    paid: [account.paidAmount - account.refundedAmount, total(notes.payments, getKept)],
    "waived at most": [Math.max(waivedAmount, mostWaived), mostWaived],
    "owed, and paid too much": [
      [balanceDue, account.overpaidAmount],
      [Math.max(0, open), Math.max(0, -open)],
    ],
    "owed by the checks": [total(checks, (check) => Number(check.balanceDue)), balanceDue],
    "checks with an impossible balance": [checks.filter(isOdd), []],
    "checks that were paid and owe again": [checks.filter(isAskedAgain), []],
    "checks whose points pay nothing": [checks.filter(hasIdlePoints), []],
  });
}

/**
 * Stops at zero for each check, so that too large a discount on one doesn't pay for another. For
 * 18,000 with 3,000 off, a charge of 777 and points worth 1,000, 14,777 is due.
 */
const getDue = ({ subtotal, discountAmount, chargeAmount, loyaltyDiscountAmount, waivedAmount }: AccountCheck) =>
  Math.max(0, subtotal - discountAmount + chargeAmount - loyaltyDiscountAmount - waivedAmount);

/**
 * Money that is owed needs an open order through which it can be paid, and an order that is served
 * and paid has to close.
 */
function compareOrders({ balanceDue, originalTotal }: RestaurantAccount, orders: readonly PlainRecord[]): string[] {
  const open = orders.filter(({ restaurantOpen }) => restaurantOpen);
  // An account whose dishes were all taken off has a total of 0 and needs no open order.
  const owes = balanceDue !== 0 && originalTotal > 0;
  const isDone = ({ restaurantStatus }: PlainRecord) => balanceDue === 0 && restaurantStatus === "served";
  return listDifferences({
    "an order is open for what is owed": [open.length > 0 || !owes, true],
    "served and paid, but still open": [open.filter(isDone).length, 0],
  });
}

function compareSales(account: RestaurantAccount, sales: readonly PlainRecord[], notes: EveningNotes): string[] {
  const { balanceDue, waivedAmount } = account;
  const { orders, payments } = notes;
  // The expected cost is that of the dishes still on the account, also when one was removed after
  // its payment.
  const cost = total(listCooked(orders), ({ dish, quantity }) => getCost(dish) * quantity);
  const sold = total(sales, (sale) => getSaleItemsCost(sale as FinanceSale));
  // Parts of dishes are rounded. What wasn't charged is in no sale.
  const isWhole = sold - cost <= 2 && (sold - cost >= -2 || waivedAmount > 0);
  // The cost is complete in the sales once all is paid and some of the money was kept. Before
  // that, the cost is compared with itself below and passes.
  const isPaid = balanceDue === 0 && total(payments, getConsumption) > 0;
  return listDifferences({
    sold: [total(sales, (sale) => readNumber(sale, "total")), total(payments, getKept)],
    "cost of the sales": [isPaid && !isWhole ? sold : cost, cost],
  });
}

/**
 * Checks what the accounts share. The cash is counted in two ways, through the finances and
 * through the shift, and both have to agree with the cash parts of the notes.
 */
function compareStore({ orders, sales, inventory, expectedCash }: EveningRecords, notes: EveningNotes): string[] {
  const parts = notes.payments.flatMap((payment) => payment.parts);
  const cash = total(parts, ({ method, amount }) => (method === "cash" ? amount : 0));
  // Sales and paid orders are merged, as the finances do it. If an order counted beside its own
  // sale, the cash would come out too high.
  const counted = mergeFinanceSalesAndPaidOrders(sales, orders) as FinanceSale[];
  const inDrawer = counted.flatMap(listSaleShares).filter(({ walletId }) => walletId === cashWallet.id);
  const cooked = listCooked(notes.orders);
  // Void orders aren't among the cooked ones, so their dishes are expected back in stock.
  const countUsed = (dish: Dish) => total(cooked, (line) => (line.dish === dish ? line.quantity : 0));
  return listDifferences({
    orders: [orders.length, notes.orders.length],
    "cash in the finances": [total(inDrawer, ({ amount }) => amount), cash],
    "cash in the drawer": [expectedCash, cash],
    stock: [
      menu.map((dish) => inventory.find(({ id }) => id === dish)?.stock),
      menu.map((dish) => STOCK - countUsed(dish)),
    ],
  });
}

/** What an accountant gets of the evening. */
export interface EveningReports {
  collected: { rows: PlainRecord[]; totals: PlainRecord };
  ordered: RestaurantAnalyticsSummary;
}

/**
 * Meant for the end of the evening, when all is paid. What was ordered is compared at full price,
 * before discounts, and what was paid without the tips.
 */
export function compareReports({ collected, ordered }: EveningReports, { orders, payments }: EveningNotes): string[] {
  const kept = total(payments, getKept);
  // A tip can't be more than what is left of its payment: of a tip of 3,333 with 2,000 left, 2,000
  // count.
  const tips = total(payments, (payment) => Math.min(payment.tip, getKept(payment)));
  const cooked = total(listCooked(orders), ({ dish, quantity }) => prices[dish] * quantity);
  // Rebuilds what was collected from the columns of a row. The discount is subtracted, and the
  // charge and the tip are added.
  const sumOf = (row: PlainRecord) =>
    readNumber(row, "subtotal") -
    readNumber(row, "discountAmount") +
    readNumber(row, "serviceChargeAmount") +
    readNumber(row, "tipAmount");
  // A third of a dish is off by less than a peso.
  const isOdd = (row: PlainRecord) => Math.abs(sumOf(row) - readNumber(row, "netCollected")) > 1;
  return listDifferences({
    "collected in the export": [collected.totals.netCollected, kept],
    "tips in the export": [total(collected.rows, (row) => readNumber(row, "tipAmount")), tips],
    "rows that don't add up": [collected.rows.filter(isOdd), []],
    "ordered in the report": [ordered.totals.grossRevenue, cooked],
    "dishes in the report": [total(ordered.products, ({ revenue }) => revenue), cooked],
    "paid in the report": [ordered.totals.paidRevenue, roundTo(kept - tips, 2)],
    "tips in the report": [ordered.totals.tipAmount, tips],
  });
}
