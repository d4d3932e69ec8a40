/*
 * Sums up a restaurant's orders into the figures of its report. Orders go one by one into `add`,
 * which keeps sums, rows and accounts but not the orders, and `describe` turns these into a
 * summary once the last page is in. Revenue and dishes come from the orders themselves, while
 * payments, tips, debts and discounts come from accounts, counted once per account id because
 * orders of a table may share one. A sale at the counter has no order, so readCounterOrder shapes
 * it into one that `add` can take.
 */
import { toFields } from "../../../src/core/rules/cloudValues";
import { toPercent } from "../../../src/core/rules/money";
import { isVoid } from "../../../src/core/rules/orderState";
import { toAmount } from "../../../src/core/rules/recordAmounts";
import { roundTo, sum } from "../../../src/core/rules/rounding";
import { firstText } from "../../../src/core/rules/text";
import { readWallClock } from "../../../src/core/rules/wallClock";
import type {
  AnalyticsRow,
  ProfitRow,
  RestaurantAnalyticsSummary,
} from "../../../src/restaurant/reports/restaurantSummaries";
import type { PlainRecord } from "../../firestore/values";
import { readNumber, readRecords, readText } from "../../plainData";

/**
 * Rankings are cut to this length after sorting. The hours and the total of dish revenue are taken
 * from uncut rows.
 */
const MOST_ROWS = 50;

const channels: Record<string, string> = {
  table: "Mesas",
  pickup: "Para llevar",
  delivery: "Domicilios",
  counter: "Mostrador",
};

/** Guests who pay at the counter at once have ordered, too, though no kitchen hears of it. Their sale is all that tells. */
export function readCounterOrder(sale: PlainRecord): PlainRecord {
  const total = readNumber(sale, "total");
  const lines = readRecords(sale, "items").map((item) => ({
    ...item,
    subtotal: readNumber(item, "price") * readNumber(item, "quantity"),
  }));
  // The lines are scaled so that they add up to what was paid. With lines of 6,000 and 4,000 and a
  // total of 9,000, the paid part is 0.9 and the lines become 5,400 and 3,600. If the lines add up
  // to 0, the paid part is 0, which avoids a division by zero.
  const listed = sum(lines.map(({ subtotal }) => subtotal));
  // A discount is taken off the whole sale.
  const paidPart = listed && total / listed;
  const isCanceled = isVoid(sale);
  // The account of a canceled sale is left empty because `add` counts the accounts of canceled
  // orders, too. It has no id, so the sale's own id stands for it there.
  return {
    id: sale.id,
    createdAt: sale.createdAt,
    restaurantSource: "counter",
    restaurantStatus: isCanceled ? "canceled" : "closed",
    total,
    items: lines.map((line) => ({ ...line, subtotal: roundTo(line.subtotal * paidPart, 2) })),
    account: isCanceled ? {} : { paidAmount: total, discountAmount: sale.discountAmount },
  };
}

/** Rows that grow with each order, by the id of what they are about. */
class Rows {
  private readonly rows = new Map<string, AnalyticsRow>();

  add(id: string, label: string, { orders = 1, quantity = 0, revenue }: Partial<AnalyticsRow> & { revenue: number }) {
    // The first label seen for an id stays, even if later orders bring another one.
    const row = this.rows.get(id) ?? { id, label, orders: 0, quantity: 0, revenue: 0 };
    row.orders += orders;
    // Rounding at each step keeps binary fractions from piling up: 0.1 + 0.2 is stored as 0.3.
    row.quantity = roundTo(row.quantity + quantity, 3);
    row.revenue = roundTo(row.revenue + revenue, 2);
    this.rows.set(id, row);
  }

  list(): AnalyticsRow[] {
    return [...this.rows.values()];
  }

  listLargest(): AnalyticsRow[] {
    // `list` returns a new array, so sorting it leaves the order of the map alone.
    return this.list()
      .sort((one, other) => other.revenue - one.revenue)
      .slice(0, MOST_ROWS);
  }
}

/** Adds up a restaurant's orders, one page at a time, without keeping them. */
export class OrderSum {
  orderCount = 0;
  activeOrderCount = 0;
  private canceledOrders = 0;
  private grossRevenue = 0;
  /** The accounts that say what guests have paid and still owe. Several orders can share one. */
  private readonly accounts = new Map<string, PlainRecord>();
  /** The ids of the accounts of all orders that count. A table that orders three times gets one ticket. */
  private readonly tickets = new Set<string>();
  private readonly by = {
    products: new Rows(),
    hours: new Rows(),
    channels: new Rows(),
    tables: new Rows(),
    waiters: new Rows(),
  };
  /** The known cost of each dish, by its id. */
  private readonly costs = new Map<string, { cost: number; coveredRevenue: number; isCovered: boolean }>();

  constructor(private readonly timeZone: unknown) {}

  add(order: PlainRecord): void {
    // The account of a canceled order counts, too: its guests may not have their money back yet.
    const account = toFields(order.account);
    // An order whose account has no id counts as an account and a ticket of its own.
    const accountId = firstText(account.id, order.id);
    // Orders that share an account each carry a copy of it. If three orders show the same 30,000
    // paid, adding up all copies would give 90,000, so the first one met stays and the others are
    // passed over.
    if (!this.accounts.has(accountId)) this.accounts.set(accountId, account);
    if (order.restaurantStatus === "canceled") {
      this.canceledOrders += 1;
      return;
    }
    const revenue = readNumber(order, "total");
    this.orderCount += 1;
    this.tickets.add(accountId);
    this.grossRevenue = roundTo(this.grossRevenue + revenue, 2);
    if (order.restaurantOpen === true) this.activeOrderCount += 1;
    this.addToRows(order, revenue);
    this.addDishes(order);
  }

