/*
 * Checks the report functions against a real database object and, in one test, OrderSum by itself.
 * One database, filled with the sample restaurant, is shared by the tests, and later tests add
 * stores, orders and sales to the same account. They therefore depend on running in order: the
 * site count of 2 holds only because the café is added afterwards.
 */
import { afterAll, expect, test } from "vitest";
import type {
  RestaurantAnalyticsSummary,
  RestaurantMultiSiteSummary,
} from "../../src/restaurant/reports/restaurantSummaries";
import { Database } from "../database";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { OrderSum } from "../restaurant/figures/sumOrders";
import { addSampleRestaurant, SAMPLE_RESTAURANT_ID } from "../samples/restaurant/sampleRestaurant";
import { callFrom } from "../testing/callFrom";
import { restaurantReportFunctions as functions } from "./restaurantReports";

const database = await Database.open();
afterAll(() => database.close());
await addSampleRestaurant(database, { uid: "ana", name: "Ana", email: "ana@shop.test" });

/**
 * The request is spread last, so a test can replace any default, such as the store or the period.
 * The cast only tells the compiler which summary to expect; nothing checks it at run time.
 */
const ask = <Summary>(name: string, request = {}) =>
  callFrom("10.0.0.1", { database, functions, caller: { uid: "ana", provider: "google.com" } }, name, {
    ownerUid: "ana",
    storeId: SAMPLE_RESTAURANT_ID,
    profileId: "fogon-owner",
    periodDays: 7,
    ...request,
  }) as unknown as Promise<{ summary: Summary }>;

test("a restaurant's figures add up, whichever way they are looked at", async () => {
  // Reads the orders past the report, so that the expected sum is worked out independently. No
  // date is filtered here, so the comparison needs the counted sample orders to lie within the
  // seven days asked for.
  const orders = await database.change((draft) =>
    new PlainDocuments(draft, accountDataPath("ana")).find("orders", { storeId: SAMPLE_RESTAURANT_ID }),
  );
  // Canceled orders add nothing to the count or the revenue; the report counts them apart.
  const counted = orders.map(([, order]) => order).filter(({ restaurantStatus }) => restaurantStatus !== "canceled");
  const expected = counted.reduce((sum, { total }) => sum + Number(total), 0);

  const { summary } = await ask<RestaurantAnalyticsSummary>("restaurantAnalyticsSummary");
  const { totals, profitability } = summary;
  expect(totals).toMatchObject({ orderCount: counted.length, canceledOrders: 1, grossRevenue: expected });
  expect(totals.paidRevenue + totals.pendingRevenue).toBe(expected);
  // Each breakdown must add up to the whole revenue, so an order left out of one, or put in two of
  // its rows, makes this fail.
  for (const rows of [summary.hours, summary.channels, summary.products]) {
    expect(rows.reduce((sum, { revenue }) => sum + revenue, 0)).toBe(expected);
  }
  const ofTables = summary.channels.find(({ id }) => id === "table");
  expect(summary.tables.reduce((sum, row) => sum + row.orders, 0)).toBe(ofTables?.orders);
  expect(profitability.totals).toMatchObject({ coveredRevenue: expected, coveragePercent: 100 });
  // Eight is not one of the periods on offer, and toThrow needs only a part of the message.
  await expect(ask("restaurantAnalyticsSummary", { periodDays: 8 })).rejects.toThrow("Elige");
});

test("a table that orders twice gets one ticket, and what the owner takes down isn't its guests' own order", () => {
  const orders = new OrderSum("America/Bogota");
  const order = { restaurantSource: "table", createdAt: "2026-03-05T20:00:00.000Z", total: 30_000 };
  // All three orders share the account "first", so they make one ticket: 3 × 30,000 / 1 = 90,000.
  // With a ticket for each order the average would be 30,000.
  orders.add({ ...order, id: "first", account: { id: "first" }, profileId: "", profileNameSnapshot: "Comensales" });
  // The empty profileId is the same as in the order before, so only the name snapshot can keep the
  // two rows apart.
  orders.add({ ...order, id: "more", account: { id: "first" }, profileId: "", profileNameSnapshot: "Administrador" });
  // Without a profile or a name the order falls to "Comensales", which brings that row to 2.
  orders.add({ ...order, id: "nameless", account: { id: "first" } });
  const { totals, waiters } = orders.describe(false);
  expect(totals).toMatchObject({ orderCount: 3, averageTicket: 90_000 });
  expect(waiters.map(({ label, orders }) => [label, orders])).toEqual([
    ["Comensales", 2],
    ["Administrador", 1],
  ]);
});

