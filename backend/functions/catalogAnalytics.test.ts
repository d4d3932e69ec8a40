/*
 * Sends catalog events as a buyer without an account and reads the figures back as the store's
 * owner. The documents are written again before each test, but the daily counts aren't cleared, so
 * visits recorded in one test would show up in the sums of a later one.
 */
import { httpsCallable } from "firebase/functions";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import type { CatalogAnalyticsSummary } from "../../src/catalog/metrics/catalogMetrics";
import { listLastDays } from "../catalogAnalytics/dailyCounts";
import type { PlainRecord } from "../firestore/values";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { type Backend, startBackend } from "../startBackend";
import { type Client, connectClient } from "../testing/connectClient";

let backend: Backend;
let owner: Client;
let buyer: Client;
beforeAll(async () => {
  backend = await startBackend({ port: 0 });
  [owner, buyer] = await Promise.all([
    connectClient(backend, { email: "metrics@quorvi.test" }),
    connectClient(backend),
  ]);
});
afterAll(async () => {
  await Promise.all([owner.close(), buyer.close()]);
  await backend.close();
});

const call = <Answer = unknown>(client: Client, name: string, request: PlainRecord) =>
  httpsCallable<PlainRecord, Answer>(client.functions, name)(request).then(({ data }) => data);
const record = (events: PlainRecord[], catalogId = "cafe-alma") =>
  call(buyer, "catalogAnalyticsRecordEvent", { catalogId, events });
const summarize = (periodDays: number) =>
  call<CatalogAnalyticsSummary>(owner, "catalogAnalyticsGetSummary", {
    ownerUid: owner.uid,
    storeId: "s1",
    periodDays,
  });

beforeEach(() =>
  backend.database.change((draft) => {
    const account = new PlainDocuments(draft, accountDataPath(owner.uid));
    account.set("stores", "s1", { name: "Café Alma" });
    for (const [id, name] of [
      ["soap", "Jabón"],
      ["tea", "Té"],
    ] as const) {
      account.set("inventory", id, { storeId: "s1", name });
    }
    // Belongs to another store of the same owner, so a view of it must not appear among the
    // products of s1.
    account.set("inventory", "elsewhere", { storeId: "s2", name: "Otro" });
    new PlainDocuments(draft, "").set("public_catalogs", "cafe-alma", { ownerUid: owner.uid, storeId: "s1" });
  }),
);

test("a store reads how often its catalog and its products were seen, and strangers can make nothing up", async () => {
  const view = { name: "product_view", source: "search" };
  // The second event counts as a visit in spite of its capitals, but its source becomes "other".
  // The fourth has an unknown name and is dropped.
  await record([
    { name: "catalog_visit", source: "search" },
    { name: "CATALOG_VISIT", source: "<script>" },
    { name: "catalog_visit", source: "search" },
    { name: "buyer_phone", source: "3001234567" },
    { ...view, productId: "soap", productName: "Otro nombre" },
  ]);
  // All five views count in the total, which makes 6 with the one of soap. Only the two of tea are
  // credited to a product. Five pieces put in the cart are one event.
  await record([
    ...["tea", "tea", "elsewhere", "nobody", "a/b"].map((productId) => ({ ...view, productId })),
    { name: "add_to_cart", product: { id: "soap" }, quantity: 5 },
    { name: "checkout_started" },
    { name: "order_submitted" },
  ]);
  const summary = await summarize(7);
  // One order from three visits is 33.33 percent. Today is the last of the seven days, and the
  // name of the soap comes from the inventory, not from the event.
  expect(summary).toEqual({
    totals: { visits: 3, productViews: 6, addToCart: 1, checkoutStarts: 1, orders: 1 },
    conversionRate: 33.33,
    days: listLastDays(7).map((date, index) => ({ date, visits: index === 6 ? 3 : 0 })),
    sources: [
      { source: "search", visits: 2 },
      { source: "other", visits: 1 },
    ],
    products: [
      { productId: "tea", productName: "Té", views: 2, addToCart: 0 },
      { productId: "soap", productName: "Jabón", views: 1, addToCart: 1 },
    ],
  });
  // Everything was recorded today, so one day gives the same totals as the week.
  expect((await summarize(1)).totals).toEqual(summary.totals);
});

test("there are figures for a day, a week, a month and three, and for no other period", async () => {
  await expect(summarize(365)).rejects.toMatchObject({ code: "functions/invalid-argument" });
});

test("nothing is counted for a catalog that doesn't exist, nor of more events than a page sends", async () => {
  // One more than the 20 that are allowed. Without the first, the batch passes that limit and
  // fails only because of the catalog.
  const visits = Array.from({ length: 21 }, () => ({ name: "catalog_visit" }));
  await expect(record(visits)).rejects.toMatchObject({ code: "functions/invalid-argument" });
  await expect(record(visits.slice(1), "another")).rejects.toMatchObject({ code: "functions/not-found" });
});

test("a day begins at midnight in Colombia", () => {
  // Colombia is five hours behind UTC, so 04:59 UTC on March 1 is still 23:59 on February 28, and
  // a minute later March begins.
  expect(listLastDays(2, Date.parse("2026-03-01T04:59:00Z"))).toEqual(["2026-02-27", "2026-02-28"]);
  expect(listLastDays(1, Date.parse("2026-03-01T05:00:00Z"))).toEqual(["2026-03-01"]);
});
