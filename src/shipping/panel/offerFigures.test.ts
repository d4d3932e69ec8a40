/*
 * Checks when shipping counts as part of the collected money, and how a parcel is put into words.
 * Offers pass through the real normalizer first, so these cases also depend on how it reads raw
 * quotes.
 */
import { expect, test } from "vitest";
import { normalizeEnvios99QuoteOptions } from "../quotes/quoteOptions";
import { describePackage, isShippingIncludedInOption } from "./offerFigures";

const makeOffers = (...quotes: object[]) =>
  normalizeEnvios99QuoteOptions(quotes.map((quote, position) => ({ carrierName: `Carrier ${position}`, ...quote })));

/**
 * Sits exactly on the limit: 100,000 for the goods plus 14,000 for shipping is 114,000, so one
 * peso less must fail.
 */
const included = {
  estimatedPrice: 14_000,
  baseDeclaredValue: 100_000,
  declaredValue: 114_000,
  shippingChargeMode: "included_in_cod",
};

test.each([
  ["counts once the price is the one for the whole amount", {}, true],
  ["counts when only the request says so", { shippingChargeMode: "", quoteRequest: included }, true],
  ["doesn't count below the goods and their shipping", { declaredValue: 113_999 }, false],
  ["doesn't count while its price is being settled", { stabilizationPending: true }, false],
  ["doesn't count where the price couldn't be settled", { stabilizationFailed: true }, false],
  ["doesn't count where the carrier deducts it", { shippingChargeMode: "deduct_from_cod" }, false],
])("shipping in the collection %s", (_, changes, isIncluded) => {
  const [offer] = makeOffers({ ...included, ...changes });
  // If normalizing dropped the quote, `offer` would be undefined, which fails both the true and
  // the false cases.
  expect(offer && isShippingIncludedInOption(offer)).toBe(isIncluded);
});

// A weight that isn't a number becomes 0, and one missing side drops the whole size.
test.each([
  [{ peso: 1.5, alto: 10, largo: 20.55, ancho: "15" }, "1,5 kg - 10 cm x 20,6 cm x 15 cm"],
  [{ peso: "much", alto: 10, largo: 20 }, "0 kg"],
  [{}, ""],
])("a package of %o is %j", (request, text) => {
  expect(describePackage(request)).toBe(text);
});
