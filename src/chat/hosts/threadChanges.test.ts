/*
 * Checks that one person's work survives being merged with what others did at the same time. Each
 * test compares two versions of the conversations to get the changes, then usually lays these on a
 * third version that has moved on. Object identity matters throughout: unchanged conversations and
 * messages are recognised by being the same objects, so the test data is derived from shared
 * constants instead of being built anew.
 */
import { expect, test } from "vitest";
import { editText, markRead, noteView, togglePinned, toggleReaction, toggleSaved } from "../messages/messageChanges";
import { type ChatMessage, normalizeChatMessage } from "../records/chatMessage";
import { type ChatThread, emptyThread } from "../records/chatThread";
import { findThreadChanges, layThreadChanges } from "./threadChanges";

const at = (minute: number) => new Date(Date.UTC(2026, 4, 2, 14, minute)).toISOString();
/**
 * The text equals the id, so a result such as `lastMessage: "m4"` shows which message came last.
 */
const write = (id: string, senderId: string, minute: number) =>
  normalizeChatMessage({ id, senderId, text: id, createdAt: at(minute) });

const before: ChatThread = {
  ...emptyThread,
  id: "general",
  type: "group",
  name: "General",
  participants: ["ana", "luis"],
  messages: [write("m1", "luis", 1), write("m2", "ana", 2)],
  createdAt: at(0),
  updatedAt: at(2),
};

/** What Luis has done meanwhile, which Ana's device doesn't know. */
const meanwhile: ChatThread = {
  ...before,
  messages: before.messages
    .map((message) => toggleSaved(toggleReaction(message, "luis", "👍"), "luis"))
    .concat(write("m4", "luis", 4)),
  pinnedBy: { luis: ["m1"] },
  updatedAt: at(4),
};

/**
 * Only the first message is replaced. The others stay the same objects, which the comparison skips
 * without looking at their fields.
 */
const changeFirst = (change: (message: ChatMessage) => ChatMessage): ChatThread => ({
  ...before,
  messages: before.messages.map((message, place) => (place ? message : change(message))),
});

const ana = { personId: "ana", status: "delivered" as const };

// An empty object in a result accepts any message, but the number of messages must still match. m3
// was written at minute 3, so it lands between m2 and m4. The corrected text is also from minute
// 3, and the conversation keeps its later time, minute 4.
test.each<{ what: string; after: ChatThread; result: object }>([
  {
    what: "a message, where it was written",
    after: { ...before, messages: [...before.messages, write("m3", "ana", 3)] },
    result: { messages: [{ id: "m1" }, { id: "m2" }, { id: "m3" }, { id: "m4" }], lastMessage: "m4" },
  },
  {
    what: "a reaction",
    after: changeFirst((message) => toggleReaction(message, "ana", "❤️")),
    result: { messages: [{ reactions: [{ userId: "luis" }, { userId: "ana", emoji: "❤️" }] }, {}, {}] },
  },
  {
    what: "a saved message",
    after: changeFirst((message) => toggleSaved(message, "ana")),
    result: { messages: [{ savedBy: ["luis", "ana"] }, {}, {}] },
  },
  { what: "a pin", after: togglePinned(before, "ana", "m2"), result: { pinnedBy: { luis: ["m1"], ana: ["m2"] } } },
  {
    what: "that she has read it",
    after: markRead(before, "ana"),
    result: { messages: [{ readBy: ["ana"], status: "read" }, { readBy: [] }, { readBy: [] }] },
  },
  {
    what: "that she has seen a photo",
    after: changeFirst((message) => noteView(message, "ana")),
    result: { messages: [{ viewedBy: ["ana"] }, {}, {}] },
  },
  {
    what: "a corrected text",
    after: editText(before, "m2", "Mejor así", at(3)),
    result: { messages: [{ text: "m1" }, { text: "Mejor así", edited: true }, { text: "m4" }], updatedAt: at(4) },
  },
  { what: "a group's name", after: { ...before, name: "Turno" }, result: { name: "Turno", messages: [{}, {}, {}] } },
])("$what goes into what the others did meanwhile, and counts once", ({ after, result }) => {
  const changes = findThreadChanges([before], [after], "ana");
  const laid = layThreadChanges([meanwhile], changes, ana);
  expect(laid).toMatchObject([result]);
  // Laying the same changes again must return the very same array, not an equal copy.
  expect(layThreadChanges(laid, changes, ana)).toBe(laid);
});

test("what others did is nobody else's change, also on a screen that hasn't heard of it", () => {
  // Ana's screen lacks m4 and Luis's marks here. The differing `updatedAt` alone doesn't count as
  // a change, so nothing is left.
  expect(findThreadChanges([meanwhile], [before], "ana")).toEqual([]);
  expect(findThreadChanges([before], [meanwhile], "ana")).toEqual([]);
});

test("two people who begin to write to each other without a network have one conversation", () => {
  const begin = (id: string, senderId: string, minute: number): ChatThread => ({
    ...before,
    id,
    type: "direct",
    name: "",
    messages: [write(`${id}-1`, senderId, minute)],
  });
  const [ofAna, ofLuis] = [begin("c_1", "ana", 5), begin("c_2", "luis", 6)];
  const more = { ...ofLuis, messages: [...ofLuis.messages, write("c_2-2", "luis", 7)] };
  // The second change still carries `opened`, although c_2 is known by then, because direct
  // conversations always do. Without it, c_2-2 couldn't find its way into c_1.
  const changes = [findThreadChanges([], [ofLuis], "luis"), findThreadChanges([ofLuis], [more], "luis")].flat();
  expect(layThreadChanges([ofAna], changes, { personId: "luis", status: "delivered" })).toMatchObject([
    { id: "c_1", messages: [{ id: "c_1-1" }, { id: "c_2-1" }, { id: "c_2-2" }] },
  ]);
});

test("a message brings back a group that the cloud has lost, and a mark doesn't", () => {
  const written = { ...before, messages: [...before.messages, write("m3", "ana", 3)] };
  const lay = (after: ChatThread) => layThreadChanges([], findThreadChanges([before], [after], "ana"), ana);
  // The group returns with m3 alone, since a change holds only what Ana sent herself.
  expect(lay(written)).toMatchObject([{ id: "general", participants: ["ana", "luis"], messages: [{ id: "m3" }] }]);
  expect(lay(markRead(before, "ana"))).toEqual([]);
});

test("a new conversation brings all that others need to open it", () => {
  const direct: ChatThread = { ...before, id: "c_1", type: "direct", name: "", messages: [write("m5", "ana", 5)] };
  const changes = findThreadChanges([before], [direct, before], "ana");
  // The group has the same two participants, yet the direct conversation isn't merged into it. It
  // is appended at the end, whatever its place in the given list.
  expect(layThreadChanges([meanwhile], changes, ana)).toMatchObject([
    { id: "general" },
    { id: "c_1", type: "direct", participants: ["ana", "luis"], messages: [{ id: "m5" }] },
  ]);
});
