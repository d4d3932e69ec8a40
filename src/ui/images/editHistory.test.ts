/*
 * Steps through small histories that grow from one shared start. That sharing works because the
 * functions return new objects and leave the given one as it was.
 */
import { expect, test } from "vitest";
import { edit, redo, startHistory, undo } from "./editHistory";

const start = startHistory({ scale: 1, color: "#000000" });

test("each change can be taken back and done again, until another one is made", () => {
  const edited = edit(edit(start, { scale: 2 }), { color: "#ffffff" });
  const undone = undo(undo(edited));
  expect(undone.present).toEqual(start.present);
  expect(redo(redo(undone))).toEqual(edited);
  // The new edit empties the future, so this redo has nothing to bring back.
  expect(redo(edit(undone, { scale: 3 })).present).toEqual({ scale: 3, color: "#000000" });
});

test("what changes nothing is no step", () => {
  // toBe asks for the very same object, not just an equal one.
  expect(edit(start, { scale: 1 })).toBe(start);
  expect(undo(start)).toBe(start);
  expect(redo(start)).toBe(start);
});

test("the newest sixty steps can be taken back", () => {
  let history = start;
  // These are 61 edits, from 2 to 62. The past would hold 1 to 61, but the limit of sixty drops
  // the 1, so the undos end at 2 and the spare ones do nothing.
  for (let scale = 2; scale <= 62; scale++) history = edit(history, { scale });
  for (let steps = 0; steps < 70; steps++) history = undo(history);
  expect(history.present.scale).toBe(2);
});
