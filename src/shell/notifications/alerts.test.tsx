/*
 * Checks how chat messages, pushes, authorization requests and due custom orders become a chime, a
 * system notice or a banner. A component without output runs the two hooks under test; the tests
 * then change the shared stores or call the captured push listener, and read the mocks and the
 * notice store. The order of steps within a test matters, because the hooks compare what arrives
 * with what they have already seen. Time stands still at a fixed morning unless a test advances
 * it.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { useUnsentChanges } from "../../chat/sync/unsentList";
import type { TeamProfile } from "../../core/rules/profiles";
import {
  clearPendingNotificationNavigation,
  readPendingNotificationNavigation,
} from "../../core/startup/notificationIntent";
import { createLocalNotification } from "../../notifications/localNotices";
import type { ForegroundPushNotice } from "../../notifications/push/foregroundNotices";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { setNotification, showNotification, useNotices } from "../services/notices";
import { useCollections } from "../state/collections";
import { useNavigation } from "../state/navigation";
import { useRequests } from "../state/requests";
import { emptyAccount, useSession } from "../state/session";
import { useShellAlerts } from "./alerts";
import { useCustomOrderTimers } from "./customOrderTimers";
import { notifyAuthorizationEvent } from "./teamNotices";

/**
 * One object stands in for both the sound and the system notice modules, each import taking the
 * name it needs. It is hoisted so that the mock factories can reach it.
 */
const device = vi.hoisted(() => ({
  playNotificationChime: vi.fn(),
  showSystemNotification: vi.fn(),
  // Does nothing until the mocked subscription replaces it with the listener of the mounted hook.
  // From then on a test calls it to deliver a push.
  push: (_notice: Partial<ForegroundPushNotice>) => {},
}));
vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: {} }));
vi.mock("../../core/runtime/sounds", () => device);
vi.mock("../../core/runtime/systemNotices", () => device);
vi.mock("../../notifications/push/foregroundNotices", () => ({
  subscribeForegroundPushNotices: async (listener: typeof device.push) => {
    device.push = listener;
    return () => {};
  },
}));

const show = prepareTestPage();
const ana: TeamProfile = { id: "ana", storeId: "s1", name: "Ana", role: "master", isOwner: true };

function Alerts() {
  useShellAlerts();
  useCustomOrderTimers();
  return null;
}

beforeEach(async () => {
  localStorage.clear();
  // 5 March 2026 at ten; the dates in the tests below are chosen around it.
  vi.useFakeTimers({ now: new Date(2026, 2, 5, 10) });
  vi.stubGlobal("Notification", { permission: "granted" });
  vi.clearAllMocks();
  setNotification(null);
  clearPendingNotificationNavigation();
  useNavigation.setState({ activeTab: "pos" });
  // Starts from the initial state, so chats, orders and requests of the test before don't count as
  // known here.
  useCollections.setState({
    ...useCollections.getInitialState(),
    stores: [{ id: "s1", internalChatEnabled: true }],
    profiles: [ana],
  });
  useSession.setState({
    ...emptyAccount,
    authUser: { uid: "owner", email: null, displayName: null, isAnonymous: false },
    isOnline: true,
    activeStoreId: "s1",
    selectedProfile: ana,
  });
  // The subscription is async. Awaiting act lets it finish, so device.push is the real listener
  // before a test begins.
  await act(async () => show(<Alerts />));
});

const banner = () => useNotices.getState().notification;

// The three priorities map to banner types one to one, and "info" comes out as "success".
test.each([
  { priority: "critical", type: "error" },
  { priority: "warning", type: "warning" },
  { priority: "info", type: "success" },
])("a notice of priority $priority is a banner of type $type", ({ priority, type }) => {
  createLocalNotification({
    eventType: "test",
    title: "Respaldo",
    body: "Exporta una copia.",
    priority,
    deeplink: "/?open=sync",
  });
  expect(banner()).toMatchObject({ msg: "Respaldo: Exporta una copia.", type, action: { label: "Abrir" } });
});

