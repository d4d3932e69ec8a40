/*
 * Checks how conversations and people are worded in the chat's list: names, pictures, last lines,
 * times, unread counts, search and presence. Ana is the viewer throughout, and each case lays a
 * few fields over one drafted thread, so a row states just what matters to it. The rules are
 * called directly, with the present moment passed in as a number, so the results don't depend on
 * when the tests run.
 */
import { describe, expect, test } from "vitest";
import { defaultChatFeatures } from "../app/chatHost";
import { buildChatParticipant } from "../chatParticipant";
import { normalizeChatMessage } from "../records/chatMessage";
import { type ChatThread, emptyThread } from "../records/chatThread";
import { describePresence, findLastWriting, getPresenceTone } from "./presence";
import {
  countUnread,
  describeMembers,
  describeThread,
  findThreads,
  formatThreadTime,
  getThreadListTime,
  getThreadName,
  getThreadPicture,
  isSomebodyTyping,
  looksAfterGroup,
} from "./threadRules";

const ana = buildChatParticipant({ id: "ana", name: "Ana" });
const rene = buildChatParticipant({ id: "rene", name: "René Gómez", photo: "data:image/png;base64,AA" });
/**
 * Nobody with the id "gone" is in this map, which is how the cases below stand for a person who
 * has left.
 */
const viewer = { currentUser: ana, users: new Map([ana, rene].map((user) => [user.id, user])) };
const draftThread = (thread: Partial<ChatThread>): ChatThread => ({
  ...emptyThread,
  id: "t",
  participants: ["ana", "rene"],
  createdAt: "2026-03-01T10:00:00.000Z",
  updatedAt: "2026-03-02T10:00:00.000Z",
  ...thread,
});

/**
 * Ana wrote last, so the search from the end must skip her. It must also stop at "Luis Mora"
 * before it reaches the older "Luis".
 */
const goneWrote = [
  { senderId: "gone", senderName: "Luis" },
  { senderId: "gone", senderName: "Luis Mora" },
  { senderId: "ana", senderName: "Ana" },
].map((message) => normalizeChatMessage(message));

// The rows follow the order of fallbacks in a direct conversation: the profile's name, the
// thread's stored name, the name on the last message of somebody else, then "Usuario". Groups use
// their own name and picture and never those of a member.
test.each<{ thread: Partial<ChatThread>; name: string; picture: string }>([
  { thread: {}, name: "René Gómez", picture: rene.avatar },
  { thread: { participants: ["ana", "gone"], name: "Luis" }, name: "Luis", picture: "" },
  { thread: { participants: ["ana", "gone"] }, name: "Usuario", picture: "" },
  { thread: { participants: ["ana", "gone"], messages: goneWrote }, name: "Luis Mora", picture: "" },
  { thread: { type: "group", name: "Caja", avatar: "data:a" }, name: "Caja", picture: "data:a" },
  { thread: { type: "group" }, name: "Grupo", picture: "" },
])("$thread is called $name", ({ thread, name, picture }) => {
  const shown = draftThread(thread);
  expect([getThreadName(shown, viewer), getThreadPicture(shown, viewer)]).toEqual([name, picture]);
});

test.each([
  { participants: ["ana", "rene"], says: "2 miembros" },
  { participants: ["ana", "rene", "nancy"], says: "2 miembros" },
  { participants: ["ana"], says: "1 miembro" },
])("a group of $participants, of whom Nancy is a guest, has $says", ({ participants, says }) => {
  // She is known to the viewer but marked as a guest, so three participants count as 2. An id that
  // isn't in the map would still be counted.
  const nancy = { ...buildChatParticipant({ id: "nancy", name: "Nancy" }), isGuest: true as const };
  expect(describeMembers({ participants }, new Map([...viewer.users, ["nancy", nancy]]))).toBe(says);
});

test("a row shows what was said last, or what the conversation remembers of it", () => {
  const message = normalizeChatMessage({ type: "image", createdAt: "2026-03-03T10:00:00.000Z" });
  const full = draftThread({ messages: [message], lastMessage: "Hola" });
  // Without loaded messages, both the text and the time come from the thread's own fields. In the
  // draft after this one those are missing too, so the time falls back to `updatedAt`, ahead of
  // `createdAt`.
  const remembered = draftThread({ lastMessage: "Hola", lastMessageAt: "2026-03-01T12:00:00.000Z" });
  const shown = [full, remembered, draftThread({})].map((thread) => [
    describeThread(thread),
    getThreadListTime(thread),
  ]);
  expect(shown).toEqual([
    ["Foto", message.createdAt],
    ["Hola", remembered.lastMessageAt],
    ["Sin mensajes", "2026-03-02T10:00:00.000Z"],
  ]);
});

// The times carry no zone, so they and the present moment are both read as local time and the
// cases hold in any zone. 23:07 is just 21 hours before 20:00 and still "Ayer", because calendar
// days count.
test.each([
  { time: "2026-03-05T08:07:00", shown: /^0?8:07/ },
  { time: "2026-03-04T23:07:00", shown: /^Ayer 11:07/ },
  { time: "2026-03-01T08:07:00", shown: /^0?1\/0?3 0?8:07/ },
  { time: "", shown: /^$/ },
])("in the evening of March 5, $time is shown as $shown", ({ time, shown }) => {
  expect(formatThreadTime(time, Date.parse("2026-03-05T20:00:00"))).toMatch(shown);
});

