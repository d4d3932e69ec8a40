/*
 * Sends changes through the outbox handlers of both chats and checks what the cloud's documents
 * contain afterwards. Most tests build a change with prepare, send it and read the store's chat
 * back with readChat. The session and the cloud are opened once for the whole file, and several
 * tests write to the same conversation "general", so they look at its last messages or search for
 * an id. Notices end at a spy.
 */
import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import { MAX_RECORD_BYTES, measureRecordBytes } from "../../core/rules/recordSize";
import { createOutboxOperation, enqueueOutboxOperation } from "../../local-first/outbox";
import { openTestShop } from "../../local-first/testing/openTestShop";
import type { ThreadChange } from "../hosts/threadChanges";
import { type ChatMessage, normalizeChatMessage } from "../records/chatMessage";
import type { ChatThread } from "../records/chatThread";
import type { ChatKind } from "./chatChange";

const { session, cloud } = await openTestShop();
/**
 * A static import would be evaluated before openTestShop runs. These modules are loaded once the
 * shop is open.
 */
const { notificationDispatchClient } = await import("../../core/backend/notificationDispatch");
const { chatOutboxHandlers, noteSupportRead } = await import("./chatOutboxHandlers");
const dispatchChat = vi.spyOn(notificationDispatchClient, "dispatchChat").mockResolvedValue({ ok: true });

await cloud((store) => store.set("stores", "s1", { id: "s1", name: "La Esquina" }));

const members = ["ana", "luis", "eva"].map((id) => ({ id, name: id }));
/**
 * A message with a file gets no text by default. The given fields come last and replace the
 * defaults.
 */
const write = (fields: Partial<ChatMessage>) =>
  normalizeChatMessage({ senderId: "ana", text: fields.fileUrl ? "" : "Hola", ...fields });

/**
 * The entity id is the same for everybody in the store. The profile tells whose change it is, and
 * a change waits only for earlier ones of that profile.
 */
const about = (kind: ChatKind, profileId: string) =>
  ({ storeId: "s1", profileId, entityType: kind, operationType: "update", entityId: `${kind}:s1` }) as const;

/** Prepares a change, and returns a function that sends it. Calling it again sends the same change again. */
function prepare(kind: ChatKind, threadId: string, change: Partial<ThreadChange>, personId = "ana") {
  const nothing = { sent: [], changed: [], pinned: [], unpinned: [] };
  const threads = [{ threadId, ...nothing, ...change }];
  const payload = { personId, members, threads };
  // Created once, outside the returned function, so that a second call has the same
  // clientMutationId, as a retry after a lost answer would.
  const operation = createOutboxOperation({ ...about(kind, personId), payload });
  return async () => chatOutboxHandlers[`${kind}:update`]?.(operation, session);
}

const readChat = (collection: string) => cloud((store) => store.get(collection, "s1"));

test("the messages from before a store had conversations are in the one for everybody, with the first new one", async () => {
  // A message in the old form: it lies directly in the chat's document and names its sender in
  // fromProfileId. The current time keeps it from expiring.
  const old = { id: "old", text: "¿Quién abre?", fromProfileId: "luis", timestamp: new Date().toISOString() };
  await cloud((store) => store.set("internal_chats", "s1", { id: "s1", storeId: "s1", messages: [old] }));
  const send = prepare("internal_chat", "general", { sent: [write({ id: "new", text: "Yo" })] });
  await send();
  await send();
  // toMatchObject also compares the length of arrays. The old message has therefore moved into the
  // thread without a copy left behind, and "new" is there once although it was sent twice.
  expect(await readChat("internal_chats")).toMatchObject({
    messages: [],
    threads: [
      {
        id: "general",
        name: "General",
        participants: ["ana", "luis", "eva"],
        lastMessage: "Yo",
        messages: [
          { id: "old", senderId: "luis" },
          { id: "new", senderId: "ana", status: "delivered" },
        ],
      },
    ],
  });
});

