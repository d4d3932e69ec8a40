import { expect, test } from "vitest";
import {
  applyDispatchPolicy,
  correctDispatchPolicy,
  createDispatchedPolicy,
  isDispatchStockPending,
} from "./inventoryDispatch";

/** As older versions left it. */
const waiting = { policyVersion: 1, status: "pending_dispatch", stockApplied: false };

test.each([
  { what: "waits for its parcel", inventoryDispatch: waiting, isPending: true },
  { what: "was reserved", inventoryDispatch: createDispatchedPolicy(), isPending: false },
  { what: "came back from a text", inventoryDispatch: { policyVersion: "1" }, isPending: true },
  { what: "is older than the policy", inventoryDispatch: undefined, isPending: false },
])("the stock of an order that $what is still to be taken: $isPending", ({ inventoryDispatch, isPending }) => {
  expect(isDispatchStockPending({ inventoryDispatch })).toBe(isPending);
});

const move = (productId: string, before: number, after: number) => ({
  productId,
  before: { stock: before },
  after: { stock: after },
});

test("an order that is changed on its way notes what it holds by then", () => {
  const inventoryPlan = [move("soap", 4, 1), move("tea", 5, 4)];
  const inventoryDispatch = applyDispatchPolicy(
    { inventoryDispatch: waiting },
    { now: "before", selectedProfile: null, inventoryPlan },
  );
  // Two soaps less, no tea, and a candle more.
  const change = { now: "now", inventoryPlan: [move("soap", 9, 11), move("tea", 4, 5), move("candle", 2, 1)] };
  expect(correctDispatchPolicy({ inventoryDispatch }, change)).toEqual({
    ...inventoryDispatch,
    updatedAt: "now",
    inventoryPlan: [move("soap", 12, 11), move("candle", 2, 1)],
  });
  expect(correctDispatchPolicy({ inventoryDispatch: createDispatchedPolicy() }, change)).toBeUndefined();
});
