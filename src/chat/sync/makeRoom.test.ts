/*
 * Checks fitInDocument on a chat that stays too large as long as only photos that may go are
 * considered, so that texts have to be removed.
 */
import { expect, test } from "vitest";
import { measureRecordBytes } from "../../core/rules/recordSize";
import { type ChatMessage, normalizeChatMessage } from "../records/chatMessage";
import { emptyThread } from "../records/chatThread";
import { fitInDocument } from "./makeRoom";

test("in a chat full of texts, the oldest of them give way to a photo, and a saved photo stays", () => {
  const now = Date.now();
  const fileUrl = "data:image/webp;base64,".padEnd(300_000, "A");
  const write = (id: string, age: number, fields: Partial<ChatMessage> = {}) =>
    normalizeChatMessage({ id, senderId: "ana", createdAt: new Date(now - age).toISOString(), ...fields });
  // "text 0" is the youngest, 1 ms old, and "text 599" the oldest. With 1,050 characters each they
  // make 630,000, and the two photos bring the chat above 1.2 million.
  const texts = Array.from({ length: 600 }, (_, age) => write(`text ${age}`, age + 1, { text: "¿Queda?".repeat(150) }));
  const messages = [
    write("saved", 10_000, { type: "image", fileUrl, savedBy: ["luis"] }),
    ...texts.reverse(),
    write("new", 0, { type: "image", fileUrl }),
  ];
  const time = new Date(now).toISOString();
  const { left } = fitInDocument([{ ...emptyThread, id: "general", messages, createdAt: time, updatedAt: time }], {
    retentionDays: 15,
    newIds: ["new"],
    describe: ([thread]) => ({ left: thread?.messages }),
  }) as { left: ChatMessage[] };
  expect(left.filter((message) => message.fileUrl === fileUrl).map(({ id }) => id)).toEqual(["saved", "new"]);
  expect(left.at(-2)?.id).toBe("text 0");
  // The photos account for about 600,000 bytes, so many texts must be left: removing stops once
  // enough room is made.
  expect(measureRecordBytes(left)).toBeGreaterThan(800_000);
});
