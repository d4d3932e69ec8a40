/*
 * Checks how the page learns which way its updates come, in a browser and inside a simulated
 * Android shell. The cases first set up the shell and the announced policy, then import the
 * module, then compare the resulting policy and its `source`. Between them they cover the
 * announcement alone, the announcement weighed against the bridge's answer, and the shortcut that
 * skips the bridge.
 */
import { afterEach, expect, test, vi } from "vitest";
import { openAndroidShell } from "./testing/androidShell";

const direct = { schemaVersion: 1, distribution: "direct", binaryUpdates: "self_hosted_apk", nativeBuild: 100 };

afterEach(() => {
  // An announcement left behind would make the next test look native, because any record under
  // this name counts as a sign of the shell.
  delete window.__QUORVI_DISTRIBUTION_POLICY__;
  vi.useRealTimers();
});

/**
 * Imported inside the tests because the module picks its starting policy while it loads, so the
 * shell and the announcement have to be there first.
 */
const openModule = () => import("./distributionPolicy");

test("in a browser updates come with the page", async () => {
  const { getStartupDistributionPolicy, openNativeDistributionUpdate, resolveDistributionPolicy } = await openModule();
  expect(getStartupDistributionPolicy()).toMatchObject({ distribution: "web", binaryUpdates: "none", resolved: true });
  expect(await resolveDistributionPolicy()).toMatchObject({ distribution: "web" });
  expect(await openNativeDistributionUpdate()).toEqual({ opened: false, native: false });
});

test.each([
  { what: "a direct build", change: {}, isAccepted: true },
  { what: "a build number as text", change: { nativeBuild: "100" }, isAccepted: true },
  { what: "half a build number", change: { nativeBuild: 1.5 }, isAccepted: false },
  { what: "a direct build with the store's updates", change: { binaryUpdates: "google_play" }, isAccepted: false },
  { what: "another schema", change: { schemaVersion: 2 }, isAccepted: false },
])("what the shell announces at the start, $what, is accepted: $isAccepted", async ({ change, isAccepted }) => {
  openAndroidShell();
  window.__QUORVI_DISTRIBUTION_POLICY__ = { ...direct, ...change };
  const { getStartupDistributionPolicy } = await openModule();
  // The text "100" is expected back as the number 100, so both accepted cases share one result.
  // Refused ones leave no trace of what was announced.
  expect(getStartupDistributionPolicy()).toEqual(
    isAccepted
      ? { ...direct, source: "document_start", resolved: true }
      : {
          schemaVersion: 1,
          distribution: "unknown",
          binaryUpdates: "google_play",
          nativeBuild: 0,
          source: "native_pending",
          resolved: false,
        },
  );
});

test.each([
  { shell: "confirms what it announced", plugin: { getPolicy: direct }, source: "native_bridge" },
  {
    shell: "answers another build",
    plugin: { getPolicy: { ...direct, nativeBuild: 101 } },
    source: "native_contract_mismatch",
  },
  { shell: "answers nonsense", plugin: { getPolicy: { distribution: "web" } }, source: "native_contract_invalid" },
  { shell: "doesn't know the question", plugin: {}, source: "native_bridge_missing" },
  { shell: "never answers", plugin: { getPolicy: () => new Promise(() => {}) }, source: "native_bridge_timeout" },
  {
    shell: "fails",
    plugin: {
      getPolicy: () => {
        throw new Error("broken");
      },
    },
    source: "native_bridge_error",
  },
])("when the shell $shell, the policy comes from $source", async ({ plugin, source }) => {
  const { calls } = openAndroidShell({ QuorviDistribution: plugin });
  window.__QUORVI_DISTRIBUTION_POLICY__ = direct;
  const { getDistributionPolicy, resolveDistributionPolicy } = await openModule();
  // The fake clock has to be in place before the question is asked, so that the limit of 1,500 ms
  // runs on it.
  vi.useFakeTimers();
  // Two callers ask at once and must share one question to the shell, which the count of calls
  // below confirms.
  const answers = Promise.all([resolveDistributionPolicy(), resolveDistributionPolicy()]);
  await vi.advanceTimersByTimeAsync(1_500);
  expect((await answers)[1]).toMatchObject({ source, resolved: source === "native_bridge" });
  expect(getDistributionPolicy().source).toBe(source);
  expect(calls.length).toBeLessThanOrEqual(1);
});

test("right after the first screen the announced policy is enough", async () => {
  const { calls } = openAndroidShell({ QuorviDistribution: { getPolicy: direct } });
  window.__QUORVI_DISTRIBUTION_POLICY__ = direct;
  const { resolveDistributionPolicy } = await openModule();
  expect(await resolveDistributionPolicy({ preferInjected: true })).toMatchObject({ source: "document_start" });
  expect(calls).toEqual([]);
});
