import { type PluginListenerHandle, registerPlugin } from "@capacitor/core";
import { QuorviDistribution } from "./distributionPolicy";
import { callNativePlugin, isQuorviNativeAndroid, subscribeToPlugin } from "./nativeBridge";
import type { LiveUpdateStatus, NativeApkUpdateState } from "./nativeUpdateStates";

/**
 * The two ways to a newer application inside the Android shell: another web build in the same installation (a live
 * update), and another installation (an APK, or the store). Outside the shell each answers null. The shell does the
 * work and keeps its state, so there is none here.
 */
interface LiveUpdatesPlugin {
  getStatus(): Promise<LiveUpdateStatus>;
  check(): Promise<LiveUpdateStatus>;
  downloadUpdate(): Promise<LiveUpdateStatus>;
  activatePending(): Promise<unknown>;
  confirmReady(): Promise<LiveUpdateStatus>;
  resetToBundled(): Promise<unknown>;
  addListener(
    event: "liveUpdateDownloadStateChanged",
    listener: (status: LiveUpdateStatus) => void,
  ): Promise<PluginListenerHandle>;
}

const QuorviLiveUpdates = registerPlugin<LiveUpdatesPlugin>("QuorviLiveUpdates");

export const getNativeLiveUpdateStatus = () => callNativePlugin(() => QuorviLiveUpdates.getStatus(), null);
export const checkNativeLiveUpdate = () => callNativePlugin(() => QuorviLiveUpdates.check(), null);
export const downloadNativeLiveUpdate = () => callNativePlugin(() => QuorviLiveUpdates.downloadUpdate(), null);
/** The downloaded build is the one that the next page load brings. */
export const activateNativeLiveUpdate = () => callNativePlugin(() => QuorviLiveUpdates.activatePending(), null);
/** Tells the shell that the running build started well; otherwise it goes back to the one before. */
export const confirmNativeLiveUpdateReady = () => callNativePlugin(() => QuorviLiveUpdates.confirmReady(), null);
export const resetNativeLiveUpdateToBundled = () => callNativePlugin(() => QuorviLiveUpdates.resetToBundled(), null);

export const checkNativeApkUpdate = () => callNativePlugin(() => QuorviDistribution.checkNativeUpdate(), null);
export const downloadNativeApkUpdate = () => callNativePlugin(() => QuorviDistribution.openNativeUpdate(), null);
export const resumeNativeApkUpdate = () => callNativePlugin(() => QuorviDistribution.resumeNativeUpdate(), null);
export const installNativeApkUpdate = () => callNativePlugin(() => QuorviDistribution.installNativeUpdate(), null);
export async function subscribeNativeLiveUpdate({
  onState,
}: {
  onState: (status: LiveUpdateStatus) => void;
}): Promise<() => void> {
  if (!isQuorviNativeAndroid()) return () => {};
  return subscribeToPlugin(() => QuorviLiveUpdates.addListener("liveUpdateDownloadStateChanged", onState));
}

export async function subscribeNativeApkUpdate({
  onProgress = () => {},
  onInstallState = () => {},
}: {
  onProgress?: (state: NativeApkUpdateState) => void;
  onInstallState?: (state: NativeApkUpdateState) => void;
}): Promise<() => void> {
  if (!isQuorviNativeAndroid()) return () => {};
  const subscriptions = await Promise.all([
    subscribeToPlugin(() => QuorviDistribution.addListener("nativeUpdateDownloadProgress", onProgress)),
    subscribeToPlugin(() => QuorviDistribution.addListener("nativeUpdateInstallStateChanged", onInstallState)),
  ]);
  return () => {
    for (const unsubscribe of subscriptions) unsubscribe();
  };
}
