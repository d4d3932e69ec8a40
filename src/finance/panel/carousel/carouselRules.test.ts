/*
 * Checks the carousel's pure rules with plain numbers: where cards lie, how a drag changes them,
 * what a finger movement means and where the menu opens. Many rows sit right at a limit, so
 * changing a constant or a comparison in those rules shows up here.
 */
import { expect, test } from "vitest";
import { placeAccountsMenu } from "./accountsMenuPlace";
import { getCardPosition, getCardStyle } from "./cardPlaces";
import { getSwipeStep, readSwipeAxis } from "./cardSwipe";

// In the row with 4 cards and the first in sight, the last card has slot 3, which equals `count -
// 1`, and so lies at -1.
test.each([
  { count: 1, activeIndex: 0, otherSide: 1, positions: [0] },
  { count: 2, activeIndex: 0, otherSide: -1, positions: [0, -1] },
  { count: 2, activeIndex: 1, otherSide: 1, positions: [1, 0] },
  { count: 4, activeIndex: 0, otherSide: 1, positions: [0, 1, 2, -1] },
  { count: 4, activeIndex: 3, otherSide: 1, positions: [1, 2, -1, 0] },
] as const)("of $count cards, beside card $activeIndex lie $positions", ({ positions, ...state }) => {
  expect(positions.map((_, index) => getCardPosition(index, state))).toEqual(positions);
});

test("a card grows larger and clearer while a finger draws it in", () => {
  // Half a card away the distance is |1 - 0.5| = 0.5, which gives a scale of 1 - 0.5 × 0.025 =
  // 0.9875 and an opacity of 1 - 0.5 × 0.18 = 0.91.
  const half = { transform: "translateX(50%) scale(0.9875)", opacity: 0.91, visibility: "visible" };
  expect(getCardStyle(1, -50)).toEqual(half);
  expect(getCardStyle(2, 0).visibility).toBe("hidden");
});

// 12 across and 10 down is exactly 1.2 times as wide, which is not yet enough; 13 is.
test.each([
  { move: [7, 0], axis: undefined },
  { move: [8, 0], axis: "sideways" },
  { move: [-12, 10], axis: undefined },
  { move: [-13, 10], axis: "sideways" },
  { move: [8, 9], axis: "page" },
] as const)("a finger that went $move means $axis", ({ move: [x, y], axis }) => {
  expect(readSwipeAxis(x, y)).toBe(axis);
});

// The limit is the smaller of 52 pixels and 16 percent of the width: 52 for a card of 400, but 32
// for one of 200.
test.each([
  { moveX: 40, width: 400, step: 0 },
  { moveX: 52, width: 400, step: -1 },
  { moveX: -52, width: 400, step: 1 },
  { moveX: -32, width: 200, step: 1 },
  { moveX: -31, width: 200, step: 0 },
])("a swipe of $moveX px over $width goes $step cards on", ({ moveX, width, step }) => {
  expect(getSwipeStep(moveX, width)).toBe(step);
});

// For the button ending at 700, only 800 - 700 - 12 = 88 pixels remain below, so the menu goes to
// 656 - 240 - 8 = 408. In the low window it opens downwards at 158 and is then pushed up to 12.
test.each([
  { what: "below its button", bottom: 100, windowHeight: 800, menuHeight: 240, top: 108 },
  { what: "above it, where there is more room", bottom: 700, windowHeight: 800, menuHeight: 240, top: 408 },
  { what: "no higher than it may be", bottom: 100, windowHeight: 800, menuHeight: 900, top: 108 },
  { what: "inside a low window", bottom: 150, windowHeight: 300, menuHeight: 276, top: 12 },
])("the list opens $what", ({ bottom, windowHeight, menuHeight, top }) => {
  // The left edge is 340 - 248 = 92, which is within the margins of a window 360 wide, so it stays
  // as it is.
  const button = { top: bottom - 44, bottom, right: 340 };
  const place = placeAccountsMenu({ windowWidth: 360, windowHeight, menuHeight, menuWidth: 248, button });
  expect(place).toEqual({ top, left: 92, width: 248, maxHeight: Math.min(280, windowHeight - 24) });
});
