import { expect, test } from "vitest";
import { getSwipeOffset } from "./swipeToReply";

test.each([
  { x: -36, y: 0, offset: 0 },
  { x: -37, y: 0, offset: 37 },
  { x: -61, y: 40, offset: 61 },
  { x: -200, y: 0, offset: 90 },
  { x: -50, y: -51, offset: 0 },
  { x: 80, y: 0, offset: 0 },
])("a finger that went $x across and $y down moves the message by $offset", ({ x, y, offset }) => {
  expect(getSwipeOffset(x, y)).toBe(offset);
});
