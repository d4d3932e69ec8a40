/*
 * Follows tapped notices from the queue to the page, with the real stores of state and a server
 * that is played by mocks. Each test sets up the session, queues a notice and calls
 * followPendingNotice, once or several times. It then checks two things: where the person ends up,
 * and whether the notice is still kept. A notice that can't be decided yet has to stay, and one
 * that is done with has to go.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { setAccountDataOwner } from "../../core/backend/accountDataOwner";
import type { TeamProfile } from "../../core/rules/profiles";
import { queueNotificationNavigation } from "../../core/startup/nativeNotificationTaps";
import {
  clearPendingNotificationNavigation,
  readPendingNotificationNavigation,
} from "../../core/startup/notificationIntent";
import { useNotices } from "../services/notices";
import { useCollections } from "../state/collections";
import { useNavigation } from "../state/navigation";
import { useRequests } from "../state/requests";
import { useSession } from "../state/session";
import { followPendingNotice } from "./pendingNavigation";

vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: {} }));
// The other exports stay real; only the two reads are replaced.
vi.mock("firebase/firestore", async (load) => ({
  ...(await load<object>()),
  // This promise doesn't settle, so a test that awaited it would hang. The stores come from
  // getDocsFromServer.
  getDocs: () => new Promise(() => {}),
  getDocsFromServer: async () => ({ docs: ["s1", "s2", "s3"].map((id) => ({ id, data: () => STORES[id] })) }),
}));

/**
 * The mock is hoisted above this line, which works because STORES is read only when the server is
 * asked, not when the mock is set up.
 */
const STORES: Record<string, object> = { s1: {}, s2: {}, s3: { archived: true } };

/** The owner's device has just opened the first store, and knows of no other yet. */
beforeEach(() => {
  clearPendingNotificationNavigation();
  setAccountDataOwner("owner");
  const ana = { id: "ana", storeId: "s1", name: "Ana", role: "master", isOwner: true } as const;
  useCollections.setState({ stores: [{ id: "s1" }], profiles: [ana] });
  useNotices.setState({ notification: null });
  useNavigation.setState({ activeTab: "pos", hasUserNavigated: false });
  // Starting from the initial state clears the profile, the lock and the missing network that an
  // earlier test may have left.
  useSession.setState({
    ...useSession.getInitialState(),
    authUser: { uid: "owner", email: null, displayName: null, isAnonymous: false },
    currentUserData: { id: "owner", uid: "owner", role: "master", storeId: "s1", name: "Ana" },
    activeStoreId: "s1",
    isOnline: true,
  });
});

/**
 * The order's id travels as threadId, which is the first id looked for when a notice is read.
 */
const tapNotice = (storeId: string) =>
  queueNotificationNavigation({ url: `/?open=orders&notificationType=order_created&storeId=${storeId}&threadId=o1` });

test("a notice about the open store opens its order, once", async () => {
  tapNotice("s1");
  // Both calls begin before either has finished, as when two parts of the application react to the
  // same tap.
  await Promise.all([followPendingNotice(), followPendingNotice()]);
  expect(useNavigation.getState()).toMatchObject({ activeTab: "orders", hasUserNavigated: true });
  expect(useRequests.getState().restoreOrderDetail).toMatchObject({ orderId: "o1", notificationOpen: true });
  expect(readPendingNotificationNavigation()).toBeNull();
});

test("one about another store opens that store first, and waits until somebody may see it", async () => {
  tapNotice("s2");
  // The first call only changes the store and leaves the tab alone. The order opens with the
  // second call, so the notice has to survive the change.
  await followPendingNotice();
  expect(useSession.getState().activeStoreId).toBe("s2");
  expect(useNavigation.getState().activeTab).toBe("pos");
  await followPendingNotice();
  expect(useNavigation.getState().activeTab).toBe("orders");
  expect(useRequests.getState().restoreOrderDetail).toMatchObject({ orderId: "o1" });
});

// The server lists s3 as archived and doesn't list "sold" at all; both must end the same way, with
// the open store unchanged.
test.each(["s3", "sold"])("one about the store %s, which is closed, says so and is forgotten", async (storeId) => {
  tapNotice(storeId);
  await Promise.all([followPendingNotice(), followPendingNotice()]);
  expect(useNotices.getState().notification?.msg).toMatch(/^La tienda de esta notificacion no esta activa/);
  expect(useSession.getState().activeStoreId).toBe("s1");
  expect(readPendingNotificationNavigation()).toBeNull();
});

const leo: TeamProfile = { id: "leo", storeId: "s1", name: "Leo", role: "sales", permissions: [] };
/**
 * Differs from leo in id and name only, so the dropped notice below can't be due to other rights.
 */
const eva = { ...leo, id: "eva", name: "Eva" };

test("without a network nobody knows whether the store is closed: the notice waits, for whoever tapped it", async () => {
  useSession.setState({ isOnline: false, selectedProfile: leo });
  tapNotice("s2");
  await followPendingNotice();
  // The profile in use at the tap is stored with the notice. When eva follows it later, the notice
  // is dropped and the store stays s1, although the network is back.
  expect(readPendingNotificationNavigation()).toMatchObject({ profileId: "leo" });
  useSession.setState({ isOnline: true, selectedProfile: eva });
  await followPendingNotice();
  expect(useSession.getState().activeStoreId).toBe("s1");
  expect(readPendingNotificationNavigation()).toBeNull();
});

test("on a locked till it waits for the next profile that opens, and is done with where that one can't go", async () => {
  // No profile is chosen and the lock is on, so nobody's rights can be judged yet.
  useSession.setState({ selectedProfile: null, profileLockActive: true });
  tapNotice("s1");
  await followPendingNotice();
  expect(readPendingNotificationNavigation()).not.toBeNull();
  // Leo's permissions are empty. The refusal is shown to him and ends the notice, so it doesn't
  // come back for the next profile.
  useSession.setState({ selectedProfile: leo, profileLockActive: false });
  await followPendingNotice();
  expect(useNavigation.getState().activeTab).toBe("pos");
  expect(useNotices.getState().notification?.msg).toBe(
    'Este perfil no puede abrir Pedidos. Pídeselo a un administrador, o a quien tenga el permiso "Gestionar pedidos".',
  );
  expect(readPendingNotificationNavigation()).toBeNull();
});

test("what leads only to the sale screen doesn't take anybody back there", async () => {
  queueNotificationNavigation({ url: "/?open=pos" });
  // Somebody has already moved on to the inventory. The notice is used up all the same, but the
  // tab stays.
  useNavigation.setState({ activeTab: "inventory", hasUserNavigated: true });
  await followPendingNotice();
  expect(useNavigation.getState().activeTab).toBe("inventory");
  expect(readPendingNotificationNavigation()).toBeNull();
});
