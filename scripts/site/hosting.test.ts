/*
 * Checks whether the first rewrite that matches an address leads to the application's page.
 */
import { expect, test } from "vitest";
import { covers, SITE } from "./hosting";

test.each([
  { address: "/catalogo/la-esquina", opensPage: true },
  { address: "/login", opensPage: true },
  { address: "/assets/App-old.js", opensPage: false },
  { address: "/downloads/quorvi-android.apk", opensPage: false },
  { address: "/__quorvi/catalog-snapshots/el-faro/catalog.json", opensPage: false },
  { address: "/manifest.catalog.webmanifest", opensPage: false },
  { address: "/meta/s1/catalogo:s1:.csv", opensPage: false },
  { address: "/google/cafe", opensPage: true },
])("where no file lies at $address, the application opens: $opensPage", ({ address, opensPage }) => {
  // Order matters: the `.csv` address under `/meta/` also matches the last, negated pattern, but a
  // function's rewrite comes first.
  const first = SITE.rewrites.find(({ source }) => covers(source, address));
  // `/assets/App-old.js` matches no rewrite, and `in` would throw on undefined.
  expect(first !== undefined && "destination" in first).toBe(opensPage);
});
