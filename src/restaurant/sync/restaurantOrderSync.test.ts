import { expect, test, vi } from "vitest";
import { createOutboxOperation } from "../../local-first/outbox";
import type { SyncSession } from "../../local-first/sync/syncSession";
import { restaurantOutboxHandlers } from "./restaurantOrderSync";

const { restaurantOrderUpdateStatus } = vi.hoisted(() => ({ restaurantOrderUpdateStatus: vi.fn() }));
vi.mock("../../core/backend/backendClients", () => ({ restaurantClient: { restaurantOrderUpdateStatus } }));

const noteCloudChange = vi.fn();
const send = (kind: string) => {
  const payload = { kind, callablePayload: { orderId: "o1", status: "ready" } };
  const operation = createOutboxOperation({ storeId: "s1", entityType: "restaurant_order", payload });
  return restaurantOutboxHandlers["restaurant_order:update"]?.(operation, { noteCloudChange } as never as SyncSession);
};
const failWith = (code: string) =>
  restaurantOrderUpdateStatus.mockRejectedValueOnce(Object.assign(new Error(), { code }));

test("the kitchen's change goes to the cloud's function for it", async () => {
  restaurantOrderUpdateStatus.mockResolvedValueOnce({ idempotent: true });
  const summary = { kind: "status_update", orderId: "o1", idempotent: true };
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
  expect(await send("dance")).toMatchObject({ conflict: true, error: "restaurant-operation-kind-unsupported" });
});
