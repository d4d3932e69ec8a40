/*
 * Checks how rows of unequal height are placed and found, and that a card in sight keeps its cell
 * when the list around it changes.
 */
import { expect, test } from "vitest";
import { getFirstPlace, holdCard } from "./cardCells";
import { RowPlaces } from "./rowPlaces";

test("rows of different heights are found by what was measured of them", () => {
  const places = new RowPlaces();
  places.measure(0, 100);
  places.measure(1, 300);
  // Rows 2 to 9 have no measure and count 100 each here: 400 + 8 × 100 = 1,200.
  expect([0, 1, 2, 10].map((row) => places.getTop(row, 0))).toEqual([0, 100, 400, 1_200]);
  expect([-50, 99, 100, 399, 400, 9_999].map((place) => places.findRow(place, 0, 19))).toEqual([0, 0, 1, 1, 2, 19]);
  // A row came in above.
  expect([0, 2].map((row) => places.getTop(row, -1))).toEqual([100, 500]);
  expect(places.findRow(50, -1, 19)).toBe(-1);
  places.forget(1);
  expect([1, 2].map((row) => places.getTop(row, 0))).toEqual([100, 200]);
  places.forget();
  expect(places.getTop(2, 0)).toBe(200);
});

test.each([
  { what: "two come in above", after: "xyabcdef", held: "d" },
  { what: "one above is gone", after: "bcdef", held: "d" },
  { what: "one comes in above and another changes below", after: "xabcdEf", held: "d" },
  { what: "it is gone itself", after: "abcef", held: "e" },
])("the card in sight keeps its cell when $what", ({ after, held }) => {
  const cells = { columns: 3, cardsAbove: 0 };
  const cardsAbove = holdCard(cells, 3, [..."abcdef"], [...after], (card) => card.toLowerCase());
  // Row 1 starts with "d" before the change. With two cards added above, cardsAbove becomes 2, and
  // 1 × 3 + 2 = 5 is again the place of "d".
  expect(after[getFirstPlace({ columns: 3, cardsAbove }, 1)]).toBe(held);
});
