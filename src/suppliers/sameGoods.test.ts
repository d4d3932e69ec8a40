/*
 * Checks when a scanned delivery is matched with a purchase typed by hand. One matching purchase
 * is the base, and each further case changes a single field that must prevent the match.
 */
import { expect, test } from "vitest";
import { normalizeSupplierPurchase, type SupplierPurchaseInput } from "./purchases";
import { findSameGoods } from "./sameGoods";

const items = [{ productId: "shirt", variantId: "m", productName: "Camisa", quantity: 2 }];
/**
 * Quantities are texts here and numbers in the purchase, yet "2" has to match 2. The row without a
 * product must not disturb the search.
 */
const goods = [
  { productId: "", quantity: "1" },
  { productId: "shirt", variantId: "m", componentId: "", quantity: "2" },
];

test.each<[string, Partial<SupplierPurchaseInput>, boolean]>([
  ["the same goods", {}, true],
  ["another quantity", { items: [{ ...items[0], quantity: 3 }] }, false],
  ["another variant", { items: [{ ...items[0], variantId: "l" }] }, false],
  ["another supplier's", { supplierId: "sol" }, false],
  ["those of an earlier delivery", { createdAt: "2026-03-04T15:00:00.000Z" }, false],
  ["those of a purchase that was taken back", { status: "cancelled" }, false],
  ["those of another scanned invoice", { invoiceFingerprint: "f" }, false],
])("whoever scans an invoice hears of what was typed by hand: %s", (_, changes, isFound) => {
  const typed = { supplierId: "granos", createdAt: "2026-03-06T15:00:00.000Z", items, ...changes };
  const delivery = { supplierId: "granos", since: "2026-03-05", goods, isScanned: true };
  // The status is put back after normalizing, which leaves it out. Otherwise the cancelled case
  // would look like a valid purchase.
  expect(Boolean(findSameGoods(delivery, [{ ...normalizeSupplierPurchase(typed), status: changes.status }]))).toBe(
    isFound,
  );
});
