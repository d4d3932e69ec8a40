/*
 * Checks what is kept of a pasted text: nothing, a bare token, a whole meta tag in different
 * spellings, leftover quotes or markup, and a text that is too long.
 */
import { expect, test } from "vitest";
import { normalizeGoogleSiteVerificationToken } from "./siteVerificationToken";

test.each([
  ["", undefined],
  ["aB3_-x", "  aB3_-x\n"],
  ["aB3_-x", `<meta name="google-site-verification" content="aB3_-x" />`],
  ["aB3_-x", `<META CONTENT = 'aB3_-x' name='google-site-verification'>`],
  ["aB3_-x", `"aB3_-x"`],
  ["xscriptalert1script", `x"><script>alert(1)</script>`],
  ["a".repeat(128), "a".repeat(400)],
])("%j is read from %j", (token, pasted) => {
  expect(normalizeGoogleSiteVerificationToken(pasted)).toBe(token);
});