test("an account's restaurants stand side by side, without its shops and those that are closed", async () => {
  await database.change((draft) => {
    const account = new PlainDocuments(draft, accountDataPath("ana"));
    // Only "terrace" should join the sample restaurant, which makes 2 sites: "old" is archived and
    // "shop" has no restaurant settings.
    const restaurant = { businessType: "restaurant", restaurant: { enabled: true } };
    account.set("stores", "terrace", { ...restaurant, name: "La Terraza" });
    account.set("stores", "old", { ...restaurant, archived: true });
    account.set("stores", "shop", { name: "La Esquina" });
    const order = { storeId: "terrace", restaurantMode: true, restaurantOpen: true, total: 10_000 };
    // A period of seven days starts at midnight six days back, so the order from eight days ago
    // falls outside it, and the terrace is left with one order of 10,000.
    const at = (daysAgo: number) => new Date(Date.now() - daysAgo * 86_400_000).toISOString();
    account.set("orders", "now", { ...order, createdAt: at(0) });
    account.set("orders", "earlier", { ...order, createdAt: at(8) });
  });
  const { summary } = await ask<RestaurantMultiSiteSummary>("restaurantMultiSiteSummary");
  expect(summary.coverage).toEqual({ restaurantSiteCount: 2, truncated: false });
  const terrace = summary.sites.find(({ id }) => id === "terrace");
  expect(terrace).toMatchObject({
    name: "La Terraza",
    activeOrderCount: 1,
    totals: { orderCount: 1, grossRevenue: 10_000 },
  });
  expect(summary.sites.reduce((sum, { totals }) => sum + totals.grossRevenue, 0)).toBe(summary.totals.grossRevenue);
});

test("what guests pay at the counter at once counts among a café's orders", async () => {
  // Sales need both times: the report pages through them by updatedAt but decides by createdAt
  // whether they belong to the period.
  const place = { storeId: "coffee", createdAt: new Date().toISOString(), updatedAt: new Date().toISOString() };
  // The items come to 2 × 7,000 + 6,000 = 20,000, and their costs to 2 × 1,500 + 2,000 = 5,000.
  const items = [
    { productId: "latte", name: "Capuchino", price: 7_000, cost: 1_500, quantity: 2 },
    { productId: "bun", name: "Croissant", price: 6_000, cost: 2_000, quantity: 1 },
  ];
  await database.change((draft) => {
    const account = new PlainDocuments(draft, accountDataPath("ana"));
    account.set("stores", "coffee", { businessType: "restaurant", restaurant: { enabled: true }, name: "Café Norte" });
    account.set("profiles", "coffee-owner", { storeId: "coffee", role: "master", name: "Ana" });
    account.set("sales", "cups", { ...place, items, total: 18_000, discountAmount: 2_000 });
    account.set("sales", "voided", { ...place, items, total: 20_000, status: "canceled" });
    // The order of this table counts, and not its payment besides.
    account.set("sales", "check", { ...place, items, total: 20_000, restaurantAccountId: "table-1" });
  });
  const request = { storeId: "coffee", profileId: "coffee-owner" };
  const { summary } = await ask<RestaurantAnalyticsSummary>("restaurantAnalyticsSummary", request);
  // Only "cups" counts as an order, and as fully paid. The voided sale shows up in canceledOrders
  // alone.
  expect(summary.totals).toEqual({
    orderCount: 1,
    grossRevenue: 18_000,
    paidRevenue: 18_000,
    pendingRevenue: 0,
    averageTicket: 18_000,
    tipAmount: 0,
    discountAmount: 2_000,
    canceledOrders: 1,
  });
  // The discount of 2,000 on 20,000 is spread over the products, 10% each: 14,000 becomes 12,600
  // and 6,000 becomes 5,400.
  expect(summary.products.map(({ label, revenue }) => [label, revenue])).toEqual([
    ["Capuchino", 12_600],
    ["Croissant", 5_400],
  ]);
  expect(summary.channels).toMatchObject([{ label: "Mostrador", orders: 1 }]);
  const { summary: compared } = await ask<RestaurantMultiSiteSummary>("restaurantMultiSiteSummary");
  // The margin is taken after the discount: (18,000 − 5,000) / 18,000 = 72.2%.
  expect(compared.sites.find(({ id }) => id === "coffee")).toMatchObject({
    totals: { orderCount: 1, grossRevenue: 18_000 },
    activeOrderCount: 0,
    profitability: { marginPercent: 72.2 },
  });
});
