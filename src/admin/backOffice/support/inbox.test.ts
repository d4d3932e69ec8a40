/*
 * Tests how the inbox reads, sends and archives, with the real back office state and a fake cloud.
 * Before each test the state is reset and the cloud lists two conversations, one of them unread.
 * Tests of the loading and sending functions then play the chat's part: they take the
 * conversations in the chat's form, add messages, hand everything back and check both the state
 * and the calls that reached the cloud. The later tests mainly check the pure functions that list,
 * sort and name conversations, and the last one checks how the inbox and an account's window take
 * turns.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { type ChatMessage, normalizeChatMessage } from "../../../chat/records/chatMessage";
import { type ChatThread, sortThreads } from "../../../chat/records/chatThread";
import {
  closeSupportInbox,
  enterBackOffice,
  openSupportInbox,
  openSupportThread,
  selectAccount,
  useBackOffice,
} from "../backOffice";
import {
  buildStoreUser,
  isThreadOf,
  nameClients,
  readInboxThread,
  takeInboxList,
  toSupportChatThread,
} from "./inboxState";
import {
  applySupportThreadAction,
  findInboxThread,
  loadSupportInbox,
  lookAtThread,
  persistSupportThreads,
  refreshSupportInbox,
} from "./inboxThread";

/**
 * Vitest moves `vi.mock` above the imports, so the object that its factory returns must be created
 * just as early.
 */
const cloud = vi.hoisted(() => ({
  listThreads: vi.fn(),
  listMessages: vi.fn(),
  sendMessage: vi.fn(),
  updateThreadAction: vi.fn(),
}));
vi.mock("../../../core/backend/backendClients", () => ({ supportChatClient: cloud }));
vi.mock("../accountDirectory", () => ({ refreshDeveloperDirectory: async () => [] }));

/**
 * The account's uid and the conversation's id, joined as `readInboxThread` joins them.
 */
const KEY = "marta:dulces";
const dulces = {
  id: "dulces",
  clientUid: "marta",
  lastMessage: "¿Cuánto se demora?",
  lastMessageAt: "2026-03-05T10:00:00.000Z",
  unreadDeveloper: true,
};
const esquina = { id: "esquina", clientUid: "ana", lastMessage: "Gracias", lastMessageAt: "2026-03-05T09:00:00.000Z" };
/**
 * It has no sender id, so `readInboxMessages` derives the sender from `from`.
 */
const question = { id: "m1", from: "store", text: dulces.lastMessage, createdAt: dulces.lastMessageAt };

beforeEach(() => {
  // Some tests leave the page, and sending ends with `forgetClientsOnceLeft`, so the page is
  // entered again before each test.
  enterBackOffice();
  // `true` replaces the whole state instead of merging into it.
  useBackOffice.setState(useBackOffice.getInitialState(), true);
  // The reset also removes answers that an earlier test queued or set for good. The empty object
  // is enough for a send or an action to succeed.
  for (const call of Object.values(cloud)) call.mockReset().mockResolvedValue({});
  cloud.listThreads.mockResolvedValue({ threads: [dulces, esquina] });
  cloud.listMessages.mockResolvedValue({ messages: [question] });
});

/** Returns what the chat hands over: all conversations unchanged, and one of them with new messages. */
const showChat = () => useBackOffice.getState().threads.map(toSupportChatThread);
/**
 * Nothing changes in the state here. The added messages count as new in `persistSupportThreads`
 * because their ids are unknown there.
 */
const writeIn = (key: string, ...texts: string[]): ChatThread[] =>
  showChat().map((chat) => (chat.id === key ? { ...chat, messages: [...chat.messages, ...texts.map(say)] } : chat));
/**
 * The text doubles as the id, so expectations can name messages by their words. The sender must be
 * the staff's id, since `listNewMessages` skips messages from others.
 */
const say = (text: string): ChatMessage => normalizeChatMessage({ id: text, text, senderId: "developer" });

test("a letter typed to one store changes nothing for the others, and sends nothing", async () => {
  await loadSupportInbox();
  const { threads } = useBackOffice.getState();
  await persistSupportThreads(showChat().map((chat) => ({ ...chat, typingBy: ["developer"] })));
  // `changeThread` builds a new array on each call, so the identical array shows that it wasn't
  // called.
  expect(useBackOffice.getState().threads).toBe(threads);
  expect(cloud.sendMessage).not.toHaveBeenCalled();
});

