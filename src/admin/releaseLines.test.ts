/*
 * Checks when a published description of the Android application replaces the version known at
 * build time, and what is said outside the Android shell. The module is imported inside each test,
 * and fetch is replaced with a fixed answer where one is needed.
 */
import { expect, test, vi } from "vitest";
import { openAndroidShell } from "../core/native/testing/androidShell";

const published = { versionCode: 120, versionName: "1.2.0", updatedAt: "2026-12-01T10:00:00Z" };

test.each([
  { what: "this deployment's application", apk: { ...published, applicationId: "app.quorvi.local" }, isTaken: true },
  { what: "another application", apk: { ...published, applicationId: "app.other" }, isTaken: false },
  { what: "no version", apk: { ...published, applicationId: "app.quorvi.local", versionCode: 0 }, isTaken: false },
  { what: "nothing that can be read", apk: "<html>", isTaken: false },
])("a description of $what: taken $isTaken", async ({ apk, isTaken }) => {
  // The shell is opened before the import, so it is already there when the module is first
  // evaluated.
  openAndroidShell();
  const { builtApk, readPublishedApk } = await import("./releaseLines");
  vi.stubGlobal("fetch", async () => Response.json(apk));
  const { versionName: version, updatedAt } = published;
  // An accepted description is cut down to two fields; versionCode and applicationId only serve to
  // judge it.
  expect(await readPublishedApk(new AbortController().signal)).toEqual(isTaken ? { version, updatedAt } : builtApk);
  vi.unstubAllGlobals();
});

test("outside the Android shell nothing is asked, and a missing date is said", async () => {
  const { builtApk, describeInstalledApk, formatReleaseDate, readPublishedApk } = await import("./releaseLines");
  // toBe asks for the very same object, not for an equal copy.
  expect(await readPublishedApk(new AbortController().signal)).toBe(builtApk);
  expect(await describeInstalledApk()).toBe("");
  expect([formatReleaseDate(""), formatReleaseDate("2026-12-01T17:00:00Z")]).toEqual(["Sin fecha", "1 de dic de 2026"]);
});
