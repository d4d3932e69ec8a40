/*
 * Tests how the composer sends, quotes, marks typing and limits sizes, against a chat store and
 * without rendering anything. The tests that need a store get it from openChat, with the
 * conversation "team" open and "luis" beside it, and replace just the host callbacks that matter
 * to them. Time moves when a test advances it, so the typing delays need no waiting.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { type ChatHost, defaultChatHost } from "../app/chatHost";
import { type ChatStore, closeThread, createChatStore, openOverlay, openThread } from "../app/chatState";
import { buildChatParticipant, type ChatUser } from "../chatParticipant";
import { DAY_MS } from "../keptDays";
import { type ChatMessage, normalizeChatMessage } from "../records/chatMessage";
import { type ChatThread, emptyThread } from "../records/chatThread";
import { describeFullChat, PHOTO_BYTES } from "./attachments";
import { sendChatMessage } from "./sendChatMessage";
import { sendTypedText } from "./sendTypedText";
import { endTyping, noteTyping } from "./typingMark";

beforeEach(() => {
  vi.useFakeTimers();
  // Some tests make the host fail on purpose, and what is logged then stays out of the output.
  vi.spyOn(console, "error").mockImplementation(() => {});
});

/**
 * Each id is also the name, and "luis" is a conversation's id as well, so the expectations below
 * use the same word for both.
 */
const [ana, luis] = ["ana", "luis"].map((id) => buildChatParticipant({ id, name: id })) as [ChatUser, ChatUser];
const KILOBYTE = 1_024;

/**
 * The given host fields come last, so they replace the defaults, even the current user.
 */
function openChat(host: Partial<ChatHost> = {}): ChatStore {
  const store = createChatStore({ ...defaultChatHost, currentUser: ana, users: [ana, luis], ...host });
  const time = new Date().toISOString();
  const threads = ["team", "luis"].map((id) => ({
    ...emptyThread,
    id,
    participants: ["ana", "luis"],
    createdAt: time,
    updatedAt: time,
  }));
  store.setState({ threads });
  openThread(store, "team");
  return store;
}

const findThread = (store: ChatStore, id: string) => store.getState().threads.find((thread) => thread.id === id);

test("others see that somebody types from the first letter until a pause, and the cloud hears of it twice", () => {
  const onPersistThreads = vi.fn(async (_threads: ChatThread[]) => {});
  const store = openChat({ onPersistThreads });
  // Spaces alone begin no mark, because noteTyping trims the text first.
  noteTyping(store, "  ");
  vi.advanceTimersByTime(1_000);
  expect(onPersistThreads).not.toHaveBeenCalled();
  // The gaps of 2_000 ms are shorter than the pause of 2_500 ms, so each letter restarts the end
  // timer before it fires.
  for (const text of ["H", "Ho", "Hol", "Hola"]) {
    noteTyping(store, text);
    vi.advanceTimersByTime(2_000);
    expect(findThread(store, "team")?.typingBy).toEqual(["ana"]);
  }
  // With the 2_000 ms since the last letter, this completes the pause of 2_500 ms.
  vi.advanceTimersByTime(500);
  expect(findThread(store, "team")?.typingBy).toEqual([]);
  // One write shows the mark and one removes it. The letters in between only move the timer.
  expect(onPersistThreads).toHaveBeenCalledTimes(2);
});

test("whoever leaves or sends no longer types there, and a message elsewhere ends nothing", async () => {
  const onPersistThreads = vi.fn(async (_threads: ChatThread[]) => {});
  const store = openChat({ onPersistThreads });
  const type = () => {
    noteTyping(store, "Hola");
    // Longer than the delay of 100 ms, so the mark is shown, and far shorter than the pause that
    // ends it.
    vi.advanceTimersByTime(200);
  };
  type();
  // The mark belongs to "team", and forgetTyping leaves it alone when the message goes to another
  // conversation.
  await sendChatMessage(store, "luis", { type: "text", text: "Reenviado" });
  expect(findThread(store, "team")?.typingBy).toEqual(["ana"]);
  endTyping(store);
  expect(findThread(store, "team")?.typingBy).toEqual([]);
  type();
  await sendChatMessage(store, "team", { type: "text", text: "Hola" });
  expect(findThread(store, "team")).toMatchObject({ typingBy: [], lastMessage: "Hola" });
  const writes = onPersistThreads.mock.calls.length;
  // Sending cancelled both timers, so no late write follows the message that already removed the
  // mark.
  vi.advanceTimersByTime(10_000);
  expect(onPersistThreads).toHaveBeenCalledTimes(writes);
});

test("a message answers another, stays when the cloud fails, and whoever is told of it can't spoil it", async () => {
  // It throws at once instead of returning a rejected promise. sendChatMessage calls it inside a
  // promise, which turns both into a rejection that it ignores.
  const onMessageCommitted = vi.fn(() => {
    throw new Error("no notices today");
  });
  const store = openChat({ onMessageCommitted, onPersistThreads: () => Promise.reject(new Error("offline")) });
  // The stored name is outdated on purpose: the quote below must carry the current name, "luis".
  // An image is quoted as "Foto".
  const reply = normalizeChatMessage({ id: "m1", type: "image", senderId: "luis", senderName: "Luis de antes" });
  openOverlay(store, "reply", reply);
  expect(await sendChatMessage(store, "team", { type: "text", text: "Linda" })).toBe(false);
  // The reply is closed although saving failed, because the message that quotes it is already on
  // the screen.
  expect(store.getState()).toMatchObject({ overlays: {}, toast: "No se pudo sincronizar el chat" });
  const message = {
    text: "Linda",
    senderId: "ana",
    readBy: ["ana"],
    replyTo: { id: "m1", text: "Foto", senderName: "luis" },
  };
  expect(findThread(store, "team")?.messages).toEqual([expect.objectContaining(message)]);
  expect(onMessageCommitted).toHaveBeenCalledWith(
    expect.objectContaining({ chatId: "team", message: expect.objectContaining(message) }),
  );
});

