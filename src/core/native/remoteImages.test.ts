/*
 * Checks that a picture fetched by the shell becomes a data URL, and that failures give empty
 * text.
 */
import { expect, test } from "vitest";
import { openAndroidShell } from "./testing/androidShell";

/**
 * The header needs tidying: the charset is cut off and image/jpg becomes image/jpeg. The line
 * break within the base64 is removed, giving AAAA.
 */
const image = { status: 200, headers: { "Content-Type": "image/jpg; charset=x" }, data: "AA\nAA" };

test.each([
  ["a picture of the named type", image, "data:image/jpeg;base64,AAAA"],
  ["a picture of the type that its address tells", { ...image, headers: {} }, "data:image/webp;base64,AAAA"],
  ["nothing from an address that refuses", { ...image, status: 403 }, ""],
  ["nothing from an answer without bytes", { ...image, data: { error: "gone" } }, ""],
  ["nothing from a lost line", () => Promise.reject(new Error("lost")), ""],
])("the shell fetches %s", async (_, answer, dataUrl) => {
  openAndroidShell({ CapacitorHttp: { get: answer } });
  const { fetchRemoteImageAsDataUrl } = await import("./remoteImages");
  expect(await fetchRemoteImageAsDataUrl("https://quorvi.test/logo.webp?token=a%2Fb")).toBe(dataUrl);
});
