/*
 * Checks the update sheet in two ways: on a rendered page, fed with reports as the phone would
 * send them, and through the pure functions that fold a report into the state and write sizes. A
 * false clock stands in for the wait until a stalled download may be closed.
 */
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { NativeApkUpdateState } from "../../core/native/nativeUpdateStates";
import { click, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { ApkUpdateSheet, formatMegabytes } from "./ApkUpdateSheet";
import { applyApkInstallState, createApkUpdateState, foldApkReport, useApkUpdateSheet } from "./apkUpdateSheetState";

const show = prepareTestPage();

beforeEach(() => {
  vi.useFakeTimers();
  // The store belongs to the module and outlives each test, so it is put back to its beginning.
  useApkUpdateSheet.setState(createApkUpdateState());
});

afterEach(() => {
  vi.useRealTimers();
});

const readButtons = () => [...document.querySelectorAll("button")].map(({ textContent }) => textContent);
const report = (state: NativeApkUpdateState) => act(() => applyApkInstallState(state));

test("a download that stands still can be put aside, and the sheet comes back when a person is needed", () => {
  show(<ApkUpdateSheet />);
  // 20971520 bytes divided by 1048576 are 20.0 MB, and 52428800 are 50.0 MB.
  report({ downloadPending: true, progress: 40, downloadedBytes: 20_971_520, sizeBytes: 52_428_800 });
  expect(document.body.textContent).toContain("20.0 MB de 50.0 MB40%");
  act(() => vi.advanceTimersByTime(29_000));
  // A new percentage begins the 30 seconds again, so after 29 and another 29 seconds there is
  // still no button.
  report({ downloadPending: true, progress: 41, downloadedBytes: 21_500_000 });
  act(() => vi.advanceTimersByTime(29_000));
  expect(readButtons()).toEqual([]);
  // Now 41% has stood for the full 30 seconds, and the sheet may be closed.
  act(() => vi.advanceTimersByTime(1_000));
  click(findButton("Luego"));
  // Further progress must not reopen a sheet that was put aside.
  report({ downloadPending: true, progress: 42 });
  expect(document.body.textContent).toBe("");

  // No download is pending any more and the file waits for a person, so the sheet opens again.
  report({ downloaded: true, readyToInstall: true, versionCode: 120, versionName: "2.4.0" });
  expect(document.body.textContent).toContain("La APK 2.4.0 (build 120) esta lista y validada.");
  expect(readButtons()).toEqual(["Luego", "Instalar"]);
  click(findButton("Luego"));
  // Closing at this stage forgets everything, while closing during the download only hid the
  // sheet.
  expect(useApkUpdateSheet.getState()).toEqual(createApkUpdateState());
});

const closed = createApkUpdateState();
const downloading = { ...closed, open: true, stage: "downloading", progress: 30 } as const;

test.each([
  { name: "nothing new", sheet: downloading, told: { versionCode: 9 }, result: downloading },
  { name: "that all is up to date", sheet: downloading, told: { upToDate: true }, result: closed },
  { name: "a spoilt file, unseen", sheet: closed, told: { invalidCachedApk: true }, result: closed },
  { name: "a spoilt file", sheet: downloading, told: { invalidCachedApk: true }, result: { stage: "error" } },
  {
    name: "a missing permission",
    sheet: closed,
    told: { downloaded: true, readyToInstall: true, permissionRequired: true },
    result: { open: true, stage: "permission", progress: 100 },
  },
  { name: "an open installer", sheet: closed, told: { installerOpened: true }, result: { stage: "installing" } },
  { name: "a file that waits", sheet: closed, told: { pendingInstall: true }, result: { open: true, stage: "ready" } },
])("when the phone tells $name, the sheet follows", ({ sheet, told, result }) => {
  // Compares just the fields that a case names; the others may have any value.
  expect(foldApkReport(sheet, told)).toMatchObject(result);
});

test.each([
  { bytes: 0, text: "0 MB" },
  { bytes: 5_242_880, text: "5.00 MB" },
  { bytes: 15_728_640, text: "15.0 MB" },
])("$bytes bytes are $text", ({ bytes, text }) => {
  // The cases lie on both sides of 10 MB, where the decimals drop from two to one.
  expect(formatMegabytes(bytes)).toBe(text);
});
