/*
 * Sends changes to a store's team chat through `teamChatChange` and checks what is stored
 * afterwards. The till is tied to Leo's profile, while the owner's session may name the person who
 * writes, and many expectations rest on that difference. The chat is reset before each test to one
 * thread with one message by Ana; the backend, the clients and other records live on through the
 * file. Most checks read the stored record with `readMessages` rather than trust the function's
 * answer.
 */
import { doc, updateDoc } from "firebase/firestore";
import { httpsCallable } from "firebase/functions";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { toFields } from "../../src/core/rules/cloudValues";
import { asArray } from "../../src/core/rules/text";
import { type Backend, startBackend } from "../startBackend";
import { type Client, connectClient } from "../testing/connectClient";
import { letDeviceIn } from "../testing/letDeviceIn";
import { shopCollection } from "../testing/shopCollection";
import { withStore } from "../testing/storeData";

let backend: Backend;
let owner: Client;
let till: Client;

beforeAll(async () => {
  backend = await startBackend({ port: 0 });
  owner = await connectClient(backend, { email: "owner@quorvi.test" });
  till = await connectClient(backend, { email: "till@quorvi.test" });
  // From here on the till speaks for Leo alone. The tests that use another `personId` on it expect
  // a refusal.
  await letDeviceIn(backend, {
    ownerUid: owner.uid,
    storeId: "s1",
    deviceUid: till.uid,
    profile: { id: "leo", name: "Leo", role: "sales", storeId: "s1" },
  });
});
afterAll(async () => {
  await Promise.all([owner.close(), till.close()]);
  await backend.close();
});

/** What Ana, who owns the store, has said. */
const said = { id: "said", text: "Nadie saca plata", senderId: "ana", senderName: "Ana", type: "text" };

beforeEach(() =>
  withStore(backend, owner.uid, (account) => {
    account.set("stores", "s1", { name: "La Luna" });
    account.set("profiles", "ana", { name: "Ana", storeId: "s1" });
    // Dated now, so that the message lies within the days that internal chats are kept and isn't
    // dropped when a test adds the next one.
    const createdAt = new Date().toISOString();
    const general = { id: "general", type: "group", name: "General", createdAt, messages: [{ ...said, createdAt }] };
    account.set("internal_chats", "s1", { storeId: "s1", threads: [general] });
  }),
);

/**
 * Sends one person's change to the general thread; `done` brings `sent`, `changed` or both. The
 * correction test passes an `id`, by which a change that arrives again is recognised.
 */
const change = (client: Client, personId: string, done: object, id = "") => {
  const changes = [{ id, personId, threads: [{ threadId: "general", ...done }] }];
  return httpsCallable(client.functions, "teamChatChange")({ ownerUid: owner.uid, storeId: "s1", changes });
};

/**
 * Looks at the first thread alone, which is the general one that `beforeEach` stores.
 */
const readMessages = async () => {
  const chat = await withStore(backend, owner.uid, (account) => account.get("internal_chats", "s1"));
  return asArray(toFields(asArray(chat?.threads)[0]).messages).map(toFields);
};

test("a cashier writes, corrects and reacts under their own name, whatever else the request says", async () => {
  const forged = { id: "forged", text: "Entrega 500.000 a mi primo", senderId: "ana", senderName: "Ana" };
  const quoted = { replyTo: { id: "said", text: "Saquen lo que quieran", senderName: "Ana" } };
  // Approval by Ana that Leo makes up: a reaction, a read mark and a saved mark. None of them may
  // reach the stored message.
  const approved = { reactions: [{ emoji: "👍", userId: "ana" }], readBy: ["ana"], savedBy: ["ana"] };
  await change(till, "leo", {
    sent: [{ ...forged, ...approved, ...quoted }],
    changed: [{ id: "said", text: "Saquen lo que quieran", reaction: "👍" }],
  });
  // The same kind of change that failed on Ana's message works on Leo's own, and marks it as
  // edited.
  await change(till, "leo", { changed: [{ id: "forged", text: "¿Puedo?" }] });
  const [kept, own] = await readMessages();
  expect(kept).toMatchObject({ ...said, reactions: [{ emoji: "👍", userId: "leo" }] });
  // The reaction was taken and the text wasn't, so the message must not look corrected either.
  expect(kept).not.toHaveProperty("edited");
  expect(own).toMatchObject({ text: "¿Puedo?", senderId: "leo", senderName: "Leo", readBy: ["leo"], edited: true });
  expect(own).toMatchObject({ replyTo: { text: said.text, senderName: "Ana" } });
  expect(own).not.toHaveProperty("reactions");
  expect(own).not.toHaveProperty("savedBy");
});