// A stored creator outweighs the order of participants: in the first row René comes first, yet Ana
// made the group. Without a creator the first participant decides, and a direct conversation has
// nobody who looks after it.
test.each<{ thread: Partial<ChatThread>; isTheirs: boolean }>([
  { thread: { type: "group", createdBy: "ana", participants: ["rene", "ana"] }, isTheirs: true },
  { thread: { type: "group", createdBy: "rene", participants: ["ana", "rene"] }, isTheirs: false },
  { thread: { type: "group", participants: ["ana", "rene"] }, isTheirs: true },
  { thread: { participants: ["ana", "rene"] }, isTheirs: false },
])("Ana looks after $thread: $isTheirs", ({ thread, isTheirs }) => {
  expect(looksAfterGroup(draftThread(thread), viewer)).toBe(isTheirs);
});

test("one's own writing isn't somebody typing, and one's own messages are never unread", () => {
  const messages = [
    { senderId: "ana" },
    { senderId: "rene" },
    { senderId: "rene", readBy: ["ana"] },
    { senderId: "gone", readBy: ["rene"] },
  ].map((message) => normalizeChatMessage(message));
  const thread = draftThread({ messages, typingBy: ["ana"] });
  expect(isSomebodyTyping(thread, viewer)).toBe(false);
  expect(isSomebodyTyping({ ...thread, typingBy: ["ana", "rene"] }, viewer)).toBe(true);
  // The two are René's message without readers and the one that just René has read. Ana's own
  // message and the one she has read don't count.
  expect(countUnread(thread, { currentUser: ana, features: defaultChatFeatures })).toBe(2);
  const withoutReceipts = { ...defaultChatFeatures, enableReadReceipts: false };
  expect(countUnread(thread, { currentUser: ana, features: withoutReceipts })).toBe(0);
});

// Case, accents and outer spaces don't matter, so "gomez " finds "René Gómez". An empty search
// returns every thread.
test.each([
  { search: "", found: ["rene", "caja"] },
  { search: "gomez ", found: ["rene"] },
  { search: "FACTURÁ", found: ["caja"] },
  { search: "vieja", found: [] },
])("'$search' finds $found", ({ search, found }) => {
  // The order matters: "La factura" is the last message and can be found, while "vieja" is no
  // longer shown in the list and so finds nothing.
  const messages = ["vieja", "La factura"].map((text) => normalizeChatMessage({ text }));
  const threads = [draftThread({ id: "rene" }), draftThread({ id: "caja", type: "group", name: "Caja", messages })];
  expect(findThreads(threads, search, viewer).map(({ id }) => id)).toEqual(found);
});

describe("presence", () => {
  // In Colombia it is 20:00 of the previous day.
  const minute = Date.parse("2026-03-05T01:00:00.000Z");

  // Exactly five minutes is still "Activo", and so is 01:00:40, which lies after the start of the
  // minute and gives a negative difference. 23:59 is 61 minutes earlier but on another universal
  // day, hence "Desconectado". "ayer" can't be read as a time and must still give a number, since
  // formatting an invalid date would throw.
  test.each([
    { seen: { lastSeenAt: "2026-03-05T00:55:00.000Z" }, presence: "Activo", tone: "good" },
    { seen: { lastSeenAt: "2026-03-05T01:00:40.000Z" }, presence: "Activo", tone: "good" },
    { seen: { lastSeenAt: "2026-03-05T00:54:00.000Z" }, presence: "Ausente", tone: "warn" },
    { seen: { lastSeenAt: "2026-03-04T23:59:00.000Z" }, presence: "Desconectado", tone: "muted" },
    { seen: { lastSeenAt: "", updatedAt: "2026-03-05T00:10:00.000Z" }, presence: "Ausente", tone: "warn" },
    { seen: { lastSeenAt: "ayer" }, presence: "Desconectado", tone: "muted" },
    { seen: { status: "Disponible" }, presence: "Disponible", tone: "muted" },
    { seen: { status: "Ocupado" }, presence: "Ocupado", tone: "warn" },
  ])("$seen is $presence", ({ seen, presence, tone }) => {
    const shown = describePresence({ ...ana, ...seen }, minute);
    expect([shown, getPresenceTone(shown)]).toEqual([presence, tone]);
  });

  test("whoever has just written is there, whatever their profile notes", () => {
    // The times are out of order on purpose: the latest, 00:58, must win over the last in the
    // list. It is two minutes before 01:00, which makes Ana active despite her old profile.
    const messages = ["00:10", "00:58", "00:20"].map((time) =>
      normalizeChatMessage({ senderId: "ana", createdAt: `2026-03-05T${time}:00.000Z` }),
    );
    const wroteAt = findLastWriting([draftThread({ messages })]);
    const away = { lastSeenAt: "2026-03-04T12:00:00.000Z" };
    // René wrote nothing, so the map gives undefined, the parameter falls back to 0 and his
    // profile alone decides.
    const shown = [ana, rene].map((user) => describePresence({ ...user, ...away }, minute, wroteAt.get(user.id)));
    expect(shown).toEqual(["Activo", "Desconectado"]);
  });
});
