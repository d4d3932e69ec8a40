/*
 * Checks the functions that turn a message or conversation into its changed copy: reactions,
 * saving, pinning, editing, reading and forwarding. Two small builders supply the data, and no
 * store is needed. Several tests compare with `toBe` or `===`, because parts that don't change
 * must remain the same objects.
 */
import { expect, test } from "vitest";
import { type ChatMessage, normalizeChatMessage } from "../records/chatMessage";
import { type ChatThread, emptyThread } from "../records/chatThread";
import {
  copyForForwarding,
  editText,
  isEditable,
  listPinned,
  markRead,
  noteView,
  togglePinned,
  toggleReaction,
  toggleSaved,
} from "./messageChanges";

/**
 * The text equals the id unless `more` replaces it, which is why the forwarded photo below has the
 * text "m1".
 */
const write = (id: string, senderId: string, more: Partial<ChatMessage> = {}): ChatMessage =>
  normalizeChatMessage({ id, senderId, text: id, createdAt: "2026-03-05T14:00:00Z", ...more });

const talk = (...messages: ChatMessage[]): ChatThread => ({
  ...emptyThread,
  id: "c_1",
  participants: ["ana", "luis"],
  messages,
  createdAt: "2026-03-05T14:00:00Z",
  updatedAt: "2026-03-05T14:00:00Z",
});

// The second case takes the reaction back by choosing it again; the third replaces it, so only the
// last one is left.
test.each([
  { chosen: ["👍"], left: ["👍"] },
  { chosen: ["👍", "👍"], left: [] },
  { chosen: ["👍", "😂"], left: ["😂"] },
])("Ana, who chooses $chosen, has given $left", ({ chosen, left }) => {
  const luis = { emoji: "👍", userId: "luis" };
  const start = write("m1", "luis", { reactions: [luis] });
  // Luis's reaction comes first and must survive each step, even when Ana chooses the same emoji.
  const { reactions } = chosen.reduce((message, emoji) => toggleReaction(message, "ana", emoji), start);
  expect(reactions).toEqual([luis, ...left.map((emoji) => ({ emoji, userId: "ana" }))]);
});

test("each person saves and pins for themselves, the last pin last", () => {
  const saved = toggleSaved(toggleSaved(write("m1", "luis"), "ana"), "luis");
  expect(saved.savedBy).toEqual(["ana", "luis"]);
  expect(toggleSaved(saved, "ana").savedBy).toEqual(["luis"]);
  // Pinned in the order m2, m1, the list must keep that order and not follow the order of the
  // messages.
  const pinned = togglePinned(togglePinned(talk(), "ana", "m2"), "ana", "m1");
  expect([listPinned(pinned, "ana"), listPinned(pinned, "luis")]).toEqual([["m2", "m1"], []]);
  expect(listPinned(togglePinned(pinned, "ana", "m2"), "ana")).toEqual(["m1"]);
  // Plain objects inherit a property called "constructor". A lookup that didn't check for own
  // properties would return a function here instead of an empty list.
  expect(listPinned(pinned, "constructor")).toEqual([]);
});

test.each([
  { what: "one's own last text", last: write("m2", "ana"), can: true },
  { what: "somebody else's", last: write("m2", "luis"), can: false },
  { what: "one's own photo", last: write("m2", "ana", { type: "image" }), can: false },
])("$what can be edited: $can", ({ last, can }) => {
  const thread = talk(write("m1", "ana"), last);
  // The first message is Ana's own text too, but it isn't the last one, so it can never be edited.
  expect(thread.messages.map((message) => isEditable(message, thread, "ana"))).toEqual([false, can]);
});

test("an edited text says so, and is the conversation's last word; a blank one changes nothing", () => {
  const thread = talk(write("m1", "luis"), write("m2", "ana"));
  const now = "2026-03-05T15:00:00Z";
  const edited = editText(thread, "m2", "  Sí, a las 3 ", now);
  expect(edited).toMatchObject({ lastMessage: "Sí, a las 3", updatedAt: now });
  expect(edited.messages[0]).toBe(thread.messages[0]);
  expect(edited.messages[1]).toMatchObject({ text: "Sí, a las 3", edited: true });
  // A blank text returns the very same conversation, so its time and preview don't change either.
  expect(editText(thread, "m2", "  ", now)).toBe(thread);
});

test("reading marks what others wrote, each message once", () => {
  // Ana has already read m1 and wrote m2 herself, so both must come back as the same objects. Only
  // m3 gets her as a new reader.
  const known = write("m1", "luis", { readBy: ["luis", "ana"], status: "read" });
  const thread = talk(known, write("m2", "ana"), write("m3", "luis", { readBy: ["luis"] }));
  const { messages } = markRead(thread, "ana");
  expect(messages.slice(0, 2).every((message, place) => message === thread.messages[place])).toBe(true);
  expect(messages[2]).toMatchObject({ readBy: ["luis", "ana"], status: "read" });
});

test("a photo to be seen once stays so when it is sent on, also for whoever has seen it", () => {
  const photo = write("m1", "luis", {
    type: "image",
    viewOnce: true,
    fileUrl: "data:image/png;base64,AA",
    savedBy: ["ana"],
  });
  // Seeing the photo twice must list Ana once.
  const seen = noteView(noteView(photo, "ana"), "ana");
  // `toEqual` also fails on additional fields that have a value, so this proves that `savedBy`,
  // the sender and the id aren't copied.
  expect(copyForForwarding(seen)).toEqual({
    type: "image",
    text: "m1",
    fileUrl: "data:image/png;base64,AA",
    fileName: "",
    viewOnce: true,
    viewedBy: ["ana"],
    replyTo: null,
  });
});
