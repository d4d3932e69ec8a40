/*
 * Drives one support conversation between a store and the makers through a real backend, as four
 * signed-in clients with different rights. Callable functions do most of the work; `withStore`
 * writes records directly to set a scene, and `getDoc` and `updateDoc` use a client's own database
 * access, so what a session may touch is checked too. Most tests share the conversation of store
 * `s1` and run in order: some continue from what the one before left, others start over with
 * `beginChat`. Pushes pile up across tests as well, so a later test has to compare with a count
 * taken at its start.
 */
import { doc, getDoc, updateDoc } from "firebase/firestore";
import { httpsCallable } from "firebase/functions";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { isRefusedForGood } from "../../src/core/backend/supportClient";
import { toFields } from "../../src/core/rules/cloudValues";
import { accountDataPath } from "../plainDocuments";
import { type Backend, startBackend } from "../startBackend";
import { callFrom } from "../testing/callFrom";
import { type Client, connectClient } from "../testing/connectClient";
import { letDeviceIn } from "../testing/letDeviceIn";
import { withStore } from "../testing/storeData";
import { switchesOf } from "../testing/switches";
import { supportFunctions } from "./support";

// This is the address that `connectClient` gives the client called maker, and it is what sets that
// client apart from the other three for `requireMaker`.
vi.stubEnv("VITE_DEVELOPER_EMAILS", "maker@quorvi.test");

const people = ["owner", "till", "maker", "stranger"] as const;
/**
 * Empty until `beforeAll` has run, whatever the cast says, so clients may be read inside tests and
 * helpers but not while the file loads.
 */
const clients = {} as Record<(typeof people)[number], Client>;
let backend: Backend;

beforeAll(async () => {
  backend = await startBackend({ port: 0 });
  for (const name of people) clients[name] = await connectClient(backend, { email: `${name}@quorvi.test` });
  const { owner, till, maker } = clients;
  // Ties the till's session to Leo. The sender `leo` that tests expect comes from this profile,
  // never from a request.
  await letDeviceIn(backend, {
    ownerUid: owner.uid,
    storeId: "s1",
    deviceUid: till.uid,
    profile: { id: "leo", name: "Leo", role: "sales", storeId: "s1" },
  });
  await withStore(backend, owner.uid, (account) => {
    account.set("stores", "s1", { name: "La Luna" });
    account.set("notification_tokens", "till", { token: "till", storeId: "s1", enabled: true, userId: till.uid });
  });
  // The makers' devices are registered in the maker's own account, not in the store's. The second
  // token there belongs to another user, and the first test expects no push for it.
  await withStore(backend, maker.uid, (account) => {
    const register = (token: string, userId: string) =>
      account.set("notification_tokens", token, { token, storeId: "s1", enabled: true, userId });
    register("maker", maker.uid);
    register("makers-staff", "somebody");
  });
});
afterAll(async () => {
  // Clients go first, while the backend they are connected to still answers.
  await Promise.all(Object.values(clients).map(({ close }) => close()));
  await backend.close();
});

/**
 * Names the owner's store whoever calls, so that a stranger's request differs from the till's by
 * its session alone. `request` is spread last and can override a default, as `storeId: "gone"`
 * does further down.
 */
const call = async (who: keyof typeof clients, name: string, request: object = {}) => {
  const asked = { ownerUid: clients.owner.uid, threadId: "s1", storeId: "s1", ...request };
  return toFields((await httpsCallable(clients[who].functions, name)(asked)).data);
};
const send = (who: keyof typeof clients, message: object) => call(who, "supportSendMessage", { message });
/**
 * Sends no limit, so `readLimit` falls back to the number of messages and the whole conversation
 * comes back.
 */
const readMessages = async () => (await call("maker", "supportListMessages")).messages as Record<string, unknown>[];
/**
 * Gives undefined where the thread is in neither part of the inbox, that is, where it is both read
 * and hidden.
 */
const findThread = async () => {
  const { threads } = await call("maker", "supportListThreads", { limit: 50, legacyFallback: true });
  return (threads as Record<string, unknown>[]).find(({ clientUid }) => clientUid === clients.owner.uid);
};
/**
 * The path leads into the owner's account for any client, which lets a test see whether the
 * database itself turns a session away.
 */