test("a push opens its order, and one about another store waits for that store", () => {
  const data = { type: "order_created", url: "/?open=orders", threadId: "o1" };
  device.push({ title: "Nuevo pedido", body: "Por revisar.", data: { ...data, storeId: "s1" } });
  // void keeps act from receiving a promise the action may return, which would turn this into an
  // async act that nobody awaits.
  act(() => void banner()?.action?.onClick());
  expect(useNavigation.getState().activeTab).toBe("orders");
  expect(useRequests.getState().restoreOrderDetail).toMatchObject({ orderId: "o1" });

  // Back to another page first, or the tab left by the first push would hide whether the second
  // one moved it.
  useNavigation.setState({ activeTab: "pos" });
  device.push({ title: "Nuevo pedido", body: "Por revisar.", data: { ...data, storeId: "s2" } });
  act(() => void banner()?.action?.onClick());
  expect(useNavigation.getState().activeTab).toBe("pos");
  // The tap changes no page here. The target is kept with its store and order instead, to be
  // followed later.
  expect(readPendingNotificationNavigation()?.data).toMatchObject({ storeId: "s2", threadId: "o1" });
});

const receive = (...messages: object[]) => receiveIn(["ana", "luz"], messages);

/**
 * Replaces the whole collection with one conversation, so a call gives the complete list of
 * messages and not an addition to the last one.
 */
const receiveIn = (participants: string[], messages: object[]) =>
  act(() => {
    const threads = [{ participants, messages }];
    useCollections.setState({ internal_chats: [{ id: "chat", storeId: "s1", threads }] });
  });

test("messages that come together are told once, without a banner where the chats are open", () => {
  // Only "ana" in readBy makes a message read for Ana. The second one, read by its own sender, is
  // therefore still unread.
  const [first, second] = [{ senderId: "luz" }, { senderId: "luz", readBy: ["luz"] }];
  receive(first, second, { senderId: "ana" });
  expect(device.playNotificationChime).toHaveBeenCalledOnce();
  expect(device.showSystemNotification).toHaveBeenCalledExactlyOnceWith("Quorvi: mensaje nuevo", expect.anything());
  expect(banner()?.msg).toBe("Tienes mensajes pendientes por leer.");

  setNotification(null);
  useNavigation.setState({ activeTab: "internalChat" });
  // The unread messages go from two to one, which is no news. The next call brings them back to
  // two, and that rise gives the second chime.
  receive({ ...first, readBy: ["ana"] }, second);
  expect(device.playNotificationChime).toHaveBeenCalledOnce();
  receive(first, second);
  expect(device.playNotificationChime).toHaveBeenCalledTimes(2);
  expect(banner()).toBeNull();
});

// A banner with an action such as undo keeps its place while others arrive. Once it is cleared,
// the push is shown, not the message notice that came before it.
test("what comes in takes nobody's undo away, and is told after it", () => {
  showNotification("Producto eliminado.", "success", { label: "DESHACER", onClick: () => {} });
  receive({ senderId: "luz" });
  device.push({ title: "Nuevo pedido", body: "Por revisar.", data: {} });
  expect(banner()?.msg).toBe("Producto eliminado.");
  setNotification(null);
  expect(banner()?.msg).toBe("Nuevo pedido: Por revisar.");
});

test("who sits before the chats hears a message and nothing more, until they look elsewhere", () => {
  useNavigation.setState({ activeTab: "internalChat" });
  // jsdom's own answer can't be relied on here, so the test decides whether the window is being
  // looked at.
  const hasFocus = vi.spyOn(document, "hasFocus").mockReturnValue(true);
  const push = () =>
    device.push({ type: "internal_chat_message_received", title: "Nuevo mensaje", body: "", data: {} });
  // The message and its push are two reports of the same event. With the chats open and in focus,
  // the chime is all that remains of both.
  receive({ senderId: "luz" });
  push();
  expect(device.playNotificationChime).toHaveBeenCalledOnce();
  expect(device.showSystemNotification).not.toHaveBeenCalled();
  expect(banner()).toBeNull();

  hasFocus.mockReturnValue(false);
  // Two messages where there was one: the count must rise for anything to be told. Without focus
  // the system notice comes too, and the push is no longer held back.
  receive({ senderId: "luz" }, { senderId: "luz" });
  expect(device.showSystemNotification).toHaveBeenCalledOnce();
  push();
  expect(banner()?.msg).toContain("Nuevo mensaje");
  hasFocus.mockRestore();
});

