/*
 * Checks the search by text, the steps through the hits and the lookup of a day's first message,
 * on small lists of normalized messages.
 */
import { expect, test } from "vitest";
import { type ChatMessage, normalizeChatMessage } from "../records/chatMessage";
import { findFirstOfDay, findMessages, stepAround } from "./messageSearch";

const write = (id: string, message: Partial<ChatMessage>) => normalizeChatMessage({ id, ...message });
/**
 * "photo" has the word only in its file name. "list" has it in its text, but is a file, so neither
 * is found. An authorization counts as text.
 */
const messages = [
  write("offer", { text: "El CAFÉ está en promoción" }),
  write("photo", { type: "image", fileName: "cafe.jpg" }),
  write("request", { type: "authorization", text: "Descuento en cafe" }),
  write("list", { type: "file", text: "cafe", fileName: "cafe.pdf" }),
];

test.each([
  { query: "café", hits: ["offer", "request"] },
  { query: "PROMOCION", hits: ["offer"] },
  { query: "jpg", hits: [] },
  { query: "", hits: [] },
])("'$query' finds $hits", ({ query, hits }) => {
  expect(findMessages(messages, query).map(({ id }) => id)).toEqual(hits);
});

test("the steps go around", () => {
  expect([stepAround(2, 1, 3), stepAround(0, -1, 3), stepAround(0, 1, 3)]).toEqual([0, 2, 1]);
});

test("a day opens at its first message, by the clock on the wall", () => {
  // Months count from 0, so 2 is March. The parts are local time, which keeps the expected days
  // independent of the machine's time zone.
  const at = (...time: [number, number, number, number]) => new Date(...time).toISOString();
  const days = [at(2026, 2, 4, 23), at(2026, 2, 5, 0), at(2026, 2, 5, 23)];
  const written = days.map((createdAt, place) => write(`m${place}`, { createdAt }));
  expect(findFirstOfDay(written, "2026-03-05")?.id).toBe("m1");
  expect(findFirstOfDay(written, "2026-03-06")).toBeUndefined();
});