  get ticketCount(): number {
    return this.tickets.size;
  }

  private addToRows(order: PlainRecord, revenue: number): void {
    const { hours, channels: byChannel, tables, waiters } = this.by;
    const source = readText(order, "restaurantSource");
    const quantity = sum(readRecords(order, "items").map((item) => readNumber(item, "quantity")));
    const counted = { quantity, revenue };
    // The shifted date holds the restaurant's local time in its UTC fields, so the hour can be cut
    // from the ISO text: "2026-03-05T19:30:00.000Z" gives "19".
    const hour = readWallClock(new Date(readText(order, "createdAt")), this.timeZone)
      .toISOString()
      .slice(11, 13);
    hours.add(hour, `${hour}:00`, counted);
    byChannel.add(source, channels[source] ?? "Otros", counted);
    // Tables and waiters are ranked by table orders alone.
    if (source !== "table") return;
    const table = firstText(order.tableLabel, order.tableNumber) || "Sin mesa";
    tables.add(firstText(order.tableId) || table, table, counted);
    // Orders that guests send from their own phones have no waiter.
    const waiter = firstText(order.profileNameSnapshot) || "Comensales";
    waiters.add(firstText(order.profileId) || waiter, waiter, counted);
  }

  private addDishes(order: PlainRecord): void {
    const counted = new Set<string>();
    for (const item of readRecords(order, "items")) {
      const name = firstText(item.name, item.productName);
      const id = firstText(item.productId) || name;
      const [quantity, revenue] = [readNumber(item, "quantity"), readNumber(item, "subtotal")];
      // A dish on two lines of one order, with 2 and 1 servings, adds 3 to its quantity but 1 to
      // its orders.
      this.by.products.add(id, name, { orders: counted.has(id) ? 0 : 1, quantity, revenue });
      counted.add(id);
      const cost = toAmount(item.cost) || toAmount(item.unitCost);
      // A cost of 0 means that it isn't known. If a dish sells twice for 10,000 and one line has a
      // cost of 4,000, its covered revenue is 10,000 and its cost 4,000, but the dish is not
      // covered, and later lines can't change that back.
      const known = this.costs.get(id) ?? { cost: 0, coveredRevenue: 0, isCovered: true };
      this.costs.set(id, {
        cost: roundTo(known.cost + cost * quantity, 2),
        coveredRevenue: roundTo(known.coveredRevenue + (cost ? revenue : 0), 2),
        isCovered: known.isCovered && cost > 0,
      });
    }
  }

  describe(truncated: boolean): RestaurantAnalyticsSummary {
    const { orderCount, ticketCount, grossRevenue, canceledOrders } = this;
    const { products, hours, channels: byChannel, tables, waiters } = this.by;
    const accounts = [...this.accounts.values()];
    const total = (name: string) => roundTo(sum(accounts.map((account) => readNumber(account, name))), 2);
    const tipAmount = total("tipAmount");
    // Tips and refunds are part of the paid amount and come off it: 50,000 paid, with 10,000
    // refunded and a tip of 5,000, leaves 35,000. The average is per ticket, not per order, and 0
    // without tickets.
    return {
      totals: {
        orderCount,
        grossRevenue,
        paidRevenue: roundTo(total("paidAmount") - total("refundedAmount") - tipAmount, 2),
        pendingRevenue: total("balanceDue"),
        averageTicket: ticketCount && grossRevenue / ticketCount,
        tipAmount,
        discountAmount: roundTo(total("discountAmount") + total("loyaltyDiscountAmount") + total("waivedAmount"), 2),
        canceledOrders,
      },
      products: products.listLargest(),
      hours: hours.list().sort((one, other) => (one.id < other.id ? -1 : 1)),
      channels: byChannel.listLargest(),
      tables: tables.listLargest(),
      waiters: waiters.listLargest(),
      profitability: this.describeProfit(),
      coverage: { truncated, source: "orders", includedCount: orderCount, aggregateDayCount: 0 },
    };
  }

  describeProfit(): RestaurantAnalyticsSummary["profitability"] {
    const costs = [...this.costs.values()];
    const coveredRevenue = roundTo(sum(costs.map((known) => known.coveredRevenue)), 2);
    const estimatedRecipeCost = roundTo(sum(costs.map(({ cost }) => cost)), 2);
    // Uncut rows are needed here, or the share of covered revenue would come out too high once
    // dishes exceed the limit of the ranking.
    const dishRevenue = sum(this.by.products.list().map(({ revenue }) => revenue));
    return {
      totals: {
        coveredRevenue,
        estimatedRecipeCost,
        ...describeMargin(coveredRevenue, estimatedRecipeCost),
        coveragePercent: getPercent(coveredRevenue, dishRevenue),
      },
      rows: this.by.products.listLargest().map((row): ProfitRow => {
        const { cost = 0, isCovered = false } = this.costs.get(row.id) ?? {};
        return {
          ...row,
          recipeCovered: isCovered,
          estimatedRecipeCost: cost,
          ...describeMargin(row.revenue, cost),
          missingReason: isCovered ? "" : "Falta el costo de su receta",
        };
      }),
    };
  }
}

function describeMargin(revenue: number, cost: number) {
  const estimatedGrossProfit = roundTo(revenue - cost, 2);
  return { estimatedGrossProfit, marginPercent: getPercent(estimatedGrossProfit, revenue) };
}

/**
 * Without revenue the percentage is 0 instead of a division by zero.
 */
const getPercent = (part: number, whole: number): number => (whole ? toPercent(part, whole, 1) : 0);
