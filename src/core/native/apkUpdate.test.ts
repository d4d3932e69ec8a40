/*
 * Runs the check for a newer APK and its download against a pretended Android shell and a stubbed
 * fetch. Most tests go through openPhone, which sets up both before it imports the module; the
 * browser test stubs fetch and the document itself. The cases follow the two ways of updating, by
 * a manifest of our own and by the store, and then what happens when neither gives a usable
 * answer.
 */
import { afterEach, expect, test, vi } from "vitest";
import type { DistributionPolicy } from "./distributionPolicy";
import type { AndroidPlugins } from "./testing/androidBridge";
import { openAndroidShell } from "./testing/androidShell";

const OWN_APK = "https://quorvi.localhost/downloads/quorvi-android.apk";
/**
 * The size is written as text here, and the tests expect it back as a number.
 */
const published = { platform: "android", versionCode: 120, versionName: "2.4.0", sizeBytes: "52428800" };
/**
 * A build of 0 counts as unknown, so this policy offers no installed build unless a test puts one
 * in.
 */
const direct = { binaryUpdates: "self_hosted_apk", nativeBuild: 0 } as DistributionPolicy;
const fromStore = { binaryUpdates: "google_play", nativeBuild: 0 } as DistributionPolicy;

afterEach(() => {
  vi.unstubAllGlobals();
});

/**
 * The module is imported last, since a static import would load it before the shell and the
 * stubbed fetch are in place.
 */
async function openPhone(plugins: AndroidPlugins = {}, manifest: object = published, status = 200) {
  openAndroidShell(plugins);
  // The parameter is unused, but gives the recorded calls a typed first argument, which the
  // address check below reads.
  const fetchFile = vi.fn(async (_address: string) => Response.json(manifest, { status }));
  vi.stubGlobal("fetch", fetchFile);
  return { fetchFile, ...(await import("./apkUpdate")) };
}

// A fraction is cut, not rounded: 1234.9 becomes 1234. A foreign address gives way to our own,
// while one that begins with our own keeps its query.
test.each([
  { name: "a fraction", change: { versionCode: 1234.9 }, result: { versionCode: 1234 } },
  { name: "another host's file", change: { apkUrl: "https://elsewhere.test/x.apk" }, result: { apkUrl: OWN_APK } },
  { name: "an address with a version", change: { apkUrl: `${OWN_APK}?v=2` }, result: { apkUrl: `${OWN_APK}?v=2` } },
])("of $name in the manifest stays $result", async ({ change, result }) => {
  const { fetchApkManifest, fetchFile } = await openPhone({}, { ...published, ...change });
  expect(await fetchApkManifest()).toMatchObject({ sizeBytes: 52_428_800, ...result });
  // The host is the product's own, not the page's origin, because a shell is open. The number
  // after "t" is the current time, so it only has to be digits.
  expect(fetchFile.mock.calls[0]?.[0]).toMatch(/^https:\/\/quorvi\.localhost\/downloads\/android-apk\.json\?t=\d+$/);
});

// A version code of 0 is as bad as none. With a 404 the status decides before the body is read.
test.each([
  { manifest: { ...published, platform: "ios" }, failure: "apk_manifest_invalid" },
  { manifest: { ...published, versionCode: 0 }, failure: "apk_manifest_invalid" },
  { manifest: {}, status: 404, failure: "apk_manifest_http_404" },
])("a manifest that is of no use fails with $failure", async ({ manifest, status, failure }) => {
  const { fetchApkManifest } = await openPhone({}, manifest, status);
  await expect(fetchApkManifest()).rejects.toThrow(failure);
});

// Three sources are asked in this order, and the first positive build wins. Build 119 is older
// than the published 120; an equal 120 is not newer.
test.each<{
  known: string;
  plugins?: AndroidPlugins;
  policy?: DistributionPolicy;
  currentBuild: number;
  isNewer: boolean;
}>([
  { known: "the application", plugins: { App: { getInfo: { build: "119" } } }, currentBuild: 119, isNewer: true },
  {
    known: "the web build's status",
    plugins: { QuorviLiveUpdates: { getStatus: { nativeBuild: 120 } } },
    currentBuild: 120,
    isNewer: false,
  },
  { known: "the policy", policy: { ...direct, nativeBuild: 118 }, currentBuild: 118, isNewer: true },
])("an APK of ours is compared with what $known knows", async (phone) => {
  const { resolveApkUpdateStatus } = await openPhone(phone.plugins);
  expect(await resolveApkUpdateStatus(phone.policy ?? direct)).toMatchObject({
    managedByPlay: false,
    currentBuild: phone.currentBuild,
    availableBuild: 120,
    updateAvailable: phone.isNewer,
    status: { nativeBuild: phone.currentBuild },
  });
});

// The manifest is valid here. The failure comes from the comparison: no plugin answers, and the
// policy's 0 is skipped.
test("without any installed build there is nothing to compare with", async () => {
  const { resolveApkUpdateStatus } = await openPhone();
  await expect(resolveApkUpdateStatus(direct)).rejects.toThrow("native_apk_installed_build_unavailable");
});

// The store's own verdict outweighs the numbers, so the second case is not newer although 120
// exceeds 119. In the third the installed build is unknown, and nothing counts as newer than an
// unknown build.
test.each([
  { report: { availableBuild: 120, nativeBuild: 119 }, isNewer: true },
  { report: { availableBuild: 120, nativeBuild: 119, updateAvailable: false }, isNewer: false },
  { report: { versionCode: 120 }, isNewer: false },
])("the store's word on $report counts as newer: $isNewer", async ({ report, isNewer }) => {
  const { resolveApkUpdateStatus } = await openPhone({ QuorviDistribution: { checkNativeUpdate: report } });
  const check = await resolveApkUpdateStatus(fromStore);
  expect(check).toMatchObject({ managedByPlay: true, availableBuild: 120, updateAvailable: isNewer });
});

// The plugin exists but answers neither request. Both functions must turn that into an error, not
// into a result that looks like "no update".
test("a store that names no build, and a shell that begins no download, are failures", async () => {
  const { resolveApkUpdateStatus, startApkDownload } = await openPhone({ QuorviDistribution: {} });
  await expect(resolveApkUpdateStatus(fromStore)).rejects.toThrow("native_apk_check_unavailable");
  await expect(startApkDownload(direct)).rejects.toThrow("native_apk_download_unavailable");
});

test.each([
  { site: "has the file", type: "application/vnd.android.package-archive", downloads: 1 },
  { site: "has none, and answers with its page", type: "text/html; charset=utf-8", downloads: 0 },
])("a browser of a site that $site downloads it $downloads times", async ({ type, downloads }) => {
  // No shell is opened, so the download takes the browser's way. Both answers have status 200;
  // just the content type tells the file from a page.
  vi.stubGlobal("fetch", async () => new Response(null, { headers: { "Content-Type": type } }));
  const click = vi.fn();
  vi.stubGlobal("document", { createElement: () => ({ click }) });
  const { startApkDownload } = await import("./apkUpdate");
  // When the file exists nothing is caught and this expectation is skipped; the count of clicks
  // then decides.
  await startApkDownload(direct).catch((error) => expect(error.message).toBe("apk_not_published"));
  expect(click).toHaveBeenCalledTimes(downloads);
});
