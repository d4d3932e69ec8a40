/*
 * Checks the column count, card width and margin for phones and counters, with one card and with
 * many.
 */
import { expect, test } from "vitest";
import { layOutColumns } from "./gridLayout";

const widths = { narrowest: 152, widest: 176 };

// At 800 pixels, 812 / 164 gives 4 columns. Each share would be 191, so the cap of 176 applies and
// leaves 30 on either side. A lone card on a phone gets (328 - 158) / 2 = 85.
test.each([
  { place: "a phone", width: 328, grid: { isPhone: true, isSingle: false }, columns: 2, cardWidth: 158, margin: 0 },
  {
    place: "a phone, alone",
    width: 328,
    grid: { isPhone: true, isSingle: true },
    columns: 2,
    cardWidth: 158,
    margin: 85,
  },
  { place: "a counter", width: 732, grid: { isPhone: false, isSingle: false }, columns: 4, cardWidth: 174, margin: 0 },
  {
    place: "a wider one",
    width: 800,
    grid: { isPhone: false, isSingle: true },
    columns: 4,
    cardWidth: 176,
    margin: 30,
  },
])("on $place cards are $cardWidth wide, $columns in a row", ({ width, grid, ...expected }) => {
  const { place: _place, ...layout } = expected;
  expect(layOutColumns(width, widths, grid)).toEqual(layout);
});
