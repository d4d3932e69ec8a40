import { httpsCallable } from "firebase/functions";
import { expect, onTestFinished, test } from "vitest";
import { startBackend } from "../startBackend";
import { connectClient } from "../testing/connectClient";
import { letDeviceIn } from "../testing/letDeviceIn";
import { withStore } from "../testing/storeData";

test("who works in a store learns how many of its devices are registered for somebody, and that nothing was sent", async () => {
  const backend = await startBackend({ port: 0 });
  const owner = await connectClient(backend, { email: "ana@quorvi.test" });
  const till = await connectClient(backend, { email: "till@quorvi.test" });
  const stranger = await connectClient(backend, { email: "stranger@quorvi.test" });
  onTestFinished(async () => {
    await Promise.all([owner, till, stranger].map(({ close }) => close()));
    await backend.close();
  });
  await letDeviceIn(backend, { ownerUid: owner.uid, deviceUid: till.uid, storeId: "s1" });
  await withStore(backend, owner.uid, (account) => {
    const device = { storeId: "s1", profileId: "leo", enabled: true };
    account.set("notification_tokens", "phone", device);
    account.set("notification_tokens", "lost", { ...device, enabled: false });
    account.set("notification_tokens", "branch", { ...device, storeId: "s2" });
    account.set("notification_tokens", "other", { ...device, profileId: "eva" });
  });
  const dispatch = async ({ functions }: typeof till, ...targetProfileIds: string[]) => {
    const request = { ownerUid: owner.uid, storeId: "s1", targetProfileIds };
    return (await httpsCallable(functions, "notificationDispatchAuthorization")(request)).data;
  };
  expect(await dispatch(till, "leo")).toEqual({ ok: false, skipped: true, reason: "push-unavailable", tokenCount: 1 });
  expect(await dispatch(owner, "luz")).toMatchObject({ reason: "no-registered-device", tokenCount: 0 });
  await expect(dispatch(stranger, "leo")).rejects.toMatchObject({ code: "functions/permission-denied" });
});
