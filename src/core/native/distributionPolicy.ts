/*
 * Works out a frozen policy that says how updates arrive, and keeps the latest one in
 * `currentPolicy`. That starts as the web policy or a pending one, and changes when
 * `resolveDistributionPolicy` has its answer. The announcement and the plugin's answer go through
 * the same check, `normalizeDistributionPolicy`, and are then compared. A failed bridge call
 * doesn't reject: it becomes an unresolved policy whose `source` names the reason.
 */
import { type PluginListenerHandle, registerPlugin } from "@capacitor/core";
import { isRecord } from "../rules/cloudValues";
import { withTimeout } from "../runtime/timeLimits";
import { isNativePluginNotImplemented, isQuorviNativeAndroid } from "./nativeBridge";
import type { NativeApkUpdateState } from "./nativeUpdateStates";

/**
 * How this copy of the application came to the device, and hence how a new one does. The Android shell says so twice,
 * at the start of the page and when asked; only when both agree is it believed. Until then updates go through the
 * store, which can do no harm.
 */
const DISTRIBUTION_CHANNELS = Object.freeze({
  WEB: "web",
  DIRECT: "direct",
  GOOGLE_PLAY: "google_play",
  UNKNOWN: "unknown",
});

export const BINARY_UPDATES = Object.freeze({
  NONE: "none",
  SELF_HOSTED_APK: "self_hosted_apk",
  GOOGLE_PLAY: "google_play",
});

/**
 * Freezing keeps the literal types of the values, so this gives a union such as "none" |
 * "self_hosted_apk" | "google_play" and not plain string.
 */
type ValueOf<Names> = Names[keyof Names];

export interface DistributionPolicy {
  schemaVersion: 1;
  distribution: ValueOf<typeof DISTRIBUTION_CHANNELS>;
  binaryUpdates: ValueOf<typeof BINARY_UPDATES>;
  nativeBuild: number;
  /** Where the policy came from, or why there is none yet. */
  source: string;
  resolved: boolean;
}

interface DistributionPlugin {
  getPolicy(): Promise<unknown>;
  checkNativeUpdate(): Promise<NativeApkUpdateState>;
  openNativeUpdate(): Promise<NativeApkUpdateState>;
  resumeNativeUpdate(): Promise<NativeApkUpdateState>;
  installNativeUpdate(): Promise<NativeApkUpdateState>;
  addListener(
    event: "nativeUpdateDownloadProgress" | "nativeUpdateInstallStateChanged",
    listener: (state: NativeApkUpdateState) => void,
  ): Promise<PluginListenerHandle>;
}

declare global {
  interface Window {
    /** Put there by the Android shell before the page starts. */
    __QUORVI_DISTRIBUTION_POLICY__?: unknown;
  }
}

export const QuorviDistribution = registerPlugin<DistributionPlugin>("QuorviDistribution");

const ANSWER_LIMIT_MS = 1_500;

const WEB_POLICY: DistributionPolicy = Object.freeze({
  schemaVersion: 1,
  distribution: DISTRIBUTION_CHANNELS.WEB,
  binaryUpdates: BINARY_UPDATES.NONE,
  nativeBuild: 0,
  source: "web",
  resolved: true,
});

/**
 * Runs while the module loads, so the constants used by these functions must stay above this line.
 */
let currentPolicy = isNativeDistributionEnvironment() ? createUnresolvedPolicy("native_pending") : WEB_POLICY;
/**
 * Kept for the life of the module, unresolved outcomes included. The first caller's
 * `preferInjected` therefore decides for later callers too: after an accepted announcement was
 * preferred once, a plain call gets that same policy and the bridge isn't asked.
 */
let firstAnswer: Promise<DistributionPolicy> | undefined;

export function getDistributionPolicy(): DistributionPolicy {
  return currentPolicy;
}

/** The policy that is known at once, for choosing the first page. */
export function getStartupDistributionPolicy(): DistributionPolicy {
  if (!isNativeDistributionEnvironment()) return WEB_POLICY;
  // Leaves `currentPolicy` alone, so `getDistributionPolicy` can still say "native_pending" while
  // this already returns the announced policy.
  return readAcceptedInjectedPolicy() ?? createUnresolvedPolicy("native_pending");
}

/** Asks the shell, once for the page. */
export function resolveDistributionPolicy({ preferInjected = false } = {}): Promise<DistributionPolicy> {
  if (!isNativeDistributionEnvironment()) return Promise.resolve(WEB_POLICY);
  firstAnswer ??= askForPolicy(preferInjected).then((policy) => {
    // Stored before the promise resolves, so whoever has awaited it finds the same policy through
    // `getDistributionPolicy`.
    currentPolicy = policy;
    return policy;
  });
  return firstAnswer;
}

