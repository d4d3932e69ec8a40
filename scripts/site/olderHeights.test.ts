/*
 * Compares whole style strings before and after `addOlderHeights`.
 */
import { expect, test } from "vitest";
import { addOlderHeights } from "./olderHeights.ts";

// The last two rows stay unchanged: a condition in parentheses doesn't follow `{` or `;`, and a
// variable's `dvh` gets no copy.
test.each([
  [".a{color:red;height:100dvh}", ".a{color:red;height:100vh;height:100dvh}"],
  [".a{max-height:min(90dvh,100%);margin:0}", ".a{max-height:min(90vh,100%);max-height:min(90dvh,100%);margin:0}"],
  [".h-\\[70svh\\]{height:70svh!important}", ".h-\\[70svh\\]{height:70vh!important;height:70svh!important}"],
  ["@supports not (height:100dvh){.a{--room:100vh}}", "@supports not (height:100dvh){.a{--room:100vh}}"],
  [".a{--room:100dvh;height:50vh}", ".a{--room:100dvh;height:50vh}"],
])("older browsers read the height in %s", (styles, expected) => {
  expect(addOlderHeights(styles)).toBe(expected);
});
