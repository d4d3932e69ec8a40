// @vitest-environment jsdom
import "fake-indexeddb/auto";
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { getLocalDbRecord, putLocalDbRecord } from "../../local-first/localDatabase";
import { enqueueOutboxOperation } from "../../local-first/outbox";
import { markOutboxOperationSynced } from "../../local-first/outboxStatus";
import { openTestShop } from "../../local-first/testing/openTestShop";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { useNotices } from "../services/notices";
import { mergeRowsIntoState, useCollections } from "../state/collections";
import { resetAccount } from "../state/resetAccount";
import { type AuthUser, useSession } from "../state/session";
import { updateSyncStatus } from "../state/syncStatus";

vi.mock("../../local-first/deleteWithUndo", { spy: true });

const { session, cloud } = await openTestShop();
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { finishDeletion } = await import("../../local-first/deleteWithUndo");
const { deleteRecordWithUndo, finishPendingDeletions, usePendingDeletions } = await import("./deleteRecordWithUndo");

const show = prepareTestPage();
function Shell() {
  usePendingDeletions();
  return null;
}

const rosa = { id: "rosa", storeId: "s1", name: "Rosa", localFirst: { status: "synced" as const } };
const signIn = () => {
  setAccountDataOwner(session.ownerUid);
  const authUser = { uid: session.ownerUid, isAnonymous: false } as AuthUser;
  useSession.setState({ authUser, activeStoreId: "s1", isOnline: true });
};

const inCloud = () => cloud((store) => store.get("customers", "rosa"));
const onDevice = () => getLocalDbRecord("customers", "rosa");
const onScreen = () => useCollections.getState().customers;
const getMessage = () => useNotices.getState().notification?.msg;
const undo = () => useNotices.getState().notification?.action?.onClick();

/** The application does so after each change that reaches the cloud. */
let changeCount = 0;
const letTimePass = (ms: number) => {
  vi.setSystemTime(Date.now() + ms);
  act(() => updateSyncStatus({ pendingCount: ++changeCount }));
};

/** Deletions are finished in the order of their names: after Zoe's, it is known what became of Rosa's. */
async function letDeletionsEnd() {
  const hasZoe = () => cloud((store) => store.get("customers", "zoe") !== undefined);
  await cloud((store) => store.set("customers", "zoe", { storeId: "s1" }));
  await deleteRecordWithUndo("customers", "zoe", {});
  letTimePass(10_000);
  await expect.poll(hasZoe).toBe(false);
}

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ["Date"] });
  signIn();
  await cloud((store) => store.set("customers", "rosa", rosa));
  await putLocalDbRecord("customers", rosa);
  useCollections.setState({ customers: [rosa] });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test("what was deleted is gone at once, and can be had back as it was", async () => {
  show(<Shell />);
  await deleteRecordWithUndo("customers", "rosa", rosa);
  expect([onScreen(), await onDevice(), getMessage()]).toEqual([[], null, "Elemento eliminado."]);
  mergeRowsIntoState("customers", [rosa]);
  expect(onScreen()).toEqual([]);

  await undo();
  expect([onScreen(), await onDevice(), getMessage()]).toEqual([[rosa], rosa, "Acción deshecha"]);
  await letDeletionsEnd();
  expect(await inCloud()).toEqual(rosa);
});

test("after ten seconds the cloud deletes it too, and other devices are told", async () => {
  await cloud((store) => store.set("stores", "s1", { name: "Centro" }));
  // The other timers go on: the SDK and the device's database need theirs.
  const { setTimeout } = globalThis;
  const waiting: Array<() => void> = [];
  vi.spyOn(globalThis, "setTimeout").mockImplementation(((run: () => void, ms?: number) =>
    run === finishPendingDeletions ? waiting.push(run) : setTimeout(run, ms)) as typeof setTimeout);
  await deleteRecordWithUndo("customers", "rosa", rosa);
  await expect.poll(() => waiting).not.toHaveLength(0);
  vi.setSystemTime(Date.now() + 10_000);
  for (const run of waiting) run();
  await expect.poll(inCloud).toBeUndefined();
  const readMarker = () => cloud((store) => store.get("stores", "s1")?.localSync);
  await expect.poll(readMarker).toMatchObject({ modules: { customers: { reason: "delete-customers" } } });
});