test("of a message between two people the other one alone gets a notice, once the cloud has it", async () => {
  // The check below expects the complete list of calls, so those of earlier tests must be
  // forgotten.
  dispatchChat.mockClear();
  const opened = { type: "direct", participants: ["ana", "luis"] } as const;
  const now = new Date().toISOString();
  await prepare("internal_chat", "c_1", {
    opened: { ...opened, participants: [...opened.participants], name: "", avatar: "", createdBy: "", createdAt: now },
    sent: [write({ id: "private", text: "Entre nosotros" })],
  })();
  // "ana" wrote the message, and "eva" belongs to the store but not to this conversation, which
  // leaves "luis".
  expect(dispatchChat.mock.calls).toEqual([
    [expect.objectContaining({ threadId: "c_1", targetProfileIds: ["luis"], actorProfileId: "ana" })],
  ]);
  // Searches the whole calls, because objectContaining ignores fields that it doesn't name.
  expect(JSON.stringify(dispatchChat.mock.calls)).not.toContain("Entre nosotros");
});

test.each(["2020-01-01T00:00:00.000Z", "2099-01-01T00:00:00.000Z"])(
  "what was written while a phone's calendar said %s arrives today, before what follows it",
  async (createdAt) => {
    // The time given on arrival must lie between this moment and the check. 2020 is before that
    // span and 2099 after it, so neither written time can pass.
    const began = Date.now();
    // Both cases write to the same conversation, so the date in the ids keeps their messages
    // apart.
    const first = write({ id: `at ${createdAt}`, text: "Sin red", createdAt });
    await prepare("internal_chat", "general", { sent: [first], updatedAt: createdAt })();
    await prepare("internal_chat", "general", { sent: [write({ id: `after ${createdAt}` })] })();
    const { threads } = (await readChat("internal_chats")) as { threads: ChatThread[] };
    const thread = threads.find(({ id }) => id === "general") as ChatThread;
    expect(thread.messages.slice(-2).map(({ id }) => id)).toEqual([first.id, `after ${createdAt}`]);
    for (const time of [thread.messages.at(-2)?.createdAt, thread.updatedAt]) {
      expect(Date.parse(time ?? "")).toSatisfy((ms) => ms >= began && ms <= Date.now());
    }
  },
);

test("what a colleague wrote earlier, and waits for them on a device of the staff, holds up nobody", async () => {
  // Unlike prepare, this puts the operation into the outbox, so that the change of "ana" is really
  // waiting there while the later one of "luis" is sent.
  const write = async (profileId: string) => {
    const sent = [normalizeChatMessage({ id: `of ${profileId}`, text: "Hola", senderId: profileId })];
    const threads = [{ threadId: "general", sent, changed: [], pinned: [], unpinned: [] }];
    const payload = { personId: profileId, members, threads };
    return (await enqueueOutboxOperation({ ...about("internal_chat", profileId), payload })).operation;
  };
  const [ofAna, ofLuis] = [await write("ana"), await write("luis")];
  const send = chatOutboxHandlers["internal_chat:update"];
  // The turn contains this operation alone, so takeTogether adds no other change to it.
  await send?.(ofLuis, session, [ofLuis]);
  const kept = JSON.stringify(await readChat("internal_chats"));
  expect([kept.includes("of luis"), kept.includes("of ana")]).toEqual([true, false]);
  await send?.(ofAna, session, [ofAna]);
  expect(JSON.stringify(await readChat("internal_chats"))).toContain("of ana");
});

test("reading leaves the conversations alone, and the next message takes over who has read the earlier ones", async () => {
  const read = (id: string) => prepare("internal_chat", "general", { changed: [{ id, isRead: true }] }, "luis")();
  // The read mark is a record of its own in the same collection as the chat, with the store and
  // the person in its id.
  const readMark = () => cloud((store) => store.get("internal_chats", "read_s1_luis"));
  await prepare("internal_chat", "general", { sent: [write({ id: "said" })] })();
  const chat = await readChat("internal_chats");
  await read("said");
  // A change that only marks messages as read goes through sendReading, which writes the mark and
  // not the chat.
  expect(await readChat("internal_chats")).toEqual(chat);
  expect(await readMark()).toMatchObject({ storeId: "s1", messageIds: ["said"] });

  // The device follows both records.
  const rows = async () => [await readChat("internal_chats"), await readMark()];
  // sendTogether takes the read marks from listRecords and sends them along with the new message.
  // isReadMark filters out the chat's own record.
  const listRecords = vi.spyOn(session, "listRecords").mockReturnValue((await rows()) as never);
  await prepare("internal_chat", "general", { sent: [write({ id: "answer" })] })();
  const { threads } = (await readChat("internal_chats")) as { threads: ChatThread[] };
  const messages = threads.find(({ id }) => id === "general")?.messages.slice(-2);
  expect(messages).toMatchObject([
    { id: "said", readBy: ["ana", "luis"], status: "read" },
    { id: "answer", status: "delivered" },
  ]);

  // The chat now names "luis" as a reader of "said". Given the fresh records, the next mark holds
  // "answer" alone instead of growing with each reading.
  listRecords.mockReturnValue((await rows()) as never);
  await read("answer");
  expect(await readMark()).toMatchObject({ messageIds: ["answer"] });
  listRecords.mockRestore();
});

