import { expect, test, vi } from "vitest";
import { openTestDesk } from "./testing/shippingDesk";
import { waitForOrderInCloud } from "./waitForOrderInCloud";

const sent = { id: "o1", storeId: "store" };
const unsent = { ...sent, localFirst: { pendingSync: true, status: "pending" } };

test.each([
  { becomes: "arrived while nobody was on the page", order: sent, outcome: undefined },
  { becomes: "never arrived", order: unsent, outcome: expect.stringMatching(/todavía no se ha sincronizado/) },
])("after half a minute an order that $becomes is known as such", async ({ order, outcome }) => {
  vi.useFakeTimers();
  let known = unsent as typeof sent;
  const { desk } = openTestDesk({ actions: { findOrder: () => known } });
  const waiting = waitForOrderInCloud(desk, "o1").catch((error: Error) => error.message);
  known = order;
  await vi.advanceTimersByTimeAsync(30_000);
  expect(await waiting).toEqual(outcome);
  vi.useRealTimers();
});
