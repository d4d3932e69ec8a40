import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { putLocalDbRecord } from "../../local-first/localDatabase";
import { listOutboxOperations } from "../../local-first/outbox";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import type { SyncCenterItem } from "../../local-first/sync-center/syncCenterItems";
import { createOperation } from "../../local-first/testing/createOperation";
import { useNotices } from "../services/notices";
import { useInvite } from "../state/invite";
import { useSession } from "../state/session";
import { useSyncCenter } from "../state/syncCenter";
import { useSyncStatus } from "../state/syncStatus";
import { openPendingSyncReview, openReversalsPanel, openSyncCenter } from "./syncCenter";
import {
  discardPendingFromReview,
  markReversalForManualReview,
  markSyncCenterItemForManualReview,
  retryAllSyncCenterItems,
  retryReversalOperation,
  retrySyncCenterItem,
} from "./syncCenterActions";
import { loadReversalOperations, loadSyncCenterItems } from "./syncCenterLists";

const handle = vi.hoisted(() => vi.fn());
vi.mock("../outboxHandlers", () => ({
  outboxHandlers: [{ "sale:create": handle, "sale:cancel": handle, "product:update": handle }],
}));

const ana = { uid: "ana", email: "ana@quorvi.test", displayName: "Ana", isAnonymous: false };
const cashier = { id: "caja", name: "Caja 1", role: "seller", permissions: [] };
let storeId = "";
let storeCount = 0;

const keep = (clientMutationId: string, fields: object = {}) =>
  putLocalDbRecord(
    "outbox",
    createOperation({
      clientMutationId,
      storeId,
      operationType: "create",
      entityId: clientMutationId,
      idempotencyKey: `${storeId}:sale:create:${clientMutationId}`,
      ...fields,
    }),
  );

const voidFields = (id: string) => ({
  operationType: "cancel",
  type: "reversal",
  idempotencyKey: `${storeId}:sale:cancel:${id}:reversal:canceled`,
  payload: { type: "reversal", originalRecord: { orderNumber: id } },
});

async function find(id: string): Promise<SyncCenterItem> {
  const item = (await loadSyncCenterItems()).find((candidate) => candidate.id === id);
  if (!item) throw new Error(`${id} isn't listed`);
  return item;
}

async function readOperation(id: string): Promise<OutboxOperation | undefined> {
  return (await listOutboxOperations({ storeId })).find(({ clientMutationId }) => clientMutationId === id);
}

const readNotice = () => useNotices.getState().notification?.msg;

beforeEach(() => {
  handle.mockReset().mockResolvedValue({});
  storeId = `store-${++storeCount}`;
  useNotices.setState({ notification: null });
  useInvite.setState({ session: null });
  const owner = { role: "master" } as const;
  const session = { authUser: ana, activeStoreId: storeId, currentUserData: owner, selectedProfile: null };
  useSession.setState({ ...session, isOnline: true } as never);
});

test("the centre lists what waits, what was sold without an operation and the newest of what the cloud has", async () => {
  await keep("sale-waits", { minute: 3 });
  await keep("sale-mf000000-aaaaaaaa", { status: "synced", minute: 2 });
  await putLocalDbRecord("salesPending", { id: "lost", storeId, orderNumber: "QV-1" });
  await putLocalDbRecord("salesPending", { id: "sale-waits", storeId });
  const items = await loadSyncCenterItems({ trackOpen: true });
  expect(items.map(({ id }) => id)).toEqual(["sale-waits", "sale-mf000000-aaaaaaaa", "salesPending:lost"]);
  expect(useSyncCenter.getState()).toMatchObject({ items, isLoading: false });
});

test("of voids also those are listed that the cloud has", async () => {
  await keep("sold");
  await keep("waits", voidFields("waits"));
  await keep("done", { ...voidFields("done"), status: "synced" });
  const reversals = await loadReversalOperations();
  expect(reversals.map(({ clientMutationId }) => clientMutationId)).toEqual(["waits", "done"]);
});

test("a retry says what became of it", async () => {
  await keep("first");
  await retrySyncCenterItem(await find("first"));
  expect(readNotice()).toBe("Sincronizacion completada: 1 operacion(es).");
  await retryAllSyncCenterItems();
  expect(readNotice()).toBe("No hay pendientes listos para sincronizar.");

  await keep("refused");
  handle.mockResolvedValue({ conflict: true, error: "stock-insufficient" });
  await retrySyncCenterItem(await find("refused"));
  expect(readNotice()).toBe("Hay pendientes que requieren revision manual.");

  await keep("void", voidFields("void"));
  handle.mockRejectedValue(new Error("timeout"));
  const [reversal] = await loadReversalOperations();
  if (reversal) await retryReversalOperation(reversal);
  expect(readNotice()).toBe("No se pudo sincronizar. El reverso sigue en pendientes.");
  expect(useSyncCenter.getState()).toMatchObject({ retryingId: "", isRetryingAll: false, retryingReversalId: "" });
});

test("while changes are on their way, the centre knows", async () => {
  await keep("slow");
  const seen: string[] = [];
  handle.mockImplementation(async () => {
    seen.push(useSyncStatus.getState().sendingStoreId);
    return {};
  });
  await retryAllSyncCenterItems();
  expect([...seen, useSyncStatus.getState().sendingStoreId]).toEqual([storeId, ""]);
});

