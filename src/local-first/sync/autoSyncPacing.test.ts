/*
 * Checks how automatic passes are told apart and spaced. The key names the waiting operations, the
 * signature adds their progress, and the delay grows with failed passes.
 */
import { expect, test } from "vitest";
import { getAutoSyncRetryDelayMs, getPendingSetKey, getPendingSetSignature } from "./autoSyncPacing";

/**
 * The times are only joined into a text, so they needn't be real dates.
 */
const sale = { clientMutationId: "sale-1", status: "pending", updatedAtLocal: "10:00" };
const order = { clientMutationId: "order-1", status: "failed", retryCount: 2, updatedAtLocal: "10:01" };
const done = { clientMutationId: "sale-0", status: "synced" };

test("the waiting operations are known whatever their order, and their progress apart from them", () => {
  expect(getPendingSetKey([sale, done, order])).toBe("order-1|sale-1");
  expect(getPendingSetSignature([order, sale])).toBe(getPendingSetSignature([sale, done, order]));
  // One more attempt leaves the key alone and changes the signature.
  const tried = { ...sale, retryCount: 1 };
  expect(getPendingSetKey([tried, order])).toBe(getPendingSetKey([sale, order]));
  expect(getPendingSetSignature([tried, order])).not.toBe(getPendingSetSignature([sale, order]));
});

test("nothing is sent for what is done or needs a person", () => {
  expect(getPendingSetKey([done, { clientMutationId: "sale-2", status: "conflict" }])).toBe("");
});

// A missing or negative count gets the first delay, and 7 stays at the longest.
test.each([
  [undefined, 1_800],
  [-1, 1_800],
  [1, 5_000],
  [7, 15_000],
])("after %s failed passes the next one waits %s ms", (attempts, delay) => {
  expect(getAutoSyncRetryDelayMs(attempts)).toBe(delay);
});