test("a double that a backup brought goes here alone: the other store keeps its record", async () => {
  await cloud((store) => store.set("customers", "rosa", { ...rosa, storeId: "s2" }));
  show(<Shell />);
  await deleteRecordWithUndo("customers", "rosa", rosa);
  await letDeletionsEnd();
  expect(await inCloud()).toMatchObject({ storeId: "s2" });
  expect([onScreen(), await onDevice()]).toEqual([[], null]);
});

test("an application that was closed too soon deletes it in the cloud at its next start, for the same owner only", async () => {
  await deleteRecordWithUndo("customers", "rosa", rosa);
  resetAccount();
  setAccountDataOwner("somebody-else");
  letTimePass(60_000);
  await undo();
  show(<Shell />);
  useCollections.setState({ customers: [rosa] });
  expect(await inCloud()).toBeDefined();

  act(signIn);
  await expect.poll(inCloud).toBeUndefined();
  await expect.poll(onScreen).toEqual([]);
});

test("what was deleted just before a restart doesn't come back for the rest of its ten seconds", async () => {
  await deleteRecordWithUndo("customers", "rosa", rosa);
  resetAccount();
  // Its last change has reached the cloud, and the page shows what was sent.
  useCollections.setState({ customers: [rosa] });
  act(signIn);
  show(<Shell />);
  await expect.poll(onScreen).toEqual([]);
  expect(await inCloud()).toBeDefined();
});

test("a record's last change goes first: it would bring the record back", async () => {
  show(<Shell />);
  const change = { clientMutationId: "edit", storeId: "s1", entityType: "customer", entityId: "rosa" } as const;
  await enqueueOutboxOperation(change);
  await deleteRecordWithUndo("customers", "rosa", rosa);
  await letDeletionsEnd();
  expect(await inCloud()).toBeDefined();
  await markOutboxOperationSynced("edit");
  letTimePass(0);
  await expect.poll(inCloud).toBeUndefined();
});

test("a product goes after the sales that wait with it: without it the cloud would refuse them", async () => {
  show(<Shell />);
  const sale = { clientMutationId: "sale", storeId: "s1", entityType: "sale", operationType: "create" } as const;
  await enqueueOutboxOperation({ ...sale, entityId: "sale", payload: { inventoryPlan: [{ productId: "coffee" }] } });
  for (const id of ["coffee", "tea"]) {
    await cloud((store) => store.set("inventory", id, { storeId: "s1" }));
    await deleteRecordWithUndo("inventory", id, {});
  }
  const listProducts = () => cloud((store) => store.list("inventory").map(([id]) => id));
  letTimePass(10_000);
  await expect.poll(listProducts).toEqual(["coffee"]);
  await markOutboxOperationSynced("sale");
  letTimePass(0);
  await expect.poll(listProducts).toEqual([]);
});

test("a change that can't get to the cloud doesn't keep the record there, and is given up with it", async () => {
  show(<Shell />);
  const payload = { customer: { id: "rosa" } };
  const change = { clientMutationId: "hopeless", storeId: "s1", entityType: "customer", entityId: "rosa" } as const;
  await enqueueOutboxOperation({ ...change, payload, metadata: { status: "failed" } });
  await deleteRecordWithUndo("customers", "rosa", rosa);
  letTimePass(10_000);
  await expect.poll(inCloud).toBeUndefined();
  const readChange = () => getLocalDbRecord("outbox", "hopeless");
  await expect.poll(readChange).toMatchObject({ status: "discarded" });
});

test("what somebody has deleted stays so when their session ends in that moment", async () => {
  show(<Shell />);
  const sessionEnded = Object.assign(new Error("The session has ended."), { code: "unauthenticated" });
  vi.mocked(finishDeletion).mockRejectedValueOnce(sessionEnded);
  await deleteRecordWithUndo("customers", "rosa", rosa);
  letTimePass(10_000);
  await finishPendingDeletions();
  expect([onScreen(), await onDevice(), getMessage()]).toEqual([[], null, "Elemento eliminado."]);
  letTimePass(0);
  await expect.poll(inCloud).toBeUndefined();
});

test("what the cloud refuses to delete comes back", async () => {
  show(<Shell />);
  setAccountDataOwner("somebody-else");
  await deleteRecordWithUndo("customers", "rosa", rosa);
  letTimePass(10_000);
  const message = "No se pudo eliminar. El elemento se restauro en este dispositivo.";
  await expect.poll(getMessage).toBe(message);
  expect([onScreen(), await onDevice()]).toEqual([[rosa], rosa]);
});