test("what was begun in a conversation waits there, and is never sent to another one", async () => {
  const store = openChat();
  const reply = normalizeChatMessage({ id: "m1", text: "Mi clave es 1234", senderId: "luis" });
  store.setState({ composerText: "Cámbiala" });
  openOverlay(store, "reply", reply);
  // Opening another conversation puts the text and the reply aside, and the return to "team" below
  // brings them back.
  openThread(store, "luis");
  expect(store.getState()).toMatchObject({ composerText: "", overlays: {} });
  await sendChatMessage(store, "luis", { type: "text", text: "Hola" });
  expect(findThread(store, "luis")?.messages).toMatchObject([{ text: "Hola", replyTo: null }]);
  closeThread(store);
  openThread(store, "team");
  expect(store.getState()).toMatchObject({ composerText: "Cámbiala", overlays: { reply } });
  sendTypedText(store);
  // Leaving and coming back shows that the sent text isn't restored as a draft.
  openThread(store, "luis");
  openThread(store, "team");
  expect(store.getState()).toMatchObject({ composerText: "", overlays: {} });
});

test("a text as long as a file stays in its box: in the chat it would hold up all that comes after", () => {
  const store = openChat();
  // Seven characters, 150_000 times, are over a million, while sendTypedText accepts 20_000.
  const composerText = "Precio ".repeat(150_000);
  store.setState({ composerText });
  sendTypedText(store);
  expect(store.getState()).toMatchObject({ composerText, toast: expect.stringContaining("muy largo") });
  expect(findThread(store, "team")?.messages).toEqual([]);
});

test("however much was sent before, there is room for the next file, and only what somebody saved takes it", async () => {
  const store = openChat();
  const send = (fields: Partial<ChatMessage>) => sendChatMessage(store, "team", { type: "text", ...fields });
  const photo = { type: "image", fileUrl: "data:".padEnd(PHOTO_BYTES, "A") } as const;
  // Photos that nobody saved don't reduce the room for a usual file, so none of the twenty is
  // refused.
  for (let count = 0; count < 20; count++) expect(await send(photo)).toBe(true);
  // These texts go straight into the state, to fill the chat with something other than files.
  store.setState(({ threads }) => ({
    threads: threads.map((thread) => ({
      ...thread,
      messages: [...thread.messages, ...Array.from({ length: 3_000 }, () => normalizeChatMessage({ text: "Hola" }))],
    })),
  }));
  // Exactly USUAL_FILE_BYTES long, the largest size that needs no room from files older than a
  // day.
  expect(await send({ type: "file", fileUrl: "data:".padEnd(300 * KILOBYTE, "A") })).toBe(true);
  // Saved photos do count as lasting: fifteen of 51_200 characters take 768_000. The results
  // aren't checked, since this loop only fills the chat.
  for (let count = 0; count < 15; count++) await send({ ...photo, savedBy: ["luis"] });
  // The saved photos are in "team", but the conversations of a store share one record, so "luis"
  // is full too.
  expect(await sendChatMessage(store, "luis", photo)).toBe(false);
  expect(store.getState().toast).toBe("Los mensajes guardados y anclados llenan el chat: no caben más fotos");
  expect(findThread(store, "luis")?.messages.filter(({ fileUrl }) => fileUrl)).toEqual([]);
  // A message without a file skips the measurement and still gets through.
  expect(await sendChatMessage(store, "luis", { type: "text", text: "Luego te la mando" })).toBe(true);
  // In support mode just the conversation itself is measured, and "luis" holds no saved photos.
  const support = openChat({ supportMode: true });
  support.setState({ threads: store.getState().threads });
  expect(await sendChatMessage(support, "luis", photo)).toBe(true);
});

test.each([
  { age: "a minute", createdAt: Date.now() - 60_000, isSent: false },
  { age: "two days", createdAt: Date.now() - 2 * DAY_MS, isSent: true },
])("a long document takes the room of a file that is $age old: $isSent", async ({ createdAt, isSent }) => {
  const store = openChat();
  const document = { type: "file", fileUrl: "data:".padEnd(500 * KILOBYTE, "A") } as const;
  // The given time replaces the one that sendChatMessage would write, which makes the document as
  // old as the case says. At 500 KB it is beyond the usual size, so the next one can't displace it
  // within a day.
  await sendChatMessage(store, "luis", { ...document, createdAt: new Date(createdAt).toISOString() });
  expect(await sendChatMessage(store, "team", document)).toBe(isSent);
});

// The room counts characters of a data URL, four for three bytes: 400 KB hold a file of 300 KB.
// From 5 KB only 3 remain, below the 10 KB from which a limit is named, so the kept messages are
// blamed instead.
test.each([
  { type: "file", room: 400 * KILOBYTE, text: "El documento es muy pesado: en el chat caben hasta 300 KB" },
  {
    type: "file",
    room: 5 * KILOBYTE,
    text: "Los mensajes guardados y anclados llenan el chat: no caben más documentos",
  },
  {
    type: "audio",
    room: 400 * KILOBYTE,
    text: "Los mensajes guardados y anclados llenan el chat: no caben más notas de voz",
  },
] as const)("a $type that doesn't fit into $room bytes: $text", ({ type, room, text }) => {
  expect(describeFullChat(type, room)).toBe(text);
});
