/*
 * Checks how stored payment and delivery-platform settings are completed and cleaned before use.
 * Each payment case sends one stored value through three nestings and compares both the accepted
 * ids and the labels made from them. The platform test reads the same rows twice, once for use and
 * once for editing, where incomplete rows must survive.
 */
import { expect, test } from "vitest";
import { normalizeRestaurantAggregators } from "./aggregators";
import { getRestaurantPosPaymentLabels, normalizeRestaurantPaymentSettings } from "./paymentSettings";

const everything = ["cash", "card", "transfer"];

test.each([
  {
    stored: { acceptedMethods: ["Card", " CASH ", "card"] },
    accepted: ["card", "cash"],
    labels: ["Efectivo", "Tarjeta"],
  },
  { stored: { methods: ["transfer"] }, accepted: ["transfer"], labels: ["Transferencia"] },
  { stored: { acceptedMethods: ["bitcoin"] }, accepted: everything, labels: ["Efectivo", "Tarjeta", "Transferencia"] },
  { stored: {}, accepted: everything, labels: ["Efectivo", "Tarjeta", "Transferencia"] },
])("with $stored a restaurant takes $accepted", ({ stored, accepted, labels }) => {
  // Bare settings, settings under paymentSettings and a whole store must read alike, because the
  // reader unwraps a level only where it exists.
  for (const settings of [stored, { paymentSettings: stored }, { restaurant: { paymentSettings: stored } }]) {
    // Ids keep the stored order while labels follow the fixed list: "Card", " CASH ", "card" gives
    // card, cash, yet Efectivo comes before Tarjeta.
    expect(normalizeRestaurantPaymentSettings(settings).acceptedMethods).toEqual(accepted);
    expect(getRestaurantPosPaymentLabels(settings)).toEqual(labels);
  }
});

test("discounts are given unless the restaurant said no", () => {
  expect(normalizeRestaurantPaymentSettings({}).discountsEnabled).toBe(true);
  expect(normalizeRestaurantPaymentSettings({ paymentSettings: { discountsEnabled: false } }).discountsEnabled).toBe(
    false,
  );
});

test("each delivery platform has its place, and a row that is half filled in counts for nothing yet", () => {
  const whole = { providerProductId: "r-1", productId: "p-1" };
  const half = { providerProductId: "r-2", productId: " " };
  const stored = {
    providers: [
      { id: "uber", requested: true },
      { id: " generic_bridge ", requested: true, mappings: [half, whole] },
    ],
  };
  // Unknown uber goes, rappi is filled in though nothing was stored for it, and the padded
  // generic_bridge is still recognised.
  expect(normalizeRestaurantAggregators(stored)).toEqual({
    contractVersion: "restaurant-aggregators-v1",
    providers: [
      { id: "rappi", requested: false, externalStoreId: "", mappings: [] },
      { id: "generic_bridge", requested: true, externalStoreId: "", mappings: [whole] },
    ],
  });
  const edited = normalizeRestaurantAggregators(stored, { preserveIncomplete: true });
  expect(edited.providers[1]?.mappings).toEqual([{ ...half, productId: "" }, whole]);
  const mappings = [half, ...Array.from({ length: 600 }, () => whole)];
  // Of 601 rows 499 remain: the half-filled one uses up a place within the limit before it is
  // dropped.
  expect(
    normalizeRestaurantAggregators({ providers: [{ id: "rappi", mappings }] }).providers[0]?.mappings,
  ).toHaveLength(499);
});