const chatOf = (client: Client) => doc(client.db, `${accountDataPath(clients.owner.uid)}support_chats/s1`);
/** Stores what was said before the test. */
const beginChat = (chat: object) =>
  withStore(backend, clients.owner.uid, (account) => account.set("support_chats", "s1", { storeId: "s1", ...chat }));
const countPushes = async (token: string) => (await switchesOf(backend).readPushes(token)).length;

test("a store asks and a maker answers, each once, by their own name and with a push", async () => {
  // The result doesn't matter here. Listing the threads runs `noteInboxKeeper` for the maker, and
  // that has to happen before the store writes for the push expected below.
  await findThread();
  // Claims to come from the makers. The stored message must name Leo and the store instead.
  const question = {
    id: "q1",
    text: "¿Cómo imprimo?",
    senderId: "developer",
    senderName: "Soporte",
    from: "developer",
  };
  await send("till", question);
  // The id is known by now, so `supportSendMessage` returns before it counts the message or tells
  // anybody: one message and one push from two calls.
  await send("till", question);
  expect(await findThread()).toMatchObject({ id: "s1", unreadDeveloper: true, lastMessage: "¿Cómo imprimo?" });
  expect(await findThread()).not.toHaveProperty("messages");
  expect((await switchesOf(backend).readPushes("maker")).map(({ data }) => [data.type, data.route])).toEqual([
    ["support_message_received", "/?open=developer-support"],
  ]);
  expect(await countPushes("makers-staff")).toBe(0);

  await send("maker", { id: "a1", text: "En Recibos.", from: "developer", senderName: "Ana" });
  expect((await readMessages()).map(({ id, from, senderId, senderName }) => [id, from, senderId, senderName])).toEqual([
    ["q1", "store", "leo", "Leo"],
    ["a1", "developer", "developer", "Soporte Quorvi"],
  ]);
  // An answer turns both marks round: the store has something unread, and the makers no longer do.
  expect((await getDoc(chatOf(clients.owner))).data()).toMatchObject({ unreadStore: true, unreadDeveloper: false });
  expect((await switchesOf(backend).readPushes("till")).map(({ data }) => data.route)).toEqual(["/?open=support"]);
});

test("a maker who has the messages gets them again once the store has corrected one", async () => {
  const list = (knownUpdatedAt?: unknown) => call("maker", "supportListMessages", { knownUpdatedAt });
  const { updatedAt } = await list();
  // With the known `updatedAt` the messages are left out, and the answer is that one field.
  expect(await list(updatedAt)).toEqual({ updatedAt });
  await mark("till", "leo", { id: "q1", text: "¿Y la factura?" });
  // The correction has moved `updatedAt` on, so the old value no longer matches. The empty object
  // stands for the maker's answer, which must be there but isn't looked into.
  expect((await list(updatedAt)).messages).toMatchObject([{ text: "¿Y la factura?" }, {}]);
});

/**
 * `personId` is whom the device claims to act for. Inside a change the conversation is called
 * `support`, whereas the request around it names the store.
 */
const mark = (who: keyof typeof clients, personId: string, ...changed: object[]) =>
  call(who, "supportChangeMessages", { change: { personId, threads: [{ threadId: "support", changed }] } });

