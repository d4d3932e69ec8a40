/*
 * Checks the kitchen's three summaries: dishes still to be made, orders ready to go out, and
 * figures on times and counts. Most orders pass through readRestaurantOrder first, so the
 * summaries get normalized lines, while the metrics test hands over raw rows with broken values on
 * purpose.
 */
import { expect, test } from "vitest";
import { readRestaurantOrder } from "../orders/restaurantOrder";
import { aggregateKitchenProduction, buildExpeditionRows, summarizeKitchenMetrics } from "./production";

const NOW = Date.parse("2026-05-02T19:00:00Z");
/**
 * A negative number gives a time after NOW: minutesAgo(-120) is two hours ahead.
 */
const minutesAgo = (minutes: number) => new Date(NOW - minutes * 60_000).toISOString();

/**
 * The spread is shallow, so a kitchen given in more replaces the whole object and has to name its
 * status again.
 */
const dish = (name: string, status: string, more: object = {}) => ({
  name,
  productId: name.toLowerCase(),
  kitchen: { status, stationId: "kitchen" },
  ...more,
});
const order = (id: string, ...items: object[]) =>
  readRestaurantOrder({ id, orderNumber: `R-${id}`, restaurantSource: "table", tableLabel: `Mesa ${id}`, items });

test("what is still to be made is summed by dish, variant and add-ons, the most first", () => {
  const orders = [
    order("1", dish("Ajiaco", "queued", { quantity: 2 }), dish("Ajiaco", "ready"), dish("Ñame", "missing")),
    order(
      "2",
      dish("Ajiaco", "preparing", { quantity: 0.5 }),
      dish("Ajiaco", "held", { addonNames: ["Sin crema"] }),
      dish("Ábaco", "queued", { kitchen: { status: "queued", stationId: "bar" } }),
    ),
  ];
  // Ready and missing lines drop out, so Ñame has no row. The 0.5 portion counts as 1, which makes
  // 2 + 1 = 3. At an equal 1, Ábaco comes before Ajiaco, which a plain comparison of character
  // codes would reverse.
  expect(
    aggregateKitchenProduction(orders).map(({ name, key, quantity, held, queued, preparing }) => [
      name,
      key,
      quantity,
      held,
      queued,
      preparing,
    ]),
  ).toEqual([
    ["Ajiaco", "ajiaco|", 3, 0, 2, 1],
    ["Ábaco", "ábaco|", 1, 0, 1, 0],
    ["Ajiaco", "ajiaco||Sin crema", 1, 1, 0, 0],
  ]);
  expect(aggregateKitchenProduction(orders, "bar")).toMatchObject([{ name: "Ábaco", stationLabel: "Bar" }]);
});

test("the kitchen reads how much of a dish is ordered for later", () => {
  const [now, tonight] = [order("1", dish("Ajiaco", "queued")), order("2", dish("Ajiaco", "queued", { quantity: 6 }))];
  const orders = [now, { ...tonight, scheduledFor: minutesAgo(-120) }];
  expect(aggregateKitchenProduction(orders, "all", NOW)).toMatchObject([{ quantity: 7, queued: 7, scheduled: 6 }]);
  // The order is now 20 minutes away and no longer counts as scheduled, though its time hasn't
  // come. The total stays at 7, since scheduled is a part of it and not an addition.
  const later = Date.parse(minutesAgo(-100));
  expect(aggregateKitchenProduction(orders, "all", later)).toMatchObject([{ quantity: 7, scheduled: 0 }]);
});

test("an order goes out once each of its lines is ready", () => {
  const drink = (status: string) => dish("Jugo", status, { quantity: 3, kitchen: { status, stationId: "bar" } });
  const rows = buildExpeditionRows([
    order("1", drink("missing"), dish("Ajiaco", "ready"), drink("ready")),
    order("2", dish("Ajiaco", "ready")),
    order("3"),
  ]);
  // These figures count lines, whatever their quantity. An order without lines has 0 of 0 ready
  // and still doesn't go out.
  expect(rows.map((row) => [row.readyLines, row.totalLines, row.hasMissing, row.readyForExpedition])).toEqual([
    [2, 3, true, false],
    [1, 1, false, true],
    [0, 0, false, false],
  ]);
  // Stations count portions instead: two drink lines of 3 make 6 for the bar, 3 ready and 3
  // missing.
  expect(rows[0]?.stationRows).toEqual([
    { id: "bar", label: "Bar", total: 6, ready: 3, missing: 3 },
    { id: "kitchen", label: "Cocina", total: 1, ready: 1, missing: 0 },
  ]);
});

test("the kitchen's figures leave out times that can't be", () => {
  const timed = (kitchen: object) => ({ kitchen: { prepMinutes: 10, ...kitchen } });
  const rows = [
    {
      submittedAt: minutesAgo(30),
      receivedAt: minutesAgo(27.5),
      retryCount: "2",
      duplicatePreventedCount: -4,
      abandoned: true,
      lines: [
        timed({ status: "ready", startedAt: minutesAgo(20), readyAt: minutesAgo(11) }),
        timed({ status: "ready", startedAt: minutesAgo(20), readyAt: minutesAgo(10) }),
        timed({ status: "preparing", startedAt: minutesAgo(10) }),
        timed({ status: "missing" }),
      ],
    },
    // Received before it was sent: one of the clocks is wrong.
    { submittedAt: minutesAgo(5), receivedAt: minutesAgo(6), items: [timed({ status: "queued" })], retryCount: "none" },
  ];
  // Receiving took 30 - 27.5 = 2.5 minutes; the second row's -1 is left out of the average.
  // Preparation took 9 and 10 minutes, so 9.5. The line being prepared has used 10 of its 10
  // minutes and is overdue already. A retry count of "none" and a negative duplicate count both
  // add 0.
  expect(summarizeKitchenMetrics(rows, { now: NOW })).toEqual({
    orderCount: 2,
    activeLineCount: 2,
    overdueLineCount: 1,
    missingLineCount: 1,
    separateCheckCount: 0,
    retryCount: 2,
    duplicatePreventedCount: 0,
    abandonedCount: 1,
    averageReceivedMinutes: 2.5,
    averageLinePrepMinutes: 9.5,
  });
  // No more than 200 of the 250 rows are counted, and an average without any times is 0 rather
  // than NaN.
  expect(summarizeKitchenMetrics(Array.from({ length: 250 }, () => ({})))).toMatchObject({
    orderCount: 200,
    averageLinePrepMinutes: 0,
  });
});
