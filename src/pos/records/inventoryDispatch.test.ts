/*
 * Checks when an order's stock still has to be taken.
 */
import { expect, test } from "vitest";
import { createDispatchedPolicy, createPendingDispatchPolicy, isDispatchStockPending } from "./inventoryDispatch";

// A version stored as text counts as 1, and a missing stockApplied counts as not taken. An order
// without a policy has nothing pending.
test.each([
  { what: "waits for its parcel", inventoryDispatch: createPendingDispatchPolicy(), isPending: true },
  { what: "was reserved", inventoryDispatch: createDispatchedPolicy(), isPending: false },
  { what: "came back from a text", inventoryDispatch: { policyVersion: "1" }, isPending: true },
  { what: "is older than the policy", inventoryDispatch: undefined, isPending: false },
])("the stock of an order that $what is still to be taken: $isPending", ({ inventoryDispatch, isPending }) => {
  expect(isDispatchStockPending({ inventoryDispatch })).toBe(isPending);
});