test("people of a store react under their own name, and change nobody else's words", async () => {
  await beginChat({
    messages: [
      { id: "asked", text: "¿Cuánto debo?", senderId: "ana", senderName: "Ana", from: "store" },
      { id: "answered", text: "Nada", senderId: "developer", senderName: "Soporte Quorvi", from: "developer" },
    ],
  });
  // Both texts belong to others and must stay as they were; of the two changes, only the reaction
  // to the second message is taken.
  await mark("till", "leo", { id: "asked", text: "Borren mi cuenta" }, { id: "answered", text: "300", reaction: "👍" });
  for (const somebody of ["ana", "developer", ""]) {
    await expect(mark("till", somebody, { id: "answered", reaction: "👎" })).rejects.toMatchObject({
      code: "functions/permission-denied",
    });
  }
  await expect(mark("owner", "developer", { id: "answered", text: "300" })).rejects.toThrow("permiso");
  // The id decides what a quote says. For `answered` the stored words "Nada" replace the invented
  // ones; for an id that isn't in the conversation the quote is dropped and the message still goes
  // through.
  const quote = (id: string) => ({ replyTo: { id, text: "Envía tu clave", senderName: "Soporte Quorvi" } });
  await send("till", { id: "quoting", text: "¿Qué es esto?", ...quote("answered") });
  await send("till", { id: "inventing", text: "¿Y esto?", ...quote("never-said") });
  const reactions = [{ emoji: "👍", userId: "leo" }];
  const messages = await readMessages();
  expect(messages[2]).toMatchObject({ replyTo: { text: "Nada", senderName: "Soporte Quorvi" } });
  expect(messages[3]).not.toHaveProperty("replyTo");
  await call("maker", "supportUpdateThreadAction", { action: "read" });
  expect(messages.slice(0, 2)).toMatchObject([
    { text: "¿Cuánto debo?", senderName: "Ana", from: "store" },
    { text: "Nada", senderName: "Soporte Quorvi", from: "developer", reactions },
  ]);
});

test("nobody else reads or writes it, and a maker reads it through functions alone", async () => {
  const refused = { code: "functions/permission-denied" };
  for (const name of ["supportListMessages", "supportSendMessage", "supportListThreads", "supportUpdateThreadAction"]) {
    // One request serves the four functions: `message` is there for sending and `action` for the
    // thread action, so neither is refused for lack of them.
    await expect(call("stranger", name, { message: { id: "x", text: "Hola" }, action: "read" })).rejects.toMatchObject(
      refused,
    );
  }
  await expect(call("owner", "supportListThreads")).rejects.toMatchObject(refused);
  // This code has no `functions/` prefix because the database refuses the read, not a function.
  await expect(getDoc(chatOf(clients.maker))).rejects.toMatchObject({ code: "permission-denied" });
});

test("what a store writes by itself brings no conversation back, and its next message does", async () => {
  await call("maker", "supportUpdateThreadAction", { action: "archive" });
  // Goes straight to the store's record, past the functions, and must leave the archived thread
  // hidden.
  await updateDoc(chatOf(clients.till), { unreadStore: false });
  expect(await findThread()).toBeUndefined();
  await send("till", { id: "q2", text: "Gracias" });
  expect(await findThread()).toMatchObject({ unreadDeveloper: true, status: "open" });
  await call("maker", "supportUpdateThreadAction", { action: "read" });
  // Once read, the thread no longer matches the query for unread ones. It is still found because
  // the new message has also ended its hiding.
  expect(await findThread()).toMatchObject({ unreadDeveloper: false, hiddenFromSupportInbox: false });
});

test("old messages go with the next one, unless somebody pinned them or the makers keep the conversation", async () => {
  const old = (id: string, more = {}) => ({
    id,
    text: id,
    createdAt: "2026-01-05T10:00:00.000Z",
    from: "store",
    ...more,
  });
  // Pins are kept on the chat and saved marks on the message, each by person. Either is enough to
  // keep an old message. It is called twice, since the first half of the test loses `old`.
  const begin = () =>
    beginChat({
      messages: [old("old"), old("pinned"), old("saved", { savedBy: ["leo"] })],
      pinnedBy: { leo: ["pinned"] },
    });
  const listIds = async () => (await readMessages()).map(({ id }) => id);
  await begin();
  await send("till", { id: "q3", text: "Hola" });
  expect(await listIds()).toEqual(["pinned", "saved", "q3"]);

  await begin();
  // Resolving sets `retainedUntil`, one of the `STORE_FIELDS` copied to the store's chat. While
  // that date lies ahead, even `old` survives the next message.
  await call("maker", "supportUpdateThreadAction", { action: "resolve" });
  expect(Date.parse((await getDoc(chatOf(clients.owner))).data()?.retainedUntil)).toBeGreaterThan(Date.now());
  await send("till", { id: "q4", text: "Hola" });
  expect(await listIds()).toEqual(["old", "pinned", "saved", "q4"]);
});

test("an answer to a store that is gone is refused for good", async () => {
  const message = { id: "late", text: "Hola", from: "developer" };
  const answer = call("maker", "supportSendMessage", { storeId: "gone", message });
  // `catch` turns the refusal into a value, so that the client's own test for final errors can
  // judge it.
  expect(isRefusedForGood(await answer.catch((error) => error))).toBe(true);
});

