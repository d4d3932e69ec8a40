/*
 * Checks which stock changes lead to an alert. The cases compare whole dedupe keys, so they also
 * fix the format of a key and the order of its parts.
 */
import { expect, test } from "vitest";
import { findStockAlerts } from "./stockThresholds";

const settings = { storeId: "s1", threshold: 20, source: "pos", now: new Date("2026-03-05T23:30:00Z") };
const OUT = "inventory_out_of_stock_detected:s1:pan:2026-03-05";
/**
 * Unlike the key for sold-out products, this one includes the threshold and the source.
 */
const LOW = "inventory_low_stock_detected:s1:pan:20:2026-03-05:pos";

test.each([
  { before: 25, after: 15, told: [LOW] },
  { before: 21, after: 20, told: [LOW] },
  { before: 15, after: 10, told: [] },
  { before: 3, after: 0, told: [OUT] },
  { before: 0, after: 0, told: [] },
  { before: 10, after: 25, told: [] },
  { before: undefined, after: 5, told: [] },
  { before: 25, after: 15, threshold: 0, told: [] },
])("from $before to $after units with the threshold $threshold", ({ before, after, threshold = 20, told }) => {
  const change = { productId: "pan", before: { stock: before }, after: { stock: after } };
  const alerts = findStockAlerts([change], { ...settings, threshold });
  expect(alerts.map(({ dedupeKey }) => dedupeKey)).toEqual(told);
});

test("a sale tells of five products at most, wherever they stand among the others", () => {
  const changes = Array.from({ length: 9 }, (_, index) => ({
    productId: `p${index}`,
    before: { stock: index < 3 ? 100 : 1 },
    after: { stock: index < 3 ? 99 : 0 },
  }));
  // The first three go from 100 to 99 and stay above 20, so they use up none of the five places.
  // Six products sell out, and p8 is cut.
  expect(findStockAlerts(changes, settings).map(({ productId }) => productId)).toEqual(["p3", "p4", "p5", "p6", "p7"]);
});
