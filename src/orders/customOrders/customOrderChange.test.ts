/*
 * Describes what one person changed between the work shown and the work wanted, then applies that
 * to a stored copy which has moved on meanwhile. What others did must survive, and applying the
 * same change again must alter nothing.
 */
import { expect, test } from "vitest";
import { applyCustomOrderChange, describeCustomOrderChange } from "./customOrderChange";

const now = "2026-03-05T10:00:00.000Z";
const task = (id: string, order: number, changes: object = {}) => ({ id, text: `${id} ${order}`, order, ...changes });

// In the first case the second "a" is told apart by the name "a+", so both ticks land on their own
// task and "b" is left alone.
test.each([
  {
    what: "ticks tasks that share their id",
    shown: [task("a", 0), task("a", 100)],
    wanted: [task("a", 0, { done: true }), task("a", 100, { done: true })],
    stored: [task("a", 0), task("a", 100), task("b", 200)],
    expected: [task("a", 0, { done: true }), task("a", 100, { done: true }), task("b", 200)],
  },
  {
    what: "changes a task that somebody else has taken out",
    shown: [task("a", 0), task("b", 1)],
    wanted: [task("a", 0, { done: true }), task("b", 1)],
    stored: [task("b", 1)],
    expected: [task("b", 1)],
  },
  {
    what: "adds a task that is there already, and done",
    shown: [],
    wanted: [task("a", 0)],
    stored: [task("a", 0, { done: true })],
    expected: [task("a", 0, { done: true })],
  },
  {
    what: "takes a task out that somebody else has ticked",
    shown: [task("a", 0), task("b", 1)],
    wanted: [task("b", 1)],
    stored: [task("a", 0, { done: true }), task("b", 1)],
    expected: [task("b", 1)],
  },
])("whoever $what changes nothing else", ({ shown, wanted, stored, expected }) => {
  const change = describeCustomOrderChange({ checklist: shown }, { checklist: wanted }, now);
  const merged = applyCustomOrderChange({ checklist: stored }, change);
  expect(merged.checklist).toEqual(expected);
  // The same change may arrive again at a copy that already contains it.
  expect(applyCustomOrderChange(merged, change)).toEqual(merged);
});

test("who moves an order on without knowing that it is finished and paid doesn't make it work again", () => {
  const shown = { statusId: "created", isCompleted: false, completedAt: null };
  const paid = { statusId: "payment_pending", isCompleted: true, completedAt: now, lastStatusChangedAt: now };
  const later = "2026-03-05T10:05:00.000Z";
  // The stored step is neither "created" nor "production" and is completed, so the status fields
  // of this change are dropped although it is the later one.
  const change = describeCustomOrderChange(
    shown,
    { ...shown, statusId: "production", lastStatusChangedAt: later },
    later,
  );
  expect(applyCustomOrderChange(paid, change)).toMatchObject(paid);
});
