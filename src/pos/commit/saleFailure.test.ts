import { expect, test } from "vitest";
import { createPosSaleStore } from "../sale/posSaleState";
import { createTestShell } from "../testing/posShell";
import { recordPosSaleFailure } from "./saleFailure";

test("a sale that fails leaves its cart and its step for support", () => {
  const sale = createPosSaleStore({
    cart: [{ id: "coffee", name: "Café", price: 4_500, cost: 0, quantity: 2 }],
    loadedSavedCartId: "cart-1",
  }).getState();
  const shell = createTestShell({ settings: { isOnline: false } });
  recordPosSaleFailure({ sale, shell }, new Error("QuotaExceeded"), { phase: "commit-sale" });
  const kept = localStorage.getItem("quorvi-pos-sale-processing-diagnostics-v1:store:last");
  expect(JSON.parse(kept ?? "")).toEqual(window.__quorviLastPosSaleProcessingError);
  expect(window.__quorviLastPosSaleProcessingError).toMatchObject({
    phaseLabel: "guardado de venta",
    error: { message: "QuotaExceeded" },
    context: { isOnline: false, loadedSavedCart: true, loadedCatalogOrder: false },
    cartItems: [{ name: "Café", quantity: 2 }],
  });
});
