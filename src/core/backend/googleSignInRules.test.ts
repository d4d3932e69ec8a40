import { expect, test } from "vitest";
import {
  getGoogleSignInErrorMessage,
  isGoogleRedirectMarkerFresh,
  shouldUseGoogleRedirectSignIn,
} from "./googleSignInRules";

const desktop = {
  isNativeAndroid: false,
  isStandalone: false,
  isMobileWeb: false,
  hostname: "Quorvi.co:443",
  authDomain: "quorvi.co",
};

test.each([
  { where: "a desktop browser", surroundings: {}, redirects: false },
  { where: "a phone's browser", surroundings: { isMobileWeb: true }, redirects: true },
  { where: "an installed application", surroundings: { isStandalone: true }, redirects: true },
  {
    where: "an installed application on another host",
    surroundings: { isStandalone: true, authDomain: "auth.quorvi.co" },
    redirects: false,
  },
  { where: "the chat", surroundings: { isChatIsolated: true, authDomain: "auth.quorvi.co" }, redirects: true },
  {
    where: "the Android shell's chat",
    surroundings: { isChatIsolated: true, isNativeAndroid: true },
    redirects: false,
  },
])("$where leaves the page for Google: $redirects", ({ surroundings, redirects }) => {
  expect(shouldUseGoogleRedirectSignIn({ ...desktop, ...surroundings })).toBe(redirects);
});

test.each([
  ["1", true],
  ["100000", true],
  ["99999", false],
  ["1000001", false],
  ["soon", false],
  [" ", false],
  [null, false],
])("a marker %j still counts: %s", (marker, isFresh) => {
  expect(isGoogleRedirectMarkerFresh(marker, 1_000_000)).toBe(isFresh);
});

test.each([
  ["auth/popup-closed-by-user", {}, "El inicio con Google fue cancelado antes de completarse."],
  [
    "auth/popup-closed-by-user",
    { redirect: true },
    "El inicio con Google no terminó de regresar a Quorvi. Intenta de nuevo.",
  ],
  [" AUTH/Network-Request-Failed", {}, "No se pudo conectar con Google. Revisa tu conexión e intenta de nuevo."],
  [undefined, {}, "No se completó el inicio con Google. Intenta de nuevo."],
  [
    "auth/internal-error",
    { redirect: true, language: "en" as const },
    "Google sign-in redirect could not be completed (auth/internal-error). Try again.",
  ],
])("%s with %j reads %s", (code, options, message) => {
  expect(getGoogleSignInErrorMessage({ code }, options)).toBe(message);
});
