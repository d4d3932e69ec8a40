import { expect, test, vi } from "vitest";
import { Database } from "../database";
import { FunctionCall } from "../functionCall";
import { playServices } from "../services/playServices";

test("on a project sellers come back to its own site, whatever page a caller claims to have", async () => {
  vi.stubEnv("VITE_FIREBASE_PROJECT_ID", "shop");
  vi.resetModules();
  const { beginAuthorization, keepAnswer } = await import("./authorization");
  const database = await Database.open();
  const { secrets } = database;
  const backendUrl = "https://marketplace.test";
  const services = playServices({ change: (decide) => database.change(decide), backendUrl });
  const address = await database.change((draft) => {
    const claimed = {
      backendUrl,
      callerAddress: "",
      pageOrigin: "http://stranger.test",
      bucket: "",
      wantedOutcome: "",
    };
    const call = new FunctionCall("", { uid: "ana", provider: "google.com" }, draft, { ...claimed, secrets, services });
    const place = { ownerUid: "ana", storeId: "s1" };
    const page = beginAuthorization(call, { place, store: {}, account: call.accountDocuments("ana") });
    return keepAnswer(draft, new URL(page).searchParams);
  });
  expect(address).toMatch(/^https:\/\/shop\.web\.app\/.+reason=unconfirmed$/);
});