test("a refused edit of a product goes again by itself", async () => {
  const product = { id: "milk", storeId };
  const payload = { kind: "inventory-product-sync", mode: "edit", patch: {}, product, baseline: product };
  const edit = { entityType: "product", operationType: "update", entityId: "milk", payload };
  await keep("older-sale");
  await keep("edit", { ...edit, status: "conflict", lastError: "inventory-product-outdated" });
  await markSyncCenterItemForManualReview(await find("edit"));
  const marked = { lastError: "inventory-product-outdated", requiresManualReview: true };
  expect(await readOperation("edit")).toMatchObject(marked);
  await retrySyncCenterItem(await find("edit"));
  await vi.waitFor(async () => {
    expect(await readOperation("edit")).toMatchObject({ status: "synced", requiresManualReview: false });
  });
  expect(await readOperation("older-sale")).toMatchObject({ status: "pending" });
});

test("what is marked for a person waits for one, and what has arrived can't be marked", async () => {
  await keep("fails", { ...voidFields("fails"), status: "failed", lastError: "timeout" });
  const [reversal] = await loadReversalOperations();
  if (!reversal) throw new Error("The void isn't listed");
  await markReversalForManualReview(reversal);
  expect(readNotice()).toBe("Reverso marcado para revision manual.");
  expect(await readOperation("fails")).toMatchObject({ status: "conflict", lastError: "manual_review" });

  await keep("arrives", { status: "failed" });
  const item = await find("arrives");
  await keep("arrives", { status: "synced" });
  await markSyncCenterItemForManualReview(item);
  expect(readNotice()).toMatch(/^No se pudo marcar/);
  expect(await readOperation("arrives")).toMatchObject({ status: "synced" });
});

test("a record without an operation has nothing to send or to mark", async () => {
  await putLocalDbRecord("ordersPending", { id: "lost", storeId });
  const item = await find("ordersPending:lost");
  await retrySyncCenterItem(item);
  expect(readNotice()).toBe("Este pendiente no se puede reintentar desde aquí.");
  await markSyncCenterItemForManualReview(item);
  expect(readNotice()).toBe("Este pendiente no se puede cambiar desde aquí.");
});

test("who may not manage the store opens, sends and marks nothing", async () => {
  await keep("forbidden");
  const item = await find("forbidden");
  const operation = item.rawRef as OutboxOperation;
  useSession.setState({ selectedProfile: cashier } as never);
  const tell = async (action: () => unknown) => {
    await action();
    return readNotice();
  };
  const noPending = "Tu perfil no tiene permiso para gestionar pendientes locales.";
  const noSync = "Tu perfil no tiene permiso para gestionar la sincronizacion local.";
  expect(await tell(openSyncCenter)).toBe(`${noSync} Pídeselo a un administrador.`);
  expect(await tell(openReversalsPanel)).toBe(`${noPending} Pídeselo a un administrador.`);
  expect(await tell(openPendingSyncReview)).toMatch(/sincronizacion local/);
  expect(await tell(() => retrySyncCenterItem(item))).toBe("Tu perfil no tiene permiso para reintentar pendientes.");
  expect(await tell(() => retryReversalOperation(operation))).toMatch(/reintentar reversos/);
  expect(await tell(() => markSyncCenterItemForManualReview(item))).toBe(noPending);
  expect(useSyncCenter.getState()).toMatchObject({ isCenterOpen: false, isReversalsPanelOpen: false });
  expect(handle).not.toHaveBeenCalled();
});

test("without a network, or before the cloud knows the device, nothing is sent", async () => {
  await keep("offline");
  const item = await find("offline");
  useSession.setState({ isOnline: false });
  await retrySyncCenterItem(item);
  expect(readNotice()).toBe("Sin conexion. Tus datos siguen guardados en este dispositivo.");
  useSession.setState({ isOnline: true, authUser: null });
  await retryAllSyncCenterItems();
  expect(readNotice()).toMatch(/^Quorvi esta validando el acceso seguro/);
  expect(handle).not.toHaveBeenCalled();
});

test("a device that was let in gives up an old failure of its profile, and nothing that is being sent", async () => {
  await keep("old", { status: "failed", profileId: "caja" });
  expect(await discardPendingFromReview("old")).toBe(false);
  const guest = { ...ana, uid: "guest", isAnonymous: true };
  useSession.setState({ authUser: guest, selectedProfile: cashier } as never);
  const invited = { ownerUid: "ana", anonymousUid: "guest", cloudValidatedUid: "guest" };
  useInvite.setState({ session: { ...invited, storeId, profileId: "caja" } } as never);
  for (const open of [openSyncCenter, openPendingSyncReview]) {
    useSyncCenter.setState({ isPendingReviewOpen: false });
    open();
    expect(useSyncCenter.getState()).toMatchObject({ isPendingReviewOpen: true, isCenterOpen: false });
  }
  await keep("sending", { status: "syncing", profileId: "caja" });
  expect(await discardPendingFromReview("sending")).toBe(false);
  expect(await discardPendingFromReview("old")).toBe(true);
  expect(useSyncCenter.getState().items.map(({ id }) => id)).toEqual(["sending"]);
});