// Page and focus are those that silence a push in the test above. Each row changes one other
// condition, the store or the lock, and that alone must let the banner through.
test.each([
  { why: "belongs to another store", storeId: "s2", session: {} },
  { why: "comes to a locked till", storeId: "s1", session: { selectedProfile: null, profileLockActive: true } },
])("the open chats don't swallow the push of a message that $why", ({ storeId, session }) => {
  useNavigation.setState({ activeTab: "internalChat" });
  const hasFocus = vi.spyOn(document, "hasFocus").mockReturnValue(true);
  act(() => useSession.setState(session));
  const push = { type: "internal_chat_message_received", title: "Nuevo mensaje", body: "" };
  device.push({ ...push, data: { storeId } });
  expect(banner()?.msg).toContain("Nuevo mensaje");
  hasFocus.mockRestore();
});

// Ana isn't among the participants, yet she is told, because the thread's id is "general". The
// same list under no such id stays silent, as a later test shows.
test("a message to everybody is also told to a colleague who came later", () => {
  const threads = [{ id: "general", participants: ["luz"], messages: [{ senderId: "luz" }] }];
  act(() => useCollections.setState({ internal_chats: [{ id: "chat", storeId: "s1", threads }] }));
  expect(device.playNotificationChime).toHaveBeenCalledOnce();
});

test("what was read on another device is no news, before the conversation itself says so", () => {
  const threads = [{ participants: ["ana"], messages: ["m1", "m2"].map((id) => ({ id, senderId: "luz" })) }];
  // The mark lies in the same collection as the conversations and names its reader and the
  // messages read. The messages themselves carry no readBy, so the silence can come only from this
  // record.
  const mark = { id: "read_s1_ana", storeId: "s1", readerId: "ana", messageIds: ["m1", "m2"] };
  act(() => useCollections.setState({ internal_chats: [mark, { id: "s1", storeId: "s1", threads }] }));
  expect(device.playNotificationChime).not.toHaveBeenCalled();
});

test("what was read on this device is no news, also before the cloud knows of it", () => {
  const threads = [
    { threadId: "t", sent: [], changed: [{ id: "m1", isRead: true as const }], pinned: [], unpinned: [] },
  ];
  const common = { id: "c", kind: "internal_chat", storeId: "s1", inCloudSince: "", isRefused: false } as const;
  // A change that still waits to be sent and says that Ana has read m1. The first message is
  // therefore silent, while m2, which it doesn't name, gives the chime.
  act(() => useUnsentChanges.setState({ changes: [{ ...common, personId: "ana", threads, members: [] }] }));
  receive({ id: "m1", senderId: "luz" });
  expect(device.playNotificationChime).not.toHaveBeenCalled();
  receive({ id: "m1", senderId: "luz" }, { id: "m2", senderId: "luz" });
  expect(device.playNotificationChime).toHaveBeenCalledOnce();
  // The setup before each test doesn't reset this store, so what was put in has to be taken out
  // here.
  act(() => useUnsentChanges.setState({ changes: [] }));
});

test("nobody is told of what they couldn't read, nor where reading isn't noted", () => {
  // A thread between Luz and Eva, with Ana outside it.
  receiveIn(["luz", "eva"], [{ senderId: "luz" }]);
  // This one is addressed to Ana, but it is some 23 days older than the fixed clock. The messages
  // in the other tests have no date and aren't held back by age.
  receive({ senderId: "luz", createdAt: "2026-02-10T10:00:00.000Z" });
  expect(device.playNotificationChime).not.toHaveBeenCalled();
  // With read receipts off, even an undated message to Ana stays silent.
  const store = { id: "s1", internalChatEnabled: true, internalChatReadReceiptsEnabled: false };
  act(() => useCollections.setState({ stores: [store] }));
  receive({ senderId: "luz" });
  expect(device.playNotificationChime).not.toHaveBeenCalled();
});