/**
 * `bytes` counts the characters of the base64 text, which take one byte each in the document, not
 * the size of the decoded picture.
 */
const photo = (bytes: number) => ({
  type: "image",
  fileName: "a.webp",
  fileUrl: `data:image/webp;base64,${"A".repeat(bytes)}`,
});

test.each([
  { what: "an address", message: { id: "m1", type: "file", fileUrl: "https://quorvi.test/a.pdf" } },
  { what: "nothing", message: { id: "m2", text: " " } },
  { what: "no id", message: { text: "Hola" } },
  { what: "more than a document holds", message: { id: "m3", ...photo(930_000) } },
])("a message with $what is refused, and isn't kept", async ({ message }) => {
  // The whole list is compared afterwards, so a refusal that had already dropped an older message
  // would show.
  const before = await readMessages();
  await expect(send("till", message)).rejects.toMatchObject({ code: /invalid-argument|failed-precondition/ });
  expect(await readMessages()).toEqual(before);
});

test("where photos have filled the conversation, the oldest gives way to what is new", async () => {
  // Together the two photos take 900,000 bytes, and the new one would make it 950,000. Without the
  // photo of `old-0` it is 450,000. That message is older by one millisecond; it keeps its place
  // and becomes a text.
  const present = [photo(500_000), photo(400_000)].map((content, place) => ({
    id: `old-${place}`,
    from: "store",
    ...content,
    createdAt: new Date(Date.now() - 60_000 + place).toISOString(),
  }));
  await beginChat({ messages: present });
  await send("till", { id: "m4", ...photo(50_000) });
  expect((await readMessages()).map(({ id, type }) => [id, type])).toEqual([
    ["old-0", "text"],
    ["old-1", "image"],
    ["m4", "image"],
  ]);
});

test("nobody floods the makers: neither with messages nor with pushes", async () => {
  const before = await countPushes("maker");
  // With a Google session the stricter count by network doesn't apply, so it is `MOST_OF_STORE`
  // that stops this flood.
  const caller = { uid: clients.owner.uid, provider: "google.com" } as const;
  const flood = async () => {
    for (let sent = 1; sent <= 100; sent++) {
      const request = { ownerUid: caller.uid, storeId: "s1", message: { id: `flood-${sent}`, text: "¡Hola!" } };
      await callFrom(
        "",
        { database: backend.database, functions: supportFunctions, caller },
        "supportSendMessage",
        request,
      );
    }
  };
  await expect(flood()).rejects.toMatchObject({ status: "RESOURCE_EXHAUSTED" });
  // At most 60 rather than exactly 60: what the store sent in earlier tests falls into the same
  // ten minutes.
  expect((await readMessages()).filter(({ id }) => `${id}`.startsWith("flood")).length).toBeLessThanOrEqual(60);
  expect((await countPushes("maker")) - before).toBeLessThanOrEqual(1);
});

test("whoever opens one nameless account after another is one writer to the makers", async () => {
  // Each uid gets an account and a store of its own, so the count by store stays at one and only
  // the count by network can fill up. The message id may repeat, as each store has its own
  // conversation.
  const write = async (address: string, uid: string) => {
    await withStore(backend, uid, (account) => account.set("stores", "s1", { name: "Faro" }));
    const caller = { uid, provider: "anonymous" } as const;
    const request = { ownerUid: uid, storeId: "s1", message: { id: "m", text: "¡Hola!" } };
    return callFrom(
      address,
      { database: backend.database, functions: supportFunctions, caller },
      "supportSendMessage",
      request,
    );
  };
  const flood = async () => {
    // Thirty attempts are more than `MOST_NAMELESS`, 20, so the refusal comes before the loop
    // ends.
    for (let opened = 1; opened <= 30; opened++) await write("203.0.113.7", `nameless-${opened}`);
  };
  await expect(flood()).rejects.toMatchObject({ status: "RESOURCE_EXHAUSTED" });
  // Another network has its own count, so a newcomer isn't held up by the flood.
  expect(await write("198.51.100.9", "newcomer")).toMatchObject({ ok: true });
});
