// @vitest-environment jsdom
import { afterEach, expect, test } from "vitest";
import { getInviteIdFromUrl, parseProfileQrToken, removeInviteFromAddress, showInviteInAddress } from "./inviteLinks";

afterEach(() => window.history.replaceState(null, "", "/"));

// The path wins over the query, so "i2" is ignored in the first case, and its prefix matches in
// capitals too. "50%" is no valid percent-encoding and comes back as it stands.
test.each([
  ["/PERFILES/la%20esquina/entrar?profileInvite=i2", "la esquina"],
  ["/perfiles/50%", "50%"],
  ["/?profileInvite=%20i2%20", "i2"],
  ["/login", ""],
])("the address %s names the invitation '%s'", (address, inviteId) => {
  window.history.replaceState(null, "", address);
  expect(getInviteIdFromUrl()).toBe(inviteId);
});

// The QR token is dropped, while the language, the hash and the history state survive.
test("a device that was let in keeps its invitation in the address, and its place", () => {
  window.history.replaceState({ tab: "pos" }, "", "/login?profileQr=t1&lang=es#top");
  showInviteInAddress("i1");
  expect(window.location.href).toMatch(/\/login\?lang=es&profileInvite=i1#top$/);
  expect(window.history.state).toEqual({ tab: "pos" });
});

// Only an invitation in the path sends the device to /login; one in the query is just deleted.
test.each([
  ["/login?profileInvite=i1&lang=es", "/login?lang=es"],
  ["/perfiles/la-esquina?lang=es", "/login?lang=es"],
  ["/?lang=es", "/?lang=es"],
])("a device that has left %s reloads %s", (address, next) => {
  window.history.replaceState(null, "", address);
  removeInviteFromAddress();
  expect(window.location.pathname + window.location.search).toBe(next);
});

// A token in an address or behind a marker is preferred; otherwise the whole text is stripped to
// letters, digits, "_" and "-", then cut at 96.
test.each([
  ["https://quorvi.test/login?profileQr=ab-12_c%20!", "ab-12_c"],
  ["Entra: QUORVI-PROFILE-QR:tok_1 ya", "tok_1"],
  ["mira ?PROFILEQR=tok-2&x=1", "tok-2"],
  [" tok 3, por favor ", "tok3porfavor"],
  [" ¡! ", ""],
  ["x".repeat(120), "x".repeat(96)],
])("the scanned text '%s' holds the token '%s'", (text, token) => {
  expect(parseProfileQrToken(text)).toBe(token);
});
