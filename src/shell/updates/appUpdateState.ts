import { create } from "zustand";
import type { LiveUpdateStatus } from "../../core/native/nativeUpdateStates";
import { getLiveUpdateProgressPercent, isLiveUpdateDownloading } from "../../core/startup/liveUpdateStatus";
import { isInstallOnNextStart } from "../services/updateFlags";

/** How far this device is on its way to a newer Quorvi. */
interface AppUpdate {
  /** "Actualizar app" was pressed, and isn't through. */
  isRunning: boolean;
  /** The download's progress as a percentage; null if there is nothing to download. */
  progress: number | null;
  /** The last report of the Android shell about a newer web build. */
  liveUpdate: LiveUpdateStatus | null;
  /** The downloaded build is to be taken over without being asked for. */
  isInstallDue: boolean;
  /** The page is about to be loaded anew: nothing else shows. */
  isApplying: boolean;
}

export const useAppUpdate = create<AppUpdate>(() => ({
  isRunning: false,
  progress: null,
  liveUpdate: null,
  isInstallDue: isInstallOnNextStart(),
  isApplying: false,
}));

/** "Actualizar app" shows that it works, and takes no second press. */
export const isUpdating = ({ isRunning, liveUpdate }: AppUpdate) => isRunning || isLiveUpdateDownloading(liveUpdate);

export function keepLiveUpdateStatus(liveUpdate: LiveUpdateStatus | null): void {
  if (!liveUpdate) return;
  const isDownloading = isLiveUpdateDownloading(liveUpdate);
  useAppUpdate.setState({ liveUpdate, progress: isDownloading ? getLiveUpdateProgressPercent(liveUpdate) : null });
}