test("an answer is sent once, in its order, however often the chat is stored meanwhile", async () => {
  await loadSupportInbox();
  await lookAtThread(KEY);
  let answer = () => {};
  // Holds the first send open until `answer` is called, so that the next two calls fall into a
  // running send.
  cloud.sendMessage.mockImplementationOnce(
    () =>
      new Promise<void>((resolve) => {
        answer = resolve;
      }),
  );
  const first = persistSupportThreads(writeIn(KEY, "Hola, Marta"));
  // The first call stored its message before it waited for anything, so `writeIn` already includes
  // "Hola, Marta" here. The running loop reads the state again after each send and so finds "Hoy
  // mismo" by itself.
  const second = persistSupportThreads(writeIn(KEY, "Hoy mismo"));
  const third = persistSupportThreads(showChat());
  expect(showChat()[0]?.messages.map(({ status }) => status)).toEqual(["delivered", "sent", "sent"]);
  answer();
  await Promise.all([first, second, third]);
  expect(
    cloud.sendMessage.mock.calls.map(([{ ownerUid, storeId, message }]) => [ownerUid, storeId, message.id]),
  ).toEqual([
    ["marta", "dulces", "Hola, Marta"],
    ["marta", "dulces", "Hoy mismo"],
  ]);
  expect(showChat()[0]?.messages.every(({ status }) => status === "delivered")).toBe(true);
});

test("an answer that didn't arrive stays, and goes with the next look at the inbox", async () => {
  await loadSupportInbox();
  cloud.sendMessage.mockRejectedValueOnce(new Error("offline"));
  await expect(persistSupportThreads(writeIn(KEY, "Hola"))).rejects.toThrow("offline");
  // The conversation was never opened, so its `messages` are null and only the staff's own message
  // shows.
  expect(showChat()[0]?.messages).toMatchObject([{ id: "Hola", status: "sent" }]);
  await refreshSupportInbox("");
  // `loadSupportInbox` starts unsent messages without waiting for them, so the refresh can end
  // before the message arrives.
  await expect.poll(() => showChat()[0]?.messages).toMatchObject([{ id: "Hola", status: "delivered" }]);
  expect(cloud.sendMessage).toHaveBeenCalledTimes(2);
});

// `last` lists the actions that must reach the cloud after both messages.
test.each([
  {
    when: "the page is left",
    decide: async () => {
      // The first call enters the page and returns the function that leaves it, which the second
      // call runs.
      enterBackOffice()();
      await Promise.resolve();
    },
    last: [],
  },
  {
    when: "its conversation is archived at once",
    decide: async () => {
      const thread = findInboxThread(KEY);
      // This waits for the unsent messages before it archives, so "archive" comes last.
      if (thread) await applySupportThreadAction(thread, "archive", "sofia");
    },
    last: ["archive"],
  },
  {
    when: "another maker has archived its conversation",
    decide: async () => {
      // The new list lacks the conversation, but `takeInboxList` keeps it while it has unsent
      // messages. Without that, the sending loop would no longer find "Listo".
      cloud.listThreads.mockResolvedValue({ threads: [esquina] });
      await loadSupportInbox();
    },
    last: [],
  },
])("what a maker has written arrives, each once, also when $when meanwhile", async ({ decide, last }) => {
  await loadSupportInbox();
  const calls: string[] = [];
  cloud.sendMessage.mockImplementation(async ({ message }) => {
    await new Promise((resolve) => setTimeout(resolve, 5));
    // Noted after the delay, so `calls` holds the order of arrival. An archive that didn't wait
    // would come before "Foto".
    calls.push(message.id);
  });
  cloud.updateThreadAction.mockImplementation(async ({ action }) => calls.push(action));
  const sending = persistSupportThreads(writeIn(KEY, "Foto", "Listo"));
  await decide();
  await sending;
  expect(calls).toEqual(["Foto", "Listo", ...last]);
});

test("nothing of the clients stays once the page is left and all is sent", async () => {
  await loadSupportInbox();
  cloud.sendMessage.mockRejectedValueOnce(new Error("offline"));
  await expect(persistSupportThreads(writeIn(KEY, "Hola"))).rejects.toThrow("offline");
  enterBackOffice()();
  // Leaving drops the other conversation at once, but this one still holds an unsent message.
  await expect.poll(() => showChat().map(({ id }) => id)).toEqual([KEY]);
  // The load tries "Hola" again, which makes the second send. Once it is delivered,
  // `forgetClientsOnceLeft` can clear the list.
  await loadSupportInbox();
  await expect.poll(() => useBackOffice.getState().threads).toEqual([]);
  expect(cloud.sendMessage).toHaveBeenCalledTimes(2);
});

