/*
 * Runs the outbox handlers for restaurant orders against mocked cloud functions. The tests cover
 * the ways a send can end, as a summary, a conflict or a thrown error, and the correction of a
 * ticket's time when the device's clock is off. The helper send builds an outbox operation with
 * the real function and gives it to the handler, with a session that has nothing but
 * noteCloudChange.
 */
import { expect, test, vi } from "vitest";
import { compareCloudTime } from "../../core/backend/cloudTime";
import { createOutboxOperation } from "../../local-first/outbox";
import type { SyncSession } from "../../local-first/sync/syncSession";
import { restaurantOutboxHandlers } from "./restaurantOrderSync";

/**
 * Vitest moves vi.mock above the imports, so the mocks it hands out have to exist by then;
 * vi.hoisted sees to that.
 */
const restaurantClient = vi.hoisted(() => ({
  restaurantOrderUpdateStatus: vi.fn(),
  restaurantStaffCreateOrder: vi.fn(),
}));
vi.mock("../../core/backend/backendClients", () => ({ restaurantClient }));
const { restaurantOrderUpdateStatus, restaurantStaffCreateOrder } = restaurantClient;

const noteCloudChange = vi.fn();
const send = (kind: string, callablePayload: object = { orderId: "o1", status: "ready" }) => {
  const payload = { kind, callablePayload };
  const operation = createOutboxOperation({ storeId: "s1", entityType: "restaurant_order", payload });
  return restaurantOutboxHandlers["restaurant_order:update"]?.(operation, { noteCloudChange } as never as SyncSession);
};
/**
 * Rejects a single call, so a later send isn't affected.
 */
const failWith = (code: string) =>
  restaurantOrderUpdateStatus.mockRejectedValueOnce(Object.assign(new Error(), { code }));

test("the kitchen's change goes to the cloud's function for it", async () => {
  restaurantOrderUpdateStatus.mockResolvedValueOnce({ idempotent: true });
  const summary = { kind: "status_update", orderId: "o1", idempotent: true };
  // The spaces around the kind are trimmed, and the order's id comes from the request because the
  // mocked answer has none.
  expect(await send(" status_update ")).toEqual({ summary });
  expect(restaurantOrderUpdateStatus).toHaveBeenCalledWith({ orderId: "o1", status: "ready" });
  expect(noteCloudChange).toHaveBeenCalledWith(["orders"], "restaurant-outbox-status_update");
});

test("what the cloud refuses waits for a person, and what it couldn't hear is sent again", async () => {
  failWith("functions/failed-precondition");
  const refusal = { conflict: true, error: "functions/failed-precondition" };
  expect(await send("status_update")).toMatchObject(refusal);
  failWith("functions/unavailable");
  await expect(send("status_update")).rejects.toMatchObject({ code: "functions/unavailable" });
  // An unknown kind is refused before a cloud function is called.
  expect(await send("dance")).toMatchObject({ conflict: true, error: "restaurant-operation-kind-unsupported" });
});

test("a waiter's phone whose clock is slow doesn't send a ticket of hours ago", async () => {
  const expiresAt = Date.parse("2026-03-05T21:00:00.000Z");
  const accessToken = `.${btoa(JSON.stringify({ exp: expiresAt / 1000 }))}.`;
  // The token ends at 21:00 while the device noted 19:00 for the same moment, so its clock is two
  // hours behind and 17:58 becomes 19:58. The token's exp is in seconds, expirationTime in
  // milliseconds.
  const stsTokenManager = { accessToken, expirationTime: expiresAt - 2 * 3_600_000 };
  compareCloudTime({ toJSON: () => ({ stsTokenManager }) });
  await send("waiter_create_order", { tableId: "t1", takenAt: "2026-03-05T17:58:00.000Z" });
  expect(restaurantStaffCreateOrder).toHaveBeenCalledWith({ tableId: "t1", takenAt: "2026-03-05T19:58:00.000Z" });
});
