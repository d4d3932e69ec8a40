// @vitest-environment jsdom
import { expect, test, vi } from "vitest";

vi.stubEnv("VITE_LOCAL_BACKEND_URL", "http://127.0.0.1:4400");
const { signInWithGooglePopup } = await import("./googleSignIn");

test.each([
  { what: "that the browser blocked", opened: null, code: "auth/popup-blocked" },
  { what: "that was closed without a choice", opened: { closed: true } as Window, code: "auth/popup-closed-by-user" },
])("an account window $what ends in $code", async ({ opened, code }) => {
  vi.spyOn(window, "open").mockReturnValue(opened);
  await expect(signInWithGooglePopup()).rejects.toMatchObject({ code });
});
