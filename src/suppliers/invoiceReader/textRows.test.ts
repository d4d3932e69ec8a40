/*
 * Checks how pieces of text become rows, either by their height on the page or by the key that the
 * recognition engine gave them.
 */
import { expect, test } from "vitest";
import { groupTextItemsIntoRows } from "./textRows";

const piece = (text: string, x: number, y: number, rowKey = "") => ({
  text,
  x,
  y,
  width: 10 * text.length,
  height: 10,
  rowKey,
});

test("pieces of about one height are a row, from left to right, unless their reader knows better", () => {
  const items = [piece("dos", 100, 3), piece("uno", 0, 0), piece("tres", 0, 20), piece(" ", 0, 40)];
  expect(groupTextItemsIntoRows(items).map(({ text }) => text)).toEqual(["uno dos", "tres"]);

  // The centres of "uno" and "dos" lie 12 apart, beyond the reach of 5, so only their common key
  // joins them. Without keys, "dos" falls in with "tres", whose centre is also 17.
  const askew = [piece("uno", 0, 0, "a"), piece("dos", 100, 12, "a"), piece("tres", 0, 12, "b")];
  expect(groupTextItemsIntoRows(askew).map(({ text }) => text)).toEqual(["uno dos", "tres"]);
  const byHeight = groupTextItemsIntoRows(askew, { respectRowKeys: false, pageNumber: 2 });
  expect(byHeight.map(({ text, page }) => ({ text, page }))).toEqual([
    { text: "uno", page: 2 },
    { text: "tres dos", page: 2 },
  ]);
});
