import { expect, test } from "vitest";
import { timeCodeAt } from "./timeCodes";

/** Examples from the standard itself (RFC 6238, appendix B), shortened to six digits. */
test.each([
  { seconds: 59, code: "287082" },
  { seconds: 1_111_111_109, code: "081804" },
  { seconds: 1_234_567_890, code: "005924" },
  { seconds: 20_000_000_000, code: "353130" },
])("after $seconds seconds an authenticator shows $code", ({ seconds, code }) => {
  expect(timeCodeAt("GEZDGNBVGY3TQOJQGEZDGNBVGY3TQOJQ", seconds * 1000)).toBe(code);
});
