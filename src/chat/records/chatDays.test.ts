import { expect, test } from "vitest";
import { formatChatDateSeparator } from "./chatDays";

test.each([
  { written: new Date(2026, 2, 5, 0, 1), day: "Hoy" },
  { written: new Date(2026, 2, 4, 23, 59), day: "Ayer" },
  { written: new Date(2026, 2, 3, 12), day: "3/3/2026" },
])("what was written on $written stands under '$day'", ({ written, day }) => {
  expect(formatChatDateSeparator(written.toISOString(), new Date(2026, 2, 5, 8))).toBe(day);
});

test("a time that can't be read has no day", () => {
  expect(formatChatDateSeparator("ayer")).toBe("");
});
