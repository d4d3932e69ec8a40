/*
 * Checks the points rules without any interface: how stored settings are repaired, how cents are
 * counted, and how many points a check gives and takes. Cases in dollars normalise their settings
 * inside `inCurrency`, because limits and defaults depend on the currency in force at that moment.
 */
import { expect, test } from "vitest";
import { inCurrency } from "../../core/rules/money";
import { DOLLARS } from "../../core/rules/testing/currencies";
import {
  getEarnedPoints,
  getMaxRedeemableLoyaltyPoints,
  normalizeRestaurantLoyaltySettings,
} from "./restaurantLoyaltyDomain";

test("a field that was cleared or holds too much is read as a number that holds", () => {
  // The empty text and the 0 both count as not filled in and give way to the defaults 1 and 10,
  // while 400 is cut to the limit of 100.
  const stored = {
    enabled: true,
    earnPoints: "",
    earnSpendUnit: "30000",
    pointValue: 0,
    maximumRedemptionPercent: 400,
  };
  expect(normalizeRestaurantLoyaltySettings(stored)).toEqual({
    enabled: true,
    earnPoints: 1,
    earnSpendUnit: 30_000,
    pointValue: 10,
    minimumRedemptionPoints: 100,
    maximumRedemptionPercent: 100,
  });
  expect(normalizeRestaurantLoyaltySettings(undefined).enabled).toBe(false);
});

test("points of a restaurant in dollars can be worth a cent", () => {
  const stored = { earnSpendUnit: 1.1, pointValue: 0.01, maximumRedemptionPercent: 100 };
  const settings = inCurrency(DOLLARS, () => normalizeRestaurantLoyaltySettings(stored));
  expect(settings).toMatchObject(stored);
  const proposed = inCurrency(DOLLARS, () => normalizeRestaurantLoyaltySettings({}));
  expect(proposed).toMatchObject({ earnSpendUnit: 1, pointValue: 0.01 });
  // In binary fractions 3.3 / 1.1 falls just short of 3, so rounding down a plain division would
  // lose a point.
  expect([getEarnedPoints(3.3, settings), getMaxRedeemableLoyaltyPoints(9_999, 20.15, settings)]).toEqual([3, 2015]);
});

// Half of 50,000 is 25,000, which at 10 a point makes 2,500 the most this check takes. Below that
// the customer's balance decides, without its fraction, and a negative amount counts as zero.
test.each([
  { available: 10_000, amount: 50_000, redeemable: 2_500 },
  { available: 120.9, amount: 50_000, redeemable: 120 },
  { available: undefined, amount: 50_000, redeemable: 0 },
  { available: 500, amount: -1, redeemable: 0 },
])("of $available points a check of $amount takes $redeemable", ({ available, amount, redeemable }) => {
  const settings = normalizeRestaurantLoyaltySettings({});
  expect(getMaxRedeemableLoyaltyPoints(available, amount, settings)).toBe(redeemable);
  expect(getEarnedPoints(50_999, settings)).toBe(50);
});
