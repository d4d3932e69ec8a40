/*
 * Checks which records `addCreditAdvances` adds for open credit, with which amounts and which
 * date.
 */
import { expect, test } from "vitest";
import { addCreditAdvances } from "./orderAdvances";

/**
 * Of 90,000, 40,000 are still owed, which leaves the 50,000 that `credit` names as paid.
 */
const order = { id: "p1", orderNumber: "QV-1", paymentMethod: "Fiado", total: 90_000, layawayRemainingBalance: 40_000 };
const credit = { ...order, layawayPaidAmount: 50_000 };
/**
 * Its category and order id make this an advance for the same order, so only 50,000 - 20,000 =
 * 30,000 is added.
 */
const noted = { id: "f1", type: "capital", category: "made_to_order_partial_payment", orderId: "p1", amount: 20_000 };
/**
 * Without an order id it can't be matched to the credit, so the full 50,000 is added.
 */
const byHand = { id: "f2", type: "payment_wallet", movementType: "wallet_deposit", walletId: "cash", amount: 20_000 };

test("money for open credit stays in the month in which it was paid, whatever becomes of the order since", () => {
  const changed = { ...credit, layawayLastPaidAt: "2026-06-18", updatedAt: "2026-09-01" };
  expect(addCreditAdvances([], [changed])).toMatchObject([{ date: "2026-06-18" }]);
});

test.each([
  { what: "what a customer has paid of it", orders: [credit], finances: [], amounts: [50_000] },
  { what: "nothing once all is paid", orders: [{ ...credit, layawayRemainingBalance: 0 }], finances: [], amounts: [] },
  { what: "nothing of voided credit", orders: [{ ...credit, status: "canceled" }], finances: [], amounts: [] },
  { what: "what was noted for its order only once", orders: [credit], finances: [noted], amounts: [20_000, 30_000] },
  { what: "beside money that names no order", orders: [credit], finances: [byHand], amounts: [20_000, 50_000] },
])("open credit brings $what", ({ orders, finances, amounts }) => {
  // The order matters too: given records come first and added advances follow.
  expect(addCreditAdvances(finances, orders).map(({ amount }) => amount)).toEqual(amounts);
});