test("a locked till tells of messages, and opens what a push is about, once somebody is there", () => {
  const lock = () => act(() => useSession.setState({ selectedProfile: null, profileLockActive: true }));
  const unlock = () => act(() => useSession.setState({ selectedProfile: ana, profileLockActive: false }));
  const read = { senderId: "luz", readBy: ["ana"] };
  // A message already read gives the hook a state to compare with before the till is locked.
  receive(read);
  lock();
  // The second message arrives with nobody there. It isn't lost: the chime comes on unlocking,
  // when it is new to Ana.
  receive(read, { senderId: "luz" });
  expect(device.playNotificationChime).not.toHaveBeenCalled();
  device.push({ title: "Nuevo pedido", body: "Por revisar.", data: { url: "/?open=orders", threadId: "o1" } });
  act(() => void banner()?.action?.onClick());
  // With no profile chosen the tap can't open the page, so the target is kept. Its open field is
  // taken from the url of the push.
  expect(readPendingNotificationNavigation()?.data).toMatchObject({ open: "orders", threadId: "o1" });
  unlock();
  expect(device.playNotificationChime).toHaveBeenCalledOnce();
  // Locking and unlocking again brings no second chime, as the message has been told by now.
  lock();
  unlock();
  expect(device.playNotificationChime).toHaveBeenCalledOnce();
});

// The last row keeps the role and ownership that let the first one hear, and changes only the id
// to Luz's. So it is being the one who asked that silences it.
test.each([
  { who: "An administrator hears", profile: ana, times: 1 },
  { who: "A cashier doesn't hear", profile: { ...ana, role: "sales", isOwner: false }, times: 0 },
  { who: "Luz herself doesn't hear", profile: { ...ana, id: "luz" }, times: 0 },
] as const)("$who of Luz's request, which waits", ({ profile, times }) => {
  act(() => useSession.setState({ selectedProfile: profile }));
  const request = { id: "r1", storeId: "s1", status: "pending", cashierId: "luz" };
  act(() => useCollections.setState({ authorization_logs: [request as never] }));
  expect(device.showSystemNotification).toHaveBeenCalledTimes(times);
});

test("a push about a request doesn't reach the device where somebody has just made it, but its answer does", () => {
  const data = { authorizationId: "r1" };
  const eventType = "discount_authorization_requested";
  // Notes on this device that request r1 was made here. The match needs both the event type and
  // the id: r2 of the same type gets through, and so does the approval of r1.
  notifyAuthorizationEvent({ ...data, eventType, sourceModule: "pos", dedupeKey: "r1" });
  device.push({ type: eventType, title: "Descuento por autorizar", body: "", data });
  expect(banner()).toBeNull();
  device.push({ type: eventType, title: "Descuento por autorizar", body: "", data: { authorizationId: "r2" } });
  expect(banner()?.msg).toContain("Descuento por autorizar");
  device.push({ type: "authorization_approved", title: "Autorizacion aprobada", body: "", data });
  expect(banner()?.msg).toContain("Autorizacion aprobada");
});

// Without permission nothing is shown and nothing is marked as shown, so the reminder still comes
// after it has been granted. The third opening finds the mark and stays silent.
test("somebody is reminded once of what is due tomorrow, as soon as they allow it", async () => {
  const cake = { id: "o1", storeId: "s1", customOrder: { enabled: true, dueDate: "2026-03-06" } };
  const open = async (permission: string) => {
    vi.stubGlobal("Notification", { permission });
    // A new object for the same order each time, so the store reports a change and the hook looks
    // at it again.
    act(() => useCollections.setState({ orders: [{ ...cake }] }));
    await act(() => vi.advanceTimersByTimeAsync(11_000));
  };
  await open("default");
  expect(device.showSystemNotification).not.toHaveBeenCalled();
  await open("granted");
  await open("granted");
  expect(device.showSystemNotification).toHaveBeenCalledExactlyOnceWith(
    "Quorvi: Encargo por vencer",
    expect.objectContaining({ tag: "quorvi-custom-order-due-o1-1" }),
  );
  // The mark includes the due date, so the same order with another date would have a different
  // key.
  expect(Object.keys(localStorage)).toEqual(["quorvi-custom-order-due-shown:s1:o1:2026-03-06:1"]);
  // Two days later the due date has passed, and the mark has been removed from storage.
  await act(() => vi.advanceTimersByTimeAsync(2 * 24 * 60 * 60_000));
  expect(localStorage).toHaveLength(0);
});