test("a full chat keeps every text: the oldest photos give way, and those that somebody saved last", async () => {
  // Three photos of this size fit in the document and a fourth doesn't, so one has to give way.
  const photo = `data:image/jpeg;base64,${"A".repeat(300_000)}`;
  const send = (fields: Partial<ChatMessage>) =>
    prepare("internal_chat", "general", { sent: [write({ type: "image", fileUrl: photo, ...fields })] })();
  await send({ id: "saved" });
  // By age this photo would be the first to go. Since it is saved, the next oldest loses its file
  // instead.
  await prepare("internal_chat", "general", { changed: [{ id: "saved", isSaved: true }] }, "luis")();
  for (const id of ["first", "second", "third"]) await send({ id });
  await send({ id: "text", type: "text", text: "¿Se ven?", fileUrl: "" });
  const chat = (await readChat("internal_chats")) as { threads: ChatThread[] };
  const messages = chat.threads.find(({ id }) => id === "general")?.messages.slice(-5) ?? [];
  expect(messages.map(({ id, text = "", fileUrl = "" }) => [id, text, fileUrl !== ""])).toEqual([
    ["saved", "", true],
    ["first", "Foto: ya no se conserva.", false],
    ["second", "", true],
    ["third", "", true],
    ["text", "¿Se ven?", false],
  ]);
  expect(measureRecordBytes(chat)).toBeLessThan(MAX_RECORD_BYTES);
});

test("support gets each message once, and nothing to read by what else the store does there", async () => {
  const old = write({ id: "old", senderId: "developer", createdAt: "2026-01-02T10:00:00.000Z" });
  const kept = { preserved: true, messages: [{ ...old, from: "developer" }] };
  await cloud((store) => store.set("support_chats", "s1", { id: "s1", storeId: "s1", ...kept }));
  // The handler sends new messages through one function and the rest of the change through
  // another. Sending twice repeats both calls, and the question must still appear once.
  const send = prepare("support_chat", "support", { sent: [write({ id: "question", text: "¿Cómo imprimo?" })] });
  await send();
  await send();
  const messages = [
    { id: "old", from: "developer" },
    { id: "question", from: "store", text: "¿Cómo imprimo?" },
  ];
  expect(await readChat("support_chats")).toMatchObject({ unreadDeveloper: true, messages });

  // Sets the flags as if support had read the question and answered it.
  await cloud((store) => store.merge("support_chats", "s1", { unreadDeveloper: false, unreadStore: true }));
  // A reaction brings no new message, so the chat stays read for support. It does clear the
  // store's own unread flag.
  await prepare("support_chat", "support", { changed: [{ id: "old", reaction: "👍" }] })();
  expect(await readChat("support_chats")).toMatchObject({
    unreadDeveloper: false,
    unreadStore: false,
    messages: [{ id: "old", from: "developer", reactions: [{ emoji: "👍", userId: "ana" }] }, { id: "question" }],
  });

  // noteSupportRead changes nothing unless this flag is true, so it is set again first.
  await cloud((store) => store.merge("support_chats", "s1", { unreadStore: true }));
  await noteSupportRead(session.ownerUid, "s1");
  expect(await readChat("support_chats")).toMatchObject({
    unreadStore: false,
    messages: [{ id: "old" }, { id: "question" }],
  });
});
