/*
 * Pins down what a buyer pays: the price range on a product's card, the price of one ordered unit,
 * and how a dish's hourly offers and prices by way of ordering change both. The two helpers build
 * a dish with offers from 22:00 to 02:00 in Bogotá's time, and a test overrides just the fields it
 * is about. The tests of offers pass their own moment, so the machine's clock doesn't matter.
 * Where they pass no channel, the page's address decides, which means the counter here.
 */
import { expect, test } from "vitest";
import { getLineUnitPrice, getProductPriceRange } from "./productPrices";
import { getRestaurantSchedulePromotion, getServiceChannel } from "./schedulePrices";

// A dearer variant or a priced add-on turns showFrom on, but an add-on leaves max alone. With no
// price of its own, the product takes that of its first variant, 8,000.
test.each([
  { what: "dearer variants", variants: [10_000, 12_000], price: 10_000, max: 12_000, showFrom: true },
  { what: "variants at its price", variants: [10_000, 0], price: 10_000, max: 10_000, showFrom: false },
  { what: "a priced extra", addons: [500], price: 10_000, max: 10_000, showFrom: true },
  { what: "no price but its variants'", own: 0, variants: [8_000, 9_000], price: 8_000, max: 9_000, showFrom: true },
])("a product with $what costs $price", ({ own = 10_000, variants = [], addons = [], ...range }) => {
  // Without a restaurantMenu, neither the hour nor the channel plays a part.
  const product = {
    price: own,
    variants: variants.map((price) => ({ name: String(price), price })),
    addons: addons.map((price) => ({ name: "Queso", price })),
  };
  expect(getProductPriceRange(product)).toMatchObject({
    price: range.price,
    max: range.max,
    showFrom: range.showFrom,
  });
});

test("a line costs what was chosen: a variant may be free where the store says so", () => {
  const addons = [{ name: "Queso", capital: 300, profit: 200 }];
  // The variant's price replaces the product's and the add-on's 300 + 200 come on top: 12,000 +
  // 500.
  expect(getLineUnitPrice({ price: 10_000 }, addons, { name: "Grande", price: 12_000 })).toBe(12_500);
  // An empty price means the product's own: 10,000 + 500.
  expect(getLineUnitPrice({ price: 10_000 }, addons, { name: "Igual", price: "" })).toBe(10_500);
  // The flag hasDifferentCost makes 0 a real price instead of a missing one.
  expect(getLineUnitPrice({ price: 10_000 }, [], { name: "Muestra", price: 0, hasDifferentCost: true })).toBe(0);
});

/**
 * Empty days, channels and dates set no limit, so by default the offer holds each night.
 */
const offer = (fields: object) => ({
  id: "a",
  label: "",
  badge: "",
  kind: "happy_hour" as const,
  priority: 0,
  enabled: true,
  startsOn: "",
  endsOn: "",
  days: [],
  channels: [],
  start: "22:00",
  end: "02:00",
  price: 9_000,
  ...fields,
});

/**
 * The null and empty channel prices fall back to 12,000.
 */
const dish = (...schedulePrices: ReturnType<typeof offer>[]) => ({
  price: 12_000,
  restaurantMenu: {
    schedulePrices,
    channelPrices: { table: 11_000, pickup: null, delivery: "", counter: null },
    timeZone: "America/Bogota",
  },
});

/** 2026-03-06 was a Friday. */
test.each([
  { at: "2026-03-06T21:59", applies: false },
  { at: "2026-03-06T23:30", applies: true },
  { at: "2026-03-07T01:59", applies: true },
  { at: "2026-03-07T02:00", applies: false },
  { at: "2026-03-06T01:00", applies: false },
  { at: "2026-03-07T23:00", applies: false },
])("Friday's happy hour until two in the morning, at $at: $applies", ({ at, applies }) => {
  const now = new Date(`${at}:00-05:00`);
  // A weekday and a range of one date must agree: 01:59 on Saturday still belongs to Friday's
  // offer, while 01:00 on Friday belongs to Thursday's.
  for (const day of [{ days: [5] }, { startsOn: "2026-03-06", endsOn: "2026-03-06" }]) {
    expect(getRestaurantSchedulePromotion(dish(offer(day)), { now }) !== null).toBe(applies);
  }
});

test("the cheapest offer of the hour wins, then the more important one", () => {
  const now = new Date("2026-03-06T23:30:00-05:00");
  const find = (...entries: object[]) => getRestaurantSchedulePromotion(dish(...entries.map(offer)), { now })?.id;
  expect(find({ id: "a" }, { id: "b", price: 8_500 }, { id: "c", price: 1, enabled: false })).toBe("b");
  // At equal prices priority 2 wins, and the offer for tables is out because this order is at the
  // counter.
  expect(find({ id: "a" }, { id: "b", priority: 2 }, { id: "c", price: 1, channels: ["table"] })).toBe("b");
  // Equal start and end leave no minute in between, and a price of 0 is no offer.
  expect(find({ id: "a", start: "00:00", end: "00:00" }, { id: "b", price: 0 })).toBeUndefined();
});

test("sizes with prices of their own keep them at any hour, and a card shows the lowest once all have one", () => {
  const now = new Date("2026-03-06T23:30:00-05:00");
  const size = (name: string, price: number | "") => ({ name, price, hasDifferentCost: price !== "" });
  const readCard = (...variants: ReturnType<typeof size>[]) => {
    const beer = { ...dish(offer({})), variants };
    const { price, showFrom } = getProductPriceRange(beer, { now });
    const bill = variants.map((variant) => getLineUnitPrice(beer, [], variant, { now }));
    return { price, showFrom, offer: getRestaurantSchedulePromotion(beer, { now })?.price, bill };
  };
  // The happy hour is on, yet no offer comes back, since no size would be sold at the dish's
  // price.
  expect(readCard(size("Jarra", 30_000), size("Vaso", 14_000))).toEqual({
    price: 14_000,
    showFrom: true,
    offer: undefined,
    bill: [30_000, 14_000],
  });
  // One size without its own price is enough to bring the offer back, and that size pays it.
  expect(readCard(size("Jarra", 30_000), size("Vaso", ""))).toMatchObject({ offer: 9_000, bill: [30_000, 9_000] });
});

test("at the table a dish has that price, and what the hour takes off counts from there", () => {
  const now = new Date("2026-03-06T23:30:00-05:00");
  const [channel, usual] = [getServiceChannel("?servicio=mesa"), getServiceChannel("")];
  expect(getProductPriceRange(dish(), { now, channel }).price).toBe(11_000);
  expect(getProductPriceRange(dish(), { now, channel: usual }).price).toBe(12_000);
  expect(getProductPriceRange(dish(offer({})), { now, channel }).price).toBe(9_000);
  // Savings are 11,000 - 9,000, not counted from the usual 12,000. The badge is the fallback for
  // an offer with neither badge nor label.
  expect(getRestaurantSchedulePromotion(dish(offer({})), { now, channel })).toMatchObject({
    badge: "Promoción",
    regularPrice: 11_000,
    savings: 2_000,
  });
});
