import { expect, test } from "vitest";
import { wasEnteredBy } from "../../core/rules/closedBooks";
import { renewOpenAdvances } from "./openAdvances";

const [before, closedAt, after] = ["2026-12-20T15:00:00.000Z", "2027-01-02T15:00:00.000Z", "2027-01-09T15:00:00.000Z"];
const cake = { id: "cake", paymentMethod: "Efectivo", paymentStatus: "partial", createdAt: before };
const advance = {
  id: "advance",
  category: "made_to_order_down_payment",
  orderId: "cake",
  amount: 30_000,
  date: before,
};

test.each([
  { what: "work that is open and lost comes back", isBack: true },
  { what: "work that the store still has doesn't", isLost: false },
  { what: "work that was paid off doesn't", order: { paymentStatus: "paid" } },
  { what: "work that was called off doesn't", order: { status: "canceled" } },
  { what: "work in a backup from before the close doesn't", generatedAt: before },
  { what: "a sale doesn't", finance: { category: "sale" } },
])("an advance of the closed year for $what", ({ isBack = false, isLost = true, order, generatedAt, finance }) => {
  const localData = { orders: [{ ...cake, ...order }], finances: [{ ...advance, ...finance }] };
  const backup = renewOpenAdvances({ generatedAt: generatedAt ?? after, localData }, closedAt, () => isLost);
  const [renewed] = (backup.localData as typeof localData).finances;
  expect(renewed).toMatchObject({ date: before, amount: 30_000 });
  expect(wasEnteredBy({ ...renewed }, closedAt)).toBe(!isBack);
});
