/*
 * Checks how a closed count and the sales around it settle on one stock, by running sales through
 * the backend's delta code and then correcting the result. The fixtures build up a product record
 * step by step, so its noted changes and count marks come from the same functions that produce
 * them elsewhere. Further tests cover lots, sales that arrive after the count, and the times
 * reported by unreliable clocks.
 */
import { expect, test } from "vitest";
import { applyStockDelta } from "../../../backend/stock/stockDelta";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { correctCountedStock } from "./countedStock";
import { getCountTime, readMoveTime } from "./stockChanges";

/**
 * Every time has the same UTC format, since count times and sale times are compared as text.
 */
const at = (time: string) => `2026-03-05T${time}:00.000Z`;
/**
 * Without noted changes, changes count as known from `updatedAt` on, so a count at 10:00 is still
 * covered.
 */
const rice: InventoryProduct = { id: "rice", name: "Arroz", stock: 100, updatedAt: at("08:00") };

/** Applies a sale as the cloud does. */
const sell = (product: InventoryProduct, soldAt: string, arrivedAt = soldAt): InventoryProduct => ({
  ...product,
  ...applyStockDelta({ ...product }, { productId: "rice", stockDelta: -1 }, arrivedAt, soldAt),
});

/** One unit with a code of its own was sold after the count. */
const soldLastCoded = {
  ...rice,
  ...applyStockDelta(
    { ...rice, barcodes: [{ code: "R-1", quantity: 1 }] },
    { productId: "rice", stockDelta: -1, barcodeDeltas: [{ code: "R-1", delta: -1 }] },
    at("11:00"),
  ),
};

/** Applies a count by people whose device has heard of none of these sales. */
const count = (product: InventoryProduct, countedAt: string, physicalStock?: number) => {
  // The device expected 100 and found 98. This difference is used only if `physicalStock` is
  // missing or the notes don't reach back to the count.
  const counted = { componentId: "", correction: 98 - 100, countedAt, physicalStock };
  return correctCountedStock(product, counted)?.patch.stock;
};

/**
 * The stock is 98 afterwards, but only the sale at 12:00 comes after a count at 10:00.
 */
const soldTwice = sell(sell(rice, at("09:00"), at("11:00")), at("12:00"));
const soldAllDay = Array.from({ length: 50 }, (_, minute) => at(`12:${String(minute + 10)}`)).reduce(
  (product, time) => sell(product, time),
  soldTwice,
);

// The first case gives 98 - 1 = 97, the second 98 - 2 = 96. After 52 sales the stock is 48 and
// only 40 changes are kept, so the notes begin at 12:19 and 48 - 2 = 46 applies. A stock of 90
// doesn't match the noted 98, which leaves 90 - 2 = 88.
test.each([
  { counts: "goes by what lay there", product: soldTwice, physicalStock: 98, stock: 97 },
  { counts: "of an older version goes by what its device knew", product: soldTwice, stock: 96 },
  { counts: "from before the changes that are known does too", product: soldAllDay, physicalStock: 98, stock: 46 },
  {
    counts: "of a product that was changed without a note does too",
    product: { ...soldTwice, stock: 90, updatedAt: at("13:00") },
    physicalStock: 98,
    stock: 88,
  },
  {
    counts: "of a product whose codes have no units any more does too",
    product: soldLastCoded,
    physicalStock: 98,
    stock: 97,
  },
])("a count $counts", ({ product, physicalStock, stock }) => {
  expect(count(product, at("10:00"), physicalStock)).toBe(stock);
});

test("a count takes what is missing out of the oldest lot, and what is left there sells for its own price", () => {
  const lots = [
    { id: "old", remaining: 2, price: 4_000, createdAt: at("06:00") },
    { id: "new", remaining: 98, price: 4_500, createdAt: at("07:00") },
  ];
  const counted = { componentId: "", correction: -2, countedAt: at("10:00"), physicalStock: 98 };
  const patch = correctCountedStock({ ...rice, price: 4_000, stockLots: lots }, counted)?.patch;
  expect(patch).toMatchObject({ stock: 98, price: 4_500, stockLots: [{ remaining: 0 }, { remaining: 98 }] });
});

// The count took the unit off already, so the late sale turns the correction from -1 into 0 and
// leaves the stock alone. A sale after the count gets no such allowance.
test("a sale from before the count finds its unit, also where nothing is left", () => {
  const stockCounts = { stock: { correction: -1, countedAt: at("10:00") } };
  const soldOut = { ...rice, stock: 0, stockCounts };
  const late = sell(soldOut, at("09:00"), at("11:00"));
  expect(late).toMatchObject({ stock: 0, stockCounts: { stock: { correction: 0 } } });
  expect(() => sell(soldOut, at("11:00"))).toThrow("Stock insuficiente");
});

test("a count on a device whose clock is slow comes after the sales that it knows", () => {
  expect(getCountTime(soldTwice, "stock", at("11:59"))).toBe(at("12:00"));
  expect(getCountTime(soldTwice, "stock", at("12:30"))).toBe(at("12:30"));
});

test.each([
  { device: "without a network since the morning", said: at("08:00"), time: at("08:00") },
  { device: "of an older version", said: "", time: at("12:00") },
  { device: "that is ahead", said: at("12:01"), time: at("12:00") },
  { device: "that has lost the date", said: "2015-01-01T00:00:00.000Z", time: at("12:00") },
])("what a device $device says moved at $time", ({ said, time }) => {
  // An empty time parses to NaN, which fails both range checks and so yields the current time.
  expect(readMoveTime(said, at("12:00"))).toBe(time);
});
