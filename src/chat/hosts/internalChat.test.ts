import { expect, test } from "vitest";
import { readInternalThreads } from "./internalChat";

test("whoever comes to the store later belongs to everybody's conversation without managing it, and to no other group", () => {
  // The cloud lists profiles by their ids, so the new one can be the first.
  const members = ["abel", "ana", "nora"].map((id) => ({ id, name: id }));
  const threads = ["general", "g_1"].map((id) => ({ id, type: "group", participants: ["gone", "nora", "ana"] }));
  expect(readInternalThreads({ threads }, members).map(({ participants }) => participants)).toEqual([
    ["nora", "ana", "abel"],
    ["gone", "nora", "ana"],
  ]);
});
