/*
 * Checks when a cart keeps its link to a buyer's order once the inbox changes. Each case builds a
 * sale linked to order o1, puts one inbox row with the same id in the shell, and lets settleSale
 * decide. The cart must come out the same in all three cases.
 */
import { expect, test } from "vitest";
import { createPosSaleStore } from "../sale/posSaleState";
import { settleSale } from "../sale/saleRules";
import { createTestShell } from "../testing/posShell";

const cart = [{ id: "soap", name: "Jabón", price: 3_000, cost: 0, quantity: 1 }];
const order = { id: "o1", publicFormId: "f1", createdAt: "2026-03-01" };

test.each([
  { what: "a corrected order stays", inbox: { ...order, customerName: "Eva" }, isLinked: true },
  { what: "one that its buyer has sent anew goes", inbox: { ...order, createdAt: "2026-03-02" }, isLinked: false },
  {
    what: "one that is being charged stays",
    inbox: { ...order, createdAt: "2026-03-02" },
    isProcessing: true,
    isLinked: true,
  },
])("of the buyers' orders in a cart $what, and the lines stay in any case", ({ inbox, isProcessing, isLinked }) => {
  const link = { loadedCatalogOrderId: "o1", loadedCatalogOrder: order };
  // The same state is passed twice below, so nothing but the inbox row and isProcessing can make
  // the outcome differ between the cases.
  const sale = createPosSaleStore({ cart, ...link, isProcessing }).getState();
  const settled = settleSale(sale, sale, createTestShell({ data: { catalogOrders: [inbox] } }));
  expect(settled).toMatchObject({
    cart,
    ...(isLinked ? link : { loadedCatalogOrderId: "", loadedCatalogOrder: null }),
  });
});
