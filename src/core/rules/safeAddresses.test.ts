/*
 * Checks which addresses and photos come through the functions that clean what a store writes. The
 * tables run one input through several of them, so that their answers are held against each other.
 * Cleaning functions answer a refused address with an empty text, or null for a social link.
 */
import { expect, test } from "vitest";
import {
  isLocalImageSource,
  isSafeHttpUrl,
  resolvePageHttpUrl,
  sanitizeImageSource,
  sanitizeOAuthParam,
  sanitizeRemoteUrl,
  sanitizeSocialLink,
  toSafeHttpUrl,
} from "./safeAddresses";

// Where no relative result is given, allowing paths must change nothing. The scheme isn't checked
// beforehand then, so a script's address split by a line break is refused only after parsing, by
// its protocol. An object without a prototype has no toString, and must not throw.
test.each([
  { address: " HTTPS://Tienda.co/café ", safe: "https://tienda.co/caf%C3%A9" },
  { address: "/politicas", safe: "", relative: "https://quorvi-local.localhost/politicas" },
  { address: "//otra.co/x", safe: "", relative: "https://otra.co/x" },
  { address: "", safe: "" },
  { address: "https://", safe: "" },
  { address: "ftp://tienda.co/x", safe: "" },
  { address: "mailto:ana@tienda.co", safe: "" },
  { address: "javascript:alert(1)", safe: "" },
  { address: "java\nscript:alert(1)", safe: "" },
  { address: "\u0001 javascript:alert(1)", safe: "" },
  { address: "data:text/html,<script>alert(1)</script>", safe: "" },
  { address: Object.create(null), safe: "" },
])("$address opens «$safe», or «$relative» where paths may", ({ address, safe, relative = safe }) => {
  expect(toSafeHttpUrl(address)).toBe(safe);
  // This function may answer from the remembered beginning of an address, which has to agree with
  // the full check.
  expect(isSafeHttpUrl(address)).toBe(safe !== "");
  expect(toSafeHttpUrl(address, { allowRelative: true })).toBe(relative);
});

test("a link in a text counts from its page, and one without an address leads nowhere", () => {
  expect(resolvePageHttpUrl("/politicas")).toBe(`${location.origin}/politicas`);
  expect(resolvePageHttpUrl("java\tscript:alert(1)")).toBe("");
  expect(resolvePageHttpUrl(null)).toBe("");
});

// Being local is judged by the beginning alone, so a refused drawing is still local.
test.each([
  { source: "data:image/PNG;base64,iVBO\n Rw0K==", shown: "data:image/PNG;base64,iVBORw0K==", isLocal: true },
  { source: "data:image/svg+xml;base64,PHN2Zz4=", shown: "", isLocal: true },
  { source: 'data:image/png;base64,AA" onerror="alert(1)', shown: "", isLocal: true },
  { source: "blob:https://tienda.co/1", shown: "", isLocal: true },
  { source: "https://tienda.co/pan.webp", shown: "https://tienda.co/pan.webp", isLocal: false },
  { source: "pan.webp", shown: "", isLocal: false },
])("of $source buyers see «$shown»", ({ source, shown, isLocal }) => {
  expect(sanitizeImageSource(source)).toBe(shown);
  expect(isLocalImageSource(source)).toBe(isLocal);
  expect(sanitizeRemoteUrl(source)).toBe(isLocal ? "" : shown);
});

test("of a social link the address must lead somewhere, and its other fields stay", () => {
  const link = { id: 1, network: `Insta\n${"g".repeat(60)}`, url: "https://instagram.com/laesquina" };
  // The break becomes a blank, and "Insta " with 34 letters fills the limit of 40.
  expect(sanitizeSocialLink(link)).toEqual({ ...link, network: `Insta ${"g".repeat(34)}` });
  expect(sanitizeSocialLink({ network: "Instagram", url: "@laesquina" })).toBeNull();
});

test("of a sign-in's answer only letters and digits come in", () => {
  // Signs go before the cut; the other way round, "ok_1-b" would remain. Underscores and hyphens
  // pass too.
  expect(sanitizeOAuthParam("ok_1-<b>2</b>", 8)).toBe("ok_1-b2b");
});
