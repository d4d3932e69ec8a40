/*
 * Checks both ends of the read marks: laying people's own records over the conversations, and
 * working out which message ids such a record must still list. Both depend on conversations that
 * already tell who has read them.
 */
import { expect, test } from "vitest";
import { normalizeChatMessage } from "../records/chatMessage";
import { emptyThread } from "../records/chatThread";
import { continueReadMark, layReadMarks, listReaders } from "./readMarks";

// The typing row has no `readerId`, so it adds no reader. Ana's mark on her own m2 leaves that
// message unread.
test("a message is read by whom their own records say, and by whom it says so itself", () => {
  const write = (id: string, readBy: string[] = []) => normalizeChatMessage({ id, senderId: "ana", readBy });
  const thread = { ...emptyThread, id: "general", createdAt: "", updatedAt: "", messages: [] };
  const quiet = { ...thread, messages: [write("old", ["luis"])] };
  const threads = [{ ...thread, messages: [write("m1", ["luis"]), write("m2")] }, quiet];
  const typing = { id: "typing_s1_eva", typingPersonId: "eva", threadId: "general" };
  const marks = [
    { readerId: "eva", messageIds: ["m1"] },
    { readerId: "ana", messageIds: ["m2"] },
  ];
  const laid = layReadMarks(threads, listReaders([typing, ...marks]));
  expect(laid[0]?.messages).toMatchObject([
    { readBy: ["luis", "eva"], status: "read" },
    { readBy: [], status: "delivered" },
  ]);
  // `toBe` compares identity: nobody's record lists "old", so the conversation has to remain the
  // same object.
  expect(laid[1]).toBe(quiet);
});

test.each([
  { what: "that the conversation doesn't tell yet", copiedAt: "10:05", messages: [{ id: "m1" }], kept: true },
  { what: "that the conversation tells", copiedAt: "10:05", messages: [{ id: "m1", readBy: ["eva"] }], kept: false },
  { what: "that was deleted since", copiedAt: "10:05", messages: [], kept: false },
  { what: "that another device has and this one doesn't yet", copiedAt: "09:55", messages: [], kept: true },
])("somebody's record keeps a message $what: $kept", ({ copiedAt, messages, kept }) => {
  const chat = { updatedAt: `2026-03-05T${copiedAt}:00.000Z`, threads: [{ id: "general", messages }] };
  const stored = { updatedAt: "2026-03-05T10:00:00.000Z", messageIds: ["m1"] };
  // The new id m2 stays in each case, although the copy doesn't contain it, because only stored
  // ids are filtered.
  expect(continueReadMark(stored, ["m2"], chat, "eva")).toEqual(kept ? ["m1", "m2"] : ["m2"]);
});