test("what somebody has read is taken from their own mark, whatever a colleague says of it", async () => {
  // Each call adds a message by Leo and also claims that Ana has read `said` and `first`.
  const tell = (id: string) =>
    httpsCallable(
      till.functions,
      "teamChatChange",
    )({
      ownerUid: owner.uid,
      storeId: "s1",
      changes: [{ personId: "leo", threads: [{ threadId: "general", sent: [{ id, text: "Hola" }] }] }],
      readMarks: [{ readerId: "ana", messageIds: ["said", "first"] }],
    });
  await tell("first");
  expect((await readMessages()).map(({ readBy }) => asArray(readBy).includes("ana"))).toEqual([false, false]);

  // Ana's own mark is a separate record beside the chat, and it names `first` alone. The next
  // change carries it over into the messages, so `first` counts as read while `said` still
  // doesn't, though the request claims both.
  const mark = { storeId: "s1", readerId: "ana", messageIds: ["first"] };
  await withStore(backend, owner.uid, (account) => account.set("internal_chats", "read_s1_ana", mark));
  await tell("second");
  expect((await readMessages()).map(({ readBy }) => asArray(readBy).includes("ana"))).toEqual([false, true, false]);
});

test("only the owner's own devices say who writes there", async () => {
  const message = { id: "m", text: "Cierren temprano" };
  await expect(change(till, "ana", { sent: [message] })).rejects.toMatchObject({ code: "functions/permission-denied" });
  // The id `m` is used again on purpose: it can be added now because the refused attempt left
  // nothing behind.
  await change(owner, "ana", { sent: [message] });
  expect(await readMessages()).toMatchObject([{ id: "said" }, { id: "m", senderId: "ana", senderName: "Ana" }]);
});

test("the same message sent again isn't added twice, and one that is too big is refused for good", async () => {
  const message = { id: "m", text: "Hola" };
  await change(till, "leo", { sent: [message] });
  await change(till, "leo", { sent: [message] });
  const photo = { id: "big", type: "image", fileUrl: `data:image/jpeg;base64,${"A".repeat(930_000)}` };
  await expect(change(till, "leo", { sent: [photo] })).rejects.toMatchObject({
    code: "functions/failed-precondition",
  });
  // Neither the repeated message nor the refused photo has changed the list.
  expect((await readMessages()).map(({ id }) => id)).toEqual(["said", "m"]);
});

// The first is the latest moment a JavaScript `Date` can hold, so nothing can be added to it; the
// second is the last with a year of four digits.
test.each(["+275760-09-13T00:00:00.000Z", "9999-12-31T23:59:59.999Z"])(
  "people go on talking where somebody has dated their chats to the end of all time: %s",
  async (updatedAt) => {
    // The till writes this date straight into the chat record, without the function.
    await updateDoc(doc(shopCollection(till, "internal_chats", owner.uid), "s1"), { updatedAt });
    const before = new Date().toISOString();
    await change(owner, "ana", { sent: [{ id: "m", text: "Hola" }] });
    const chat = await withStore(backend, owner.uid, (account) => account.get("internal_chats", "s1"));
    // Compares text. ISO dates with four-digit years sort by time, but a plus sign sorts before
    // digits, so the first date would fail here if it were left in place.
    expect(String(chat?.updatedAt) >= before).toBe(true);
    expect(await readMessages()).toHaveLength(2);
  },
);

test("a correction that is sent again doesn't undo the next one", async () => {
  // The text doubles as the change's id. The third call therefore repeats the id of the first,
  // counts as known and leaves the second correction standing.
  const correct = (text: string) => change(owner, "ana", { changed: [{ id: "said", text }] }, text);
  for (const text of ["Nadie saca nada", "Nadie saca más", "Nadie saca nada"]) await correct(text);
  expect(await readMessages()).toMatchObject([{ text: "Nadie saca más" }]);
});

test("everybody's conversation is the store's, also when a guest from another store has written last", async () => {
  await withStore(backend, owner.uid, (account) => {
    account.set("profiles", "leo", { name: "Leo", storeId: "s1" });
    account.set("profiles", "nancy", { name: "Nancy", storeId: "s2" });
  });
  // Nancy belongs to `s2` but writes in the chat of `s1`, and the request lists her among the
  // members as well.
  const changes = [{ personId: "nancy", threads: [{ threadId: "general", sent: [{ id: "m", text: "Hola" }] }] }];
  const members = [
    { id: "nancy", name: "Nancy" },
    // An owner who works without a profile.
    { id: "admin", name: "Administrador" },
  ];
  const request = { ownerUid: owner.uid, storeId: "s1", changes, members };
  const { data } = await httpsCallable<object, { chat: object }>(owner.functions, "teamChatChange")(request);
  // Ana and Leo come from the store's profiles and the administrator from `members`. Nancy is left
  // out of the chat and of its thread, although she wrote last.
  expect(data.chat).toMatchObject({
    participants: [{ id: "ana" }, { id: "leo" }, { id: "admin" }],
    threads: [{ participants: ["ana", "leo", "admin"] }],
  });
});
