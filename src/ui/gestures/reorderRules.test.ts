/*
 * Checks the rules of ordering and autoscrolling as plain functions of their input, without a
 * page.
 */
import { expect, test } from "vitest";
import { mergeFilterOrder } from "./filterOrder";
import { moveToTarget } from "./moveToTarget";
import { getAutoscrollSpeed } from "./reorderAutoscroll";

// Without a placement the item takes the target's old index: a goes to 2, which gives bca. With
// "before", the index is counted after a is taken out: c is then at 1, which gives bac.
test.each([
  { moved: "a", target: "c", order: "bca" },
  { moved: "c", target: "a", order: "cab" },
  { moved: "a", target: "c", placement: "before", order: "bac" },
  { moved: "c", target: "a", placement: "after", order: "acb" },
  { moved: "a", target: "b", placement: "before", order: "abc" },
  { moved: "a", target: "a", order: "abc" },
  { moved: "a", target: "gone", order: "abc" },
  { moved: "gone", target: "a", order: "abc" },
] as const)("$moved dragged onto $target ($placement): $order", ({ moved, target, order, ...given }) => {
  const placement = "placement" in given ? given.placement : undefined;
  expect(moveToTarget(["a", "b", "c"], moved, target, placement).join("")).toBe(order);
});

test("a saved order loses what no longer exists, and ends with what is new", () => {
  expect(mergeFilterOrder(["c", "gone", "a", "c"], ["a", "new", "c", "newer"])).toEqual(["c", "a", "new", "newer"]);
});

// The end zone is 64 px deep and starts at 436. At 468 the depth is 32, half of it, so the speed
// is 20 × 0.5² = 5. Between 100 and 150 the zones shrink to 25 px and meet at 125, where neither
// has any depth.
test.each([
  { where: "64 px from the end", position: 436, speed: 0 },
  { where: "halfway into the zone", position: 468, speed: 5 },
  { where: "at the end", position: 500, speed: 20 },
  { where: "beyond the end", position: 900, speed: 20 },
  { where: "at the start", position: 100, speed: -20 },
  { where: "at the end, with nothing left to scroll", position: 500, scrolled: 300, speed: 0 },
  { where: "at the start, with nothing left to scroll", position: 100, scrolled: 0, speed: 0 },
  { where: "in the middle of a container smaller than its zones", position: 125, end: 150, speed: 0 },
])("$where a dragged item scrolls by $speed px a frame", ({ position, scrolled = 50, end = 500, speed }) => {
  expect(getAutoscrollSpeed(position, { start: 100, end, scrolled, maxScrolled: 300 }, 64, 20)).toBe(speed);
});
