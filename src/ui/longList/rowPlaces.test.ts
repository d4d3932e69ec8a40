import { expect, test } from "vitest";
import { RowPlaces } from "./rowPlaces";

test("rows of different heights are found by what was measured of them", () => {
  const places = new RowPlaces();
  places.measure(0, 100);
  places.measure(1, 300);
  expect([0, 1, 2, 10].map((row) => places.getTop(row))).toEqual([0, 100, 400, 1_200]);
  expect([-50, 99, 100, 399, 400, 9_999].map((place) => places.findRow(place, 20))).toEqual([0, 0, 1, 1, 2, 19]);
  places.forget(1);
  expect([1, 2].map((row) => places.getTop(row))).toEqual([100, 200]);
  places.measure(1, 300);
  places.forget();
  expect(places.getTop(2)).toBe(200);
  expect(places.findRow(50, 0)).toBe(0);
});
