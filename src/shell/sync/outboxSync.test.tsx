/*
 * Checks how changes queued on the device reach the cloud, and what people are told meanwhile. The
 * real sync hook runs in a mounted component, one mocked handler answers for the cloud, and the
 * tests watch the status and notice stores. Most tests queue something, go online or ask for a
 * pass, and then wait for the effect. Each one begins offline in a store of its own, so changes
 * left in the shared database by an earlier test aren't counted.
 */
import "fake-indexeddb/auto";
import { act } from "react";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { updateLocalDbRecord } from "../../local-first/localDatabase";
import { enqueueOutboxOperation } from "../../local-first/outbox";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { useAppLifecycle } from "../services/appLifecycle";
import { setNotification, showNotification, useNotices } from "../services/notices";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { useSyncStatus } from "../state/syncStatus";
import { requestOutboxSync, syncLocalOutboxNow, useOutboxSync } from "./outboxSync";
import { renewRefused } from "./refusedChanges";

/**
 * vitest moves vi.mock above the imports, so the mock that its factory uses has to be created
 * there too.
 */
const handle = vi.hoisted(() => vi.fn());
vi.mock("../outboxHandlers", () => ({
  outboxHandlers: [{ "sale:create": handle, "restaurant_order:create": handle }],
}));

const show = prepareTestPage();
const ana = { uid: "ana", email: "ana@quorvi.test", displayName: "Ana", isAnonymous: false };
let storeCount = 0;

function Services() {
  useOutboxSync();
  useAppLifecycle();
  return null;
}

/**
 * The mutation id is also the entity's id, so a test can find the queued record by the name it
 * gave the sale.
 */
const sell = (id: string) =>
  enqueueOutboxOperation({
    storeId: useSession.getState().activeStoreId,
    clientMutationId: id,
    entityType: "sale",
    operationType: "create",
    entityId: id,
  });

/**
 * Repeats the check until it stops throwing, inside act so that React applies the updates that
 * come in meanwhile.
 */
const eventually = (check: () => void) => act(() => vi.waitFor(check));

const readNotice = () => useNotices.getState().notification?.msg;

beforeEach(() => {
  // The reset also drops answers that an earlier test queued but never used. An empty answer
  // counts as accepted.
  handle.mockReset().mockResolvedValue({});
  useNotices.setState({ notification: null });
  useCollections.setState({ stores: [] });
  // Set before mounting, so that the hook starts with the new store and sends nothing until a test
  // goes online.
  useSession.setState({ authUser: ana, activeStoreId: `store-${++storeCount}`, isOnline: false });
  show(<Services />);
});

test("a sale waits for the network, goes up by itself, and is counted until then", async () => {
  await sell("offline-sale");
  requestOutboxSync();
  await eventually(() => expect(useSyncStatus.getState()).toMatchObject({ pendingCount: 1, unsentCount: 1 }));
  expect(handle).not.toHaveBeenCalled();
  syncLocalOutboxNow();
  expect(readNotice()).toBe("No hay conexion. Quorvi conservara la cola local para sincronizar luego.");

  act(() => useSession.setState({ isOnline: true }));
  // Nobody asks again here: the loop that starts with the network sends by itself.
  await eventually(() => expect(handle).toHaveBeenCalledOnce());
  await eventually(() => expect(useSyncStatus.getState().pendingCount).toBe(0));
});

test("what another window has sent waits no longer in this one", async () => {
  await sell("sent-elsewhere");
  await eventually(() => expect(useSyncStatus.getState().pendingCount).toBe(1));
  // Stands in for the other window by marking the record as sent straight in the database.
  await updateLocalDbRecord("outbox", "sent-elsewhere", (stored) => ({ ...stored, status: "synced" }));
  act(() => useSession.setState({ isOnline: true }));
  await eventually(() => expect(useSyncStatus.getState().pendingCount).toBe(0));
  expect(handle).not.toHaveBeenCalled();
});

test("what was sold in one store goes up also while another is open", async () => {
  const { activeStoreId } = useSession.getState();
  act(() => useCollections.setState({ stores: [{ id: activeStoreId }, { id: "branch" }] }));
  await sell("sold-before");
  // Store and network change in one step, so the first store is never open while online. Its sale
  // can only go up through the loop for the other stores.
  act(() => useSession.setState({ activeStoreId: "branch", isOnline: true }));
  await eventually(() => expect(handle).toHaveBeenCalledOnce());
  // The session has to belong to the store where the sale was made, not to the one that is open
  // now.
  const [operation, session] = handle.mock.calls[0] ?? [];
  expect([operation.clientMutationId, session.storeId]).toEqual(["sold-before", activeStoreId]);
});