/** Opens the store's page of the application, or the download of an APK. */
export async function openNativeDistributionUpdate(): Promise<NativeApkUpdateState & { native?: boolean }> {
  if (!isNativeDistributionEnvironment()) return { opened: false, native: false };
  try {
    return await QuorviDistribution.openNativeUpdate();
  } catch (error) {
    // A shell without this method gives one fixed message that callers can recognise; other errors
    // pass through unchanged.
    throw isNativePluginNotImplemented(error) ? new Error("quorvi_native_update_unavailable") : error;
  }
}

function isNativeDistributionEnvironment(): boolean {
  if (typeof window === "undefined") return false;
  // One sign is enough. Even an announcement that would be refused counts, since this asks where
  // the page runs and not what to believe. The last sign is the origin from which Capacitor serves
  // pages on Android by default.
  return (
    isQuorviNativeAndroid() ||
    readInjectedDistributionPolicy() !== null ||
    window.location.origin === "https://localhost"
  );
}

function readInjectedDistributionPolicy(): object | null {
  // Going through `globalThis` gives undefined where there is no window, while the bare name would
  // throw.
  const injected = globalThis.window?.__QUORVI_DISTRIBUTION_POLICY__;
  return isRecord(injected) ? injected : null;
}

function normalizeDistributionPolicy(raw: unknown, { source = "native_bridge" } = {}): DistributionPolicy | null {
  if (!isRecord(raw)) return null;
  const { schemaVersion, distribution, binaryUpdates, nativeBuild } = raw as Partial<Record<string, unknown>>;
  const build = Number(nativeBuild);
  // The build may come as text: "100" becomes 100. A missing one becomes NaN, and that, 1.5 and 0
  // are refused.
  if (Number(schemaVersion) !== 1 || !Number.isInteger(build) || build <= 0) return null;
  // The two fields are valid only as a pair: a direct build that names the store's updates is
  // refused as a whole.
  const isDirect = distribution === "direct" && binaryUpdates === "self_hosted_apk";
  const isFromStore = distribution === "google_play" && binaryUpdates === "google_play";
  if (!isDirect && !isFromStore) return null;
  return Object.freeze({ schemaVersion: 1, distribution, binaryUpdates, nativeBuild: build, source, resolved: true });
}

async function askForPolicy(preferInjected: boolean): Promise<DistributionPolicy> {
  const injected = readAcceptedInjectedPolicy();
  // Without an accepted announcement the preference has no effect and the bridge is asked after
  // all.
  if (preferInjected && injected) return injected;
  try {
    const answer = await withTimeout(QuorviDistribution.getPolicy(), ANSWER_LIMIT_MS, "native_bridge_timeout");
    const policy = normalizeDistributionPolicy(answer);
    // An empty answer is reported under the same name as a late one; "native_contract_invalid" is
    // for an answer that has content but fails the check.
    if (!policy) return createUnresolvedPolicy(answer ? "native_contract_invalid" : "native_bridge_timeout");
    // With no accepted announcement to compare, a valid answer is enough by itself. With one,
    // build 100 announced and 101 answered gives a mismatch, and neither is used.
    return injected && !areSame(injected, policy) ? createUnresolvedPolicy("native_contract_mismatch") : policy;
  } catch (error) {
    return createUnresolvedPolicy(describeFailure(error));
  }
}

function describeFailure(error: unknown): string {
  if (isNativePluginNotImplemented(error)) return "native_bridge_missing";
  // The text must stay equal to the one handed to `withTimeout`, or a late answer would be
  // reported as a general error.
  const isLate = error instanceof Error && error.message === "native_bridge_timeout";
  return isLate ? error.message : "native_bridge_error";
}

function areSame(a: DistributionPolicy, b: DistributionPolicy): boolean {
  // The schema is 1 in both by now, and `source` differs by design, so neither is compared.
  return a.distribution === b.distribution && a.binaryUpdates === b.binaryUpdates && a.nativeBuild === b.nativeBuild;
}

function readAcceptedInjectedPolicy(): DistributionPolicy | null {
  return normalizeDistributionPolicy(readInjectedDistributionPolicy(), { source: "document_start" });
}

function createUnresolvedPolicy(reason: string): DistributionPolicy {
  return Object.freeze({
    schemaVersion: 1,
    distribution: DISTRIBUTION_CHANNELS.UNKNOWN,
    binaryUpdates: BINARY_UPDATES.GOOGLE_PLAY,
    nativeBuild: 0,
    source: reason,
    resolved: false,
  });
}
