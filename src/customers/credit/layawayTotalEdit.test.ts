import { expect, test } from "vitest";
import { findLayawayForSale, findOrderForLayaway } from "./layawayLinks";
import { buildLayawayTotalEditPatch, getLayawayEditBlockReason } from "./layawayTotalEdit";

const NOW = "2026-03-05T10:00:00.000Z";

test.each([
  { layaway: { status: "Con saldo", total: 90, remainingBalance: 40 }, reason: /^$/ },
  { layaway: { status: "CANCELLED" }, reason: /anulados o eliminados/ },
  { layaway: { status: "con_saldo", total: 90, paidAmount: 90 }, reason: /pagado por completo/ },
  { layaway: { status: "paid", settledByOrderEdit: true }, reason: /^$/ },
])("store credit $layaway can be changed unless: $reason", ({ layaway, reason }) => {
  expect(getLayawayEditBlockReason(layaway)).toMatch(reason);
});

test.each([
  { total: 30_000, changed: { ok: false, code: "layaway-total-below-paid-amount", paidAmount: 40_000 } },
  {
    total: 40_000,
    changed: {
      layawayPatch: { status: "paid", paymentStatus: "paid", settledByOrderEdit: true, paidAt: NOW },
      orderPatch: { layawayRemainingBalance: 0 },
    },
  },
  {
    total: 100_000,
    changed: {
      remainingBalance: 60_000,
      layawayPatch: { status: "con_saldo", paymentStatus: "partial", settledByOrderEdit: false, paidAt: "" },
      orderPatch: { layawayPaidAmount: 40_000, layawayRemainingBalance: 60_000 },
    },
  },
])("with 40.000 paid, a total of $total gives $changed", ({ total, changed }) => {
  expect(buildLayawayTotalEditPatch({ total: 90_000, remainingBalance: 50_000 }, total, NOW)).toMatchObject(changed);
});

const own = { storeId: "s1", orderNumber: "QV-7" };
const layaways = [
  { ...own, id: "m1-layaway", orderId: "", updatedAt: "2026-03-01", clientMutationId: "m1" },
  { ...own, id: "l2", orderId: "o2", updatedAt: "2026-03-02" },
  { ...own, id: "l3", orderId: "o3", storeId: "s2", updatedAt: "2026-03-09" },
];
test.each([
  { sale: { layawayId: "layaway-m1-layaway" }, id: "m1-layaway" },
  { sale: { sourceType: "layaway", sourceId: "l2" }, id: "l2" },
  { sale: { sourceType: "layaway", id: "layaway-l2" }, id: "l2" },
  { sale: { sourceType: "order", sourceId: "l2" }, id: "l2" },
  { sale: { id: "o2" }, id: "l2" },
  { sale: { id: "o3" }, id: undefined },
  { sale: { id: "o9", orderNumber: " QV-7 " }, id: "m1-layaway" },
  { sale: { id: "o9", orderNumber: "QV-7", layawayId: "gone" }, id: undefined },
  { sale: { id: "o9", orderNumber: "QV-7", clientMutationId: "m9" }, id: undefined },
])("$sale belongs to the store credit $id", ({ sale, id }) => {
  expect(findLayawayForSale(sale, layaways, "s1")?.id).toBe(id);
});

test.each([
  { layaway: { id: "l1", orderId: "o1" }, id: "o1" },
  { layaway: { id: "l1", orderId: "" }, id: "o2" },
  { layaway: { id: "l9", orderNumber: "QV-7" }, id: "o1" },
  { layaway: { id: "l9" }, id: undefined },
  { layaway: { id: "l9", orderNumber: "QV-7", orderId: "gone" }, id: undefined },
  { layaway: { id: "l9", orderNumber: "QV-7", clientMutationId: "m9" }, id: undefined },
])("$layaway is shown by the order $id", ({ layaway, id }) => {
  const orders = [
    { ...own, id: "o1", clientMutationId: "m1" },
    { storeId: "s1", id: "o2", sourceType: "layaway", sourceId: "layaway-l1" },
  ];
  expect(findOrderForLayaway(layaway, orders, "s1")?.id).toBe(id);
});