test("a file that the cloud never takes holds up no later message, and isn't sent again", async () => {
  await loadSupportInbox();
  // `isRefusedForGood` takes this code as final, unlike the plain "offline" error of the other
  // tests.
  const refusal = Object.assign(new Error("Este archivo no cabe"), { code: "functions/failed-precondition" });
  cloud.sendMessage.mockRejectedValueOnce(refusal);
  const chats = writeIn(KEY, "Plano.pdf", "¿Te llegó?");
  // The refusal is thrown only after the loop has sent the rest, so "¿Te llegó?" has arrived by
  // now.
  await expect(persistSupportThreads(chats)).rejects.toBe(refusal);
  // The chat still contains the refused file. Its id is in `refusedIds`, so it doesn't count as
  // new.
  await persistSupportThreads(chats);
  expect(cloud.sendMessage.mock.calls.map(([{ message }]) => message.id)).toEqual(["Plano.pdf", "¿Te llegó?"]);
  expect(showChat()[0]?.messages.map(({ id }) => id)).toEqual(["¿Te llegó?"]);
});

test("what a store writes while its conversation lies open is read a minute later", async () => {
  await loadSupportInbox();
  await lookAtThread(KEY);
  // Nothing is left to do: the conversation is marked as read, `readUntil` equals `lastMessageAt`,
  // and the cloud gave no `updatedAt` that would force another request.
  await lookAtThread(KEY);
  expect(cloud.listMessages).toHaveBeenCalledTimes(1);
  expect(cloud.updateThreadAction).toHaveBeenCalledTimes(1);
  const more = { id: "m2", from: "store", text: "¿Aló?", createdAt: "2026-03-05T10:05:00.000Z" };
  // 10:05 is later than the 10:00 in `readUntil`, so the messages are read again. The entry is
  // also unread again, hence the second update.
  cloud.listThreads.mockResolvedValue({
    threads: [{ ...dulces, lastMessage: more.text, lastMessageAt: more.createdAt }],
  });
  cloud.listMessages.mockResolvedValue({ messages: [question, more] });
  await refreshSupportInbox(KEY);
  expect(showChat().map(({ messages }) => messages.map(({ id }) => id))).toEqual([["m1", "m2"]]);
  expect(cloud.updateThreadAction).toHaveBeenCalledTimes(2);
});

test("a message that the store corrects changes where it lies open, and the others aren't sent anew each minute", async () => {
  await loadSupportInbox();
  cloud.listMessages.mockResolvedValueOnce({ messages: [question], updatedAt: "10:00" });
  await lookAtThread(KEY);
  // An answer without `messages` means that nothing changed, and what was read before stays.
  cloud.listMessages.mockResolvedValueOnce({ updatedAt: "10:00" });
  await refreshSupportInbox(KEY);
  // The first reading knows no state and sends an empty string. The stored "10:00" then forces a
  // request although the list shows nothing newer.
  expect(cloud.listMessages.mock.calls.map(([{ knownUpdatedAt }]) => knownUpdatedAt)).toEqual(["", "10:00"]);
  expect(showChat()[0]?.messages).toMatchObject([{ text: question.text }]);
  cloud.listMessages.mockResolvedValueOnce({ messages: [{ ...question, text: "¿Cuánto?" }], updatedAt: "10:01" });
  await refreshSupportInbox(KEY);
  expect(showChat()[0]?.messages).toMatchObject([{ text: "¿Cuánto?" }]);
});

test("a conversation whose reading isn't noted is unread again", async () => {
  await loadSupportInbox();
  cloud.updateThreadAction.mockRejectedValue(new Error("offline"));
  cloud.listMessages.mockRejectedValue(new Error("offline"));
  // This doesn't reject, because marking and reading each catch their own failure. Marking clears
  // the unread flag first and puts it back.
  await lookAtThread(KEY);
  expect(findInboxThread(KEY)?.unreadDeveloper).toBe(true);
  expect(useBackOffice.getState().messageLoads[KEY]?.error).toBe("No se pudieron cargar los mensajes de soporte.");
});

test("only the newest list counts, a failed one leaves what is there, and an archived conversation goes", async () => {
  let answerLate = (_list: object) => {};
  cloud.listThreads.mockReturnValueOnce(
    new Promise((resolve) => {
      answerLate = resolve;
    }),
  );
  // This request gets the lower number, so its empty list, which arrives last, is ignored.
  const late = loadSupportInbox();
  await loadSupportInbox();
  answerLate({ threads: [] });
  await late;
  cloud.listThreads.mockRejectedValue(new Error("offline"));
  await loadSupportInbox();
  expect(useBackOffice.getState()).toMatchObject({
    areThreadsLoading: false,
    inboxError: "No se pudieron cargar las conversaciones de soporte. Intenta nuevamente.",
  });
  const thread = findInboxThread(KEY);
  if (thread) await applySupportThreadAction(thread, "archive", "sofia");
  expect(showChat().map(({ id }) => id)).toEqual(["ana:esquina"]);
});

