import { expect, test } from "vitest";
import { covers, SITE } from "./hosting";

test.each([
  { address: "/catalogo/la-esquina", opensPage: true },
  { address: "/login", opensPage: true },
  { address: "/assets/App-old.js", opensPage: false },
  { address: "/downloads/quorvi-android.apk", opensPage: false },
])("where no file lies at $address, the application opens: $opensPage", ({ address, opensPage }) => {
  expect(SITE.rewrites.some(({ source }) => covers(source, address))).toBe(opensPage);
});
