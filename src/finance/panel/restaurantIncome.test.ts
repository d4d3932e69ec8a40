/*
 * Checks how restaurant sales are sorted by channel, named and added up to income. The sums
 * separate three things that are easily confused: sales, accounts, which may be paid in several
 * sales, and working days, which may run past midnight.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import type { Fields } from "../../core/rules/cloudValues";
import { getRestaurantAccountName, getRestaurantSaleChannel } from "./restaurantChannels";
import { buildRestaurantIncome, isPaidWithin } from "./restaurantIncome";

// The cases fix which sign wins. Enabled shipping beats the word "mesa", a word for pickup beats a
// table number, and a table code beats the word "counter". An empty source is passed over for the
// next field, and an unknown word ends at the counter.
test.each<{ sale: Fields; channel: string }>([
  { sale: { restaurantSource: " Domicilio " }, channel: "delivery" },
  { sale: { serviceMode: "mesa", shipping: { enabled: true } }, channel: "delivery" },
  { sale: { restaurantSource: "", fulfillmentType: "take_away", tableNumber: 4 }, channel: "pickup" },
  { sale: { channel: "counter", tableCode: "T-4" }, channel: "table" },
  { sale: { diningOption: "on_site" }, channel: "table" },
  { sale: { orderChannel: "whatsapp" }, channel: "counter" },
])("$sale was served at the $channel", ({ sale, channel }) => {
  expect(getRestaurantSaleChannel(sale)).toBe(channel);
});

test("an account goes by its guest, or by its table", () => {
  // The guest's name comes before the table's label, and the number is used only when there is
  // neither.
  const names = [{ customerSnapshot: { name: " Eva " }, tableLabel: "Terraza" }, { tableNumber: 4 }, {}];
  expect(names.map(getRestaurantAccountName)).toEqual(["Eva", "Mesa 4", "Cuenta sin nombre"]);
});

test("a night's last guests belong to the day that the restaurant says", () => {
  // Each sale counts 3 items, because the negative quantity adds nothing. Three sales thus have 9
  // items, or 3 for each account.
  const sell = (id: string, sale: Fields) => ({
    id,
    total: 30_000,
    items: [{ quantity: 3 }, { quantity: -1 }],
    ...sale,
  });
  const sales = [
    sell("a", {
      date: "2026-03-07T21:00:00",
      businessDate: "2026-03-07",
      tableNumber: 1,
      total: 32_000,
      tipAmount: 2_000,
    }),
    sell("b", { date: "2026-03-08T00:40:00", businessDate: "2026-03-07", tableNumber: 2 }),
    sell("c", { operationalDate: "2026-03-08T12:00:00", total: 60_000 }),
  ];
  // Sale "a" brings in 30,000, its total of 32,000 less the tip. With 30,000 and 60,000 more that
  // makes 120,000, or 40,000 for each of three accounts.
  expect(buildRestaurantIncome(sales)).toEqual({
    accountCount: 3,
    revenue: 120_000,
    tips: 2_000,
    averageTicket: 40_000,
    averageItems: 3,
    operationalDayCount: 2,
    channels: [
      { channel: "table", label: "A mesa", count: 2, revenue: 60_000 },
      { channel: "counter", label: "Mostrador / caja", count: 1, revenue: 60_000 },
    ],
  });
  // Two sales with the same account and check are one bill, so the average is 60,000 and not
  // 30,000.
  const inParts = ["d", "e"].map((id) => sell(id, { restaurantAccountId: "night", restaurantCheckId: "check-1" }));
  expect(buildRestaurantIncome(inParts)).toMatchObject({ accountCount: 1, averageTicket: 60_000 });
  const march8 = { start: new Date(2026, 2, 8), end: new Date(2026, 2, 9) };
  // Periods go by the moment of payment: "b" was paid after midnight and counts on the 8th, though
  // its working day is the 7th. "c" has no date of its own and goes by its operational date.
  expect(sales.map((sale) => isPaidWithin(sale, march8))).toEqual([false, true, true]);
  // With no accounts the averages are 0 rather than the NaN that dividing by zero would give.
  expect(buildRestaurantIncome([])).toMatchObject({ averageTicket: 0, averageItems: 0, channels: [] });
});

test("what is sold at the counter late in the evening counts for that day, though it is tomorrow in UTC", () => {
  // Bogotá is five hours behind UTC, so 04:50 on the 8th is 23:50 on the 7th there, the same day
  // as the first sale.
  vi.stubEnv("TZ", "America/Bogota");
  // Registered before the assertion, so the time zone is restored even if the test fails.
  onTestFinished(() => void vi.unstubAllEnvs());
  const sales = ["2026-03-07T17:00:00Z", "2026-03-08T04:50:00Z"].map((operationalDate) => ({
    id: operationalDate,
    operationalDate,
  }));
  expect(buildRestaurantIncome(sales).operationalDayCount).toBe(1);
});