// A waiting status or an unread message makes a conversation urgent, which outranks time. In the
// last case neither is urgent, so the newer one comes first.
test.each([
  { fields: { status: "payment_review" }, isFirst: true },
  { fields: { status: "resolved", unreadDeveloper: true }, isFirst: true },
  { fields: { status: "resolved" }, isFirst: false },
])("an older conversation with $fields stands above a newer resolved one: $isFirst", ({ fields, isFirst }) => {
  const older = { ...esquina, ...fields };
  const newer = { ...dulces, unreadDeveloper: false, status: "resolved" };
  const [first] = sortThreads([newer, older].map((stored) => toSupportChatThread(readInboxThread(stored))));
  expect(first?.id === "ana:esquina").toBe(isFirst);
});

test("an archived conversation shows while it is unread, and two accounts' conversations stay apart", () => {
  const archived = { id: "support", hiddenFromSupportInbox: true };
  // "a" is hidden and read, so it drops out. "b" is hidden too, but its count of 2 reads as
  // unread. "c" names its account as `ownerUid`, which serves when `clientUid` is missing.
  const list = takeInboxList(
    [
      { ...archived, clientUid: "a" },
      { ...archived, clientUid: "b", unreadForDeveloper: 2 },
      { id: "support", ownerUid: "c" },
    ],
    [],
  );
  expect(list.map(({ key }) => key)).toEqual(["b:support", "c:support"]);
  const rows = [
    { uid: "c", storeId: "otra", storeName: "Otra", email: "c@x.co" },
    { uid: "c", storeId: "support", storeName: "La Esquina", name: "Ana" },
  ];
  // The directory has no entry for "b", which gets the general name. "c" has two, and the one with
  // the same store id wins over the first.
  expect(nameClients(list, rows).map(({ storeName }) => storeName)).toEqual(["Tienda", "La Esquina"]);
});

// A named account decides alone, whichever the store. Without one the store ids are compared, and
// an empty id matches nothing.
test.each([
  { clientUid: "ana", storeId: "otra", isHers: true },
  { clientUid: "rosa", storeId: "esquina", isHers: false },
  { clientUid: "", storeId: "esquina", isHers: true },
  { clientUid: "", storeId: "", isHers: false },
])("beside an account lie its own conversations alone: $clientUid, $storeId", ({ isHers, ...thread }) => {
  expect(isThreadOf(thread, { uid: "ana", storeId: "esquina" })).toBe(isHers);
});

test("stores of the same name are told apart by whose they are", () => {
  const threads = [
    { clientUid: "a", storeName: "La Esquina", clientName: "Ana" },
    { clientUid: "b", storeName: "la esquina", clientEmail: "rosa@x.co" },
    { clientUid: "c", storeName: "Dulces Marta", clientName: "Marta" },
  ].map((stored) => readInboxThread({ id: "tienda", ...stored }));
  const names = nameClients(threads, []).map(({ storeName }) => storeName);
  // Names are compared in lower case, so the first two collide. The second has no client name and
  // gets the email instead.
  expect(names).toEqual(["La Esquina · Ana", "la esquina · rosa@x.co", "Dulces Marta"]);
});

test("two stores of one account answer by their own names", () => {
  const stores = ["Norte", "Sur"].map((storeName) => readInboxThread({ id: storeName, clientUid: "ana", storeName }));
  // The ids contain the conversation's key, such as "store-ana:Norte". Built from the uid alone,
  // both stores would share one entry and one name.
  const people = new Map(stores.map(buildStoreUser).map(({ id, name }) => [id, name]));
  const chats = stores.map(toSupportChatThread);
  expect(chats.map(({ participants }) => people.get(participants[1] ?? ""))).toEqual(["Norte", "Sur"]);
});

test("the inbox comes in the place of an account's window, which is there again afterwards", async () => {
  await loadSupportInbox();
  const thread = findInboxThread(KEY);
  // Both ways into the inbox must put the selected account aside, and closing must bring it back.
  for (const open of [openSupportInbox, () => thread && openSupportThread(thread)]) {
    selectAccount("marta:dulces");
    open();
    expect(useBackOffice.getState()).toMatchObject({ isInboxOpen: true, selectedAccount: "" });
    closeSupportInbox();
    expect(useBackOffice.getState()).toMatchObject({ isInboxOpen: false, selectedAccount: "marta:dulces" });
  }
});
