import { expect, test } from "vitest";
import { readInternalThreads } from "./internalChat";

test("whoever comes to the store later belongs to everybody's conversation, and to no other group", () => {
  const members = ["ana", "nora"].map((id) => ({ id, name: id }));
  const threads = ["general", "g_1"].map((id) => ({ id, type: "group", participants: ["ana"] }));
  expect(readInternalThreads({ threads }, members).map(({ participants }) => participants)).toEqual([
    ["ana", "nora"],
    ["ana"],
  ]);
});
