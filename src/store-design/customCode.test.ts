/*
 * Checks the limits on a programmed section's code and height, and that the code enters the
 * frame's document unchanged.
 */
import { expect, test } from "vitest";
import { buildPremiumCustomCodeDocument, clampPremiumCustomCodeHeight, sanitizePremiumCustomCode } from "./customCode";

test("code is kept as it is written, up to its limit", () => {
  expect(sanitizePremiumCustomCode("a\0b\n<script>")).toBe("ab\n<script>");
  expect(sanitizePremiumCustomCode("x".repeat(30_000))).toHaveLength(24_000);
  expect(buildPremiumCustomCodeDocument("<p>$& ñ</p>")).toContain("<body><p>$& ñ</p></body>");
});

// Nothing stored counts as 0 and so gives the minimum, while text without a number gives 420.
test.each([
  [undefined, 240],
  [0, 240],
  [1_200, 900],
  ["500.4", 500],
  ["alto", 420],
])("a height of %j is %d pixels", (given, height) => {
  expect(clampPremiumCustomCodeHeight(given)).toBe(height);
});
