/*
 * Checks listSteps on plain records, without a database. The expected ids are joined in the order
 * returned, latest first, because tellNews queues a notice for the first step that the store has
 * set up.
 */
import { expect, test } from "vitest";
import type { CheckoutSession } from "../catalogCheckout/checkoutSessions";
import { listSteps } from "./orderNotices";

const pay = (status: CheckoutSession["status"]) => ({ provider: "wompi", status }) as CheckoutSession;
const cook = (restaurantStatus: string) => ({ restaurantMode: true, restaurantStatus, restaurantAccountId: "a1" });
/**
 * Work on a custom order adds a step of its own, named after statusId. With "done" the order
 * counts as ready, too, so both order_ready and work_done are expected.
 */
const make = (statusId: string) => ({ status: "pending", customOrder: { enabled: true, statusId } });
const buyerOrder = { status: "pending" };

// Empty steps mean that there is nothing to tell, not even order_created. This holds while the
// buyer is still paying and once the order was rejected or canceled.
test.each([
  { what: "whose buyer is still paying", records: { session: pay("pending_gateway") }, steps: "" },
  { what: "that came with its money", records: { session: pay("approved") }, steps: "order_paid order_created" },
  { what: "that the store turned down", records: { session: pay("rejected") }, steps: "" },
  { what: "on its way", records: { storeOrder: { shippedAt: "2026-03-06" } }, steps: "order_shipped order_created" },
  { what: "that is being made", records: { storeOrder: make("production") }, steps: "work_production order_created" },
  { what: "whose work is done", records: { storeOrder: make("done") }, steps: "order_ready work_done order_created" },
  { what: "in a kitchen", records: { storeOrder: cook("preparing") }, steps: "order_created" },
  { what: "that a kitchen has ready", records: { storeOrder: cook("ready") }, steps: "order_ready order_created" },
  {
    what: "that a courier has",
    records: { session: pay("approved"), storeOrder: cook("dispatched") },
    steps: "order_shipped order_paid order_created",
  },
  { what: "that a restaurant canceled", records: { storeOrder: cook("canceled") }, steps: "" },
])("what can be told of an order $what", ({ records, steps }) => {
  const found = listSteps({ buyerOrder, ...records });
  expect(found.map(({ id }) => id).join(" ")).toBe(steps);
});
