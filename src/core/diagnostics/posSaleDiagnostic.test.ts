/*
 * Checks how a failed sale is described and stored: the limits on size, the newest ten per store,
 * and a device whose storage is broken or full. The tests read `localStorage` directly, so `KEY`
 * has to match the prefix that the storing code uses. Storage is cleared before each test, because
 * the lists would otherwise grow from one to the next.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { buildPosSaleDiagnostic, storePosSaleDiagnostic } from "./posSaleDiagnostic";

const KEY = "quorvi-pos-sale-processing-diagnostics-v1:";

beforeEach(() => localStorage.clear());

test("a failed sale is described in a bounded space", () => {
  const line = { id: "p1", name: `Café\n ${"x".repeat(200)}`, quantity: "2", variant: { id: "v1", name: "Grande" } };
  const error = Object.assign(new TypeError("Interno"), { code: "denied", quorviInventorySyncMessage: "Sin stock" });
  const diagnostic = buildPosSaleDiagnostic({
    phase: " commit-sale ",
    error,
    cart: Array.from({ length: 30 }, () => line),
    inventoryPlan: [{ productId: "p1", after: { stock: 1 } }],
    loadedSavedCartId: " ",
  });
  // The phase keeps its outer spaces, while the label is looked up by the trimmed text. The
  // inventory message wins over the error's own.
  expect(diagnostic).toMatchObject({
    phase: " commit-sale ",
    phaseLabel: "guardado de venta",
    error: { name: "TypeError", code: "denied", message: "Sin stock" },
    context: { cartCount: 30, inventoryDeltaCount: 1, isOnline: true, loadedSavedCart: false },
    inventoryPlan: [{ productId: "p1", hasBefore: false, hasAfter: true, afterKeys: ["stock"] }],
  });
  // Only twelve of the thirty lines are kept, though `cartCount` still tells the full number.
  expect(diagnostic.cartItems).toHaveLength(12);
  expect(diagnostic.cartItems[0]).toMatchObject({
    productId: "p1",
    quantity: 2,
    variantId: "v1",
    variantName: "Grande",
  });
  // The line break and the space after it become one space. `Café` and that space take 5 of the
  // 140 characters, which leaves 135 of the 200 x.
  expect(diagnostic.cartItems[0]?.name).toMatch(/^Café x{135}$/);
  expect(buildPosSaleDiagnostic({ error: "Se cayó" })).toMatchObject({
    phaseLabel: "",
    error: { name: "Error", code: "", message: "Se cayó" },
  });
});

test("the device keeps each store's newest ten", () => {
  for (let sale = 1; sale <= 11; sale++) {
    storePosSaleDiagnostic(buildPosSaleDiagnostic({ activeStoreId: "s1", error: `Falla ${sale}` }));
  }
  storePosSaleDiagnostic(buildPosSaleDiagnostic({ error: "Otra tienda" }));
  const kept = JSON.parse(localStorage.getItem(`${KEY}s1`) ?? "");
  expect(kept).toHaveLength(10);
  // Eleven were stored, so the first one has dropped out.
  expect([kept[0].error.message, kept[9].error.message]).toEqual(["Falla 11", "Falla 2"]);
  expect(JSON.parse(localStorage.getItem(`${KEY}s1:last`) ?? "")).toEqual(kept[0]);
  expect(JSON.parse(localStorage.getItem(`${KEY}store`) ?? "")).toHaveLength(1);
});

test("a full device and a broken list are no second failure", () => {
  // This is not valid JSON, and the list is expected to start anew with one entry.
  localStorage.setItem(`${KEY}store`, "{");
  storePosSaleDiagnostic(buildPosSaleDiagnostic({}));
  expect(JSON.parse(localStorage.getItem(`${KEY}store`) ?? "")).toHaveLength(1);
  const setItem = vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new DOMException("full", "QuotaExceededError");
  });
  expect(() => storePosSaleDiagnostic(buildPosSaleDiagnostic({}))).not.toThrow();
  setItem.mockRestore();
});
