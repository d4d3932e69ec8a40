import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import { runOutboxSyncExclusive } from "../../local-first/outboxRunner";
import { joinOutboxHandlers } from "../../local-first/sync/outboxHandlerTable";
import { openTestShop } from "../../local-first/testing/openTestShop";

const { session, cloud } = await openTestShop();
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { supplierOutboxHandlers } = await import("../../suppliers/sync/supplierOutboxHandlers");
const { listQueuedChanges } = await import("../../local-first/outboxQueue");
const { useSession } = await import("../state/session");
const { deleteCloudImport, loadCloudImports, saveCloudImport } = await import("./imports");

test("an import that is deleted right after an edit stays deleted, and one edit is sent once", async () => {
  setAccountDataOwner(session.ownerUid);
  const authUser = { uid: session.ownerUid, email: null, displayName: null, isAnonymous: false };
  useSession.setState({ authUser, activeStoreId: "s1", isOnline: true });
  await cloud((store) => store.set("imports", "may", { storeId: "s1", id: "may", updatedAt: "2026-05-01" }));
  const edited = { id: "may", title: "Mayo", updatedAt: "2026-05-02" };
  const photo = { id: "lamp", imageAsset: "data:image/png;base64,AA" };

  await saveCloudImport({ ...edited, items: [photo] });
  expect(await saveCloudImport({ ...edited, items: [photo] })).toMatchObject({
    ...{ storeId: "s1", syncMode: "cloud", items: [{ id: "lamp", imageAsset: "" }] },
  });
  expect(await loadCloudImports()).toMatchObject([{ id: "may" }]);
  await deleteCloudImport("may");
  expect(await loadCloudImports()).toEqual([]);
  expect((await listQueuedChanges("s1")).map(({ operationType }) => operationType)).toEqual(["upsert", "delete"]);

  const handlers = joinOutboxHandlers([supplierOutboxHandlers], session);
  while ((await runOutboxSyncExclusive({ storeId: "s1", handlers })).synced > 0);
  expect(await listQueuedChanges("s1")).toEqual([]);
  expect(await cloud((store) => store.list("imports"))).toEqual([]);
  expect(await saveCloudImport({ title: "Sin nombre" })).toBeUndefined();
});