test("what the cloud refuses is told once, after what can be undone, and goes again when a person says so", async () => {
  handle.mockResolvedValue({ conflict: true, error: "stock-insufficient" });
  act(() => useSession.setState({ isOnline: true }));
  const { operation } = await sell("too-much");
  showNotification("Producto eliminado.", "success", { label: "DESHACER", onClick: () => {}, durationMs: 60_000 });
  requestOutboxSync();
  const problem = "Hay conflictos de sincronizacion. Revisa stock y vuelve a intentar.";
  // The refusal is already among the recent notices while the one with the undo button still
  // stands. It is shown once that one is closed.
  await eventually(() => expect(useNotices.getState().recentNotices[0]?.msg).toBe(problem));
  expect(readNotice()).toBe("Producto eliminado.");
  setNotification(null);
  expect(readNotice()).toBe(problem);
  // A refused change no longer counts as unsent, but as an issue that somebody has to look at.
  await eventually(() => expect(useSyncStatus.getState()).toMatchObject({ unsentCount: 0, syncIssueCount: 1 }));

  useNotices.setState({ notification: null });
  handle.mockResolvedValue({});
  // A refused change has to be renewed first, then the person's request sends it.
  await renewRefused(operation);
  syncLocalOutboxNow();
  await eventually(() => expect(readNotice()).toBe("Sincronizacion local completada: 1 operacion(es)."));
  await eventually(() => expect(useSyncStatus.getState().syncIssueCount).toBe(0));
});

test("a waiter reads which ticket the kitchen refused, also after a bad line, and sends it again from there", async () => {
  const items = [{ productId: "flan", name: "Flan", quantity: 2 }];
  const payload = { kind: "waiter_create_order", callablePayload: { items }, summary: { tableLabel: "Mesa 3" } };
  const reason = "Esa cuenta ya se cerró.";
  const refusal = { conflict: true, error: reason, summary: { reason } };
  // The first try breaks off and the next one is refused, so the notice has to survive an ordinary
  // failure before it.
  handle.mockRejectedValueOnce(new Error("timeout")).mockResolvedValue(refusal);
  act(() => useSession.setState({ isOnline: true }));
  const { activeStoreId: storeId } = useSession.getState();
  await enqueueOutboxOperation({ storeId, entityType: "restaurant_order", operationType: "create", payload });
  requestOutboxSync();
  const press = () => act(async () => useNotices.getState().notification?.action?.onClick());
  // The first press is refused again and the second is accepted. Both refusals have the same text,
  // so only a different notice object shows that a new answer has come.
  for (const answer of [refusal, {}]) {
    await eventually(() =>
      expect(readNotice()).toBe("Mesa 3: la comanda no llegó a cocina. Esa cuenta ya se cerró. Pidieron: 2 × Flan."),
    );
    handle.mockResolvedValue(answer);
    const asked = useNotices.getState().notification;
    await press();
    await eventually(() => expect(useNotices.getState().notification).not.toBe(asked));
  }
  expect(readNotice()).toBe("Sincronizacion local completada: 1 operacion(es).");
});

test("what failed goes again at once when people turn to another application", async () => {
  onTestFinished(() => void vi.restoreAllMocks());
  // Without the tries that come by themselves after a while.
  const { setTimeout } = globalThis;
  // Short timers still run through the real function kept above; calling the global one here would
  // call this mock again. Timers of a second or more never fire, so the second call can only come
  // from hiding the page.
  vi.spyOn(globalThis, "setTimeout").mockImplementation(((run: () => void, ms = 0) =>
    ms < 1_000 ? setTimeout(run, ms) : 0) as typeof setTimeout);
  act(() => useSession.setState({ isOnline: true }));
  handle.mockRejectedValueOnce(new Error("timeout"));
  await sell("late");
  requestOutboxSync();
  // The failure has to be noted before the page is hidden, or there would be nothing to send
  // again.
  await eventually(() => expect(useSyncStatus.getState().syncIssueCount).toBe(1));
  vi.spyOn(document, "hidden", "get").mockReturnValue(true);
  document.dispatchEvent(new Event("visibilitychange"));
  await eventually(() => expect(handle).toHaveBeenCalledTimes(2));
});

test("behind a network that leads nowhere somebody is told that a sale waits", async () => {
  // The device is online, but with this user nothing may be sent, so the sale stays and has to be
  // shown as slow.
  act(() => useSession.setState({ authUser: { ...ana, quorviLocalBoot: true }, isOnline: true }));
  await sell("unheard-sale");
  await eventually(() => expect(useSyncStatus.getState()).toMatchObject({ unsentCount: 1, isSlow: true }));
  expect(handle).not.toHaveBeenCalled();
});
