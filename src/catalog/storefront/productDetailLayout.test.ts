/*
 * Checks the pure layout helpers at their edges: markup that only looks filled, texts that aren't
 * ratios, and one photo shape for each column layout.
 */
import { expect, test } from "vitest";
import { getProductDetailColumns, hasVisibleRichText, parseAspectRatioText } from "./productDetailLayout";

test("what an editor leaves behind is no description", () => {
  // The literal no-break space isn't in the pattern of `hasVisibleRichText`; `trim` removes it.
  const empty = ["", "<p></p><p>&nbsp;&#160;\u00a0</p>", "<br>"];
  expect(empty.map(hasVisibleRichText)).toEqual([false, false, false]);
  expect(hasVisibleRichText("<p>&nbsp;a</p>")).toBe(true);
});

test("a photo gets the more room the wider it is", () => {
  // "4:0" would divide to Infinity and "a:b" to NaN.
  expect(["3:4", "1:1", "4:0", "a:b", ""].map(parseAspectRatioText)).toEqual([0.75, 1, 1, 1, 1]);
  const [tall, square, wide] = ["3:4", "1:1", "16:9"].map((ratio) =>
    getProductDetailColumns(parseAspectRatioText(ratio)),
  );
  // The lookahead picks only the numbers before "fr", so the least widths can change freely.
  expect([tall, square, wide].map((columns) => columns?.match(/[\d.]+(?=fr)/g))).toEqual([
    ["0.82", "1"],
    ["1", "0.92"],
    ["1.08", "0.88"],
  ]);
});
