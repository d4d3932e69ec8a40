import { expect, test } from "vitest";
import type { CallableClientSettings } from "./callableClient";
import { createNotificationDispatchClient } from "./notificationDispatchClient";
import { buildNotificationDispatchPayload } from "./notificationPayload";

const request = { eventType: "order_created", storeId: "s1", actorUserId: "luz", targetUserIds: ["ana"] };

test.each([
  { route: "https://elsewhere.test/", opened: "/" },
  { route: "//elsewhere.test", opened: "/" },
  { route: "/\\elsewhere.test", opened: "/" },
  { route: "\\elsewhere.test", opened: "/elsewhere.test" },
  { route: "?open=orders", opened: "/?open=orders" },
  { route: "orders", opened: "/orders" },
  { route: "/?open=admin", opened: "/?open=admin" },
  { route: undefined, opened: "/" },
])("a notification with the route $route opens $opened", ({ route, opened }) => {
  // Both fields have to agree, since the payload fills them from one normalized route.
  expect(buildNotificationDispatchPayload({ route })).toMatchObject({ route: opened, deeplink: opened });
});

test("a notification names no more people than it may, each once, and no credentials", () => {
  // Fifteen entries go in. The repeated and the empty one drop out, "user 0/ñ" is reduced to
  // "user0", and the limit of eight leaves ana and seven others.
  const targetUserIds = ["ana", "ana", "", ...Array.from({ length: 12 }, (_, index) => `user ${index}/ñ`)];
  const payload = buildNotificationDispatchPayload({ ...request, targetUserIds, dedupeKey: "a\n Bearer x.y token: z" });
  expect(payload.targetUserIds).toEqual(["ana", ...Array.from({ length: 7 }, (_, index) => `user${index}`)]);
  expect(payload).toMatchObject({ ownerUid: "luz", dedupeKey: "a bearer [redacted] token=[redacted]" });
});

test.each<{ change?: object; answer?: unknown; result: object; reported?: object }>([
  { answer: { ok: true, tokenCount: 2 }, result: { ok: true }, reported: { tokenCount: 2, skippedReason: "" } },
  { answer: { skipped: true }, result: { skipped: true }, reported: { recipientCount: 1, skippedReason: "skipped" } },
  {
    answer: new Error("token=abc refused"),
    result: { ok: false, skipped: false, reason: "dispatch-failed" },
    reported: { tokenCount: 0, skippedReason: "token=[redacted] refused" },
  },
  { result: { reason: "functions-unavailable" }, reported: { skippedReason: "functions-unavailable" } },
  { change: { actorUserId: "" }, answer: {}, result: { reason: "missing-required-fields" } },
  { change: { targetUserIds: [] }, answer: {}, result: { reason: "no-recipient" } },
])("dispatching $change, answered with $answer, ends in $result", async ({ change, answer, result, reported }) => {
  const reports: object[] = [];
  const callableFactory = () => async () => {
    if (answer instanceof Error) throw answer;
    return { data: answer };
  };
  const client = createNotificationDispatchClient({
    ...(answer ? ({ functionsInstance: {}, callableFactory } as unknown as CallableClientSettings) : {}),
    onDispatchResult: (report) => reports.push(report),
  });
  expect(await client.dispatchOrders({ ...request, ...change })).toMatchObject(result);
  // Requests that lack an id or a recipient end before the reporting step, so those cases expect
  // an empty list, not a report with a reason.
  expect(reports).toEqual(reported ? [expect.objectContaining(reported)] : []);
});
