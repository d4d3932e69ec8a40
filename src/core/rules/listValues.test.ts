/*
 * Toggles values in a list of at most two, where a newcomer is cut off.
 */
import { expect, test } from "vitest";
import { toggleListValue } from "./listValues";

test("a full list takes nothing more, and gives up what is chosen again", () => {
  expect(toggleListValue(["a", "b"], "c", 2)).toEqual(["a", "b"]);
  expect(toggleListValue(["a", "b"], "a", 2)).toEqual(["b"]);
});
