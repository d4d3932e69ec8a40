/*
 * Starts and stops two notices, one for synchronising and one for making a file, through two
 * different plugins. Both go through `callGuard`, which sets the same time limit and the same
 * inactive answer for them. No count of starts is kept here, so whoever starts a notice has to
 * stop it.
 */
import { registerPlugin } from "@capacitor/core";
import { QuorviFileSaver } from "./fileSaverPlugin";
import { callNativePluginInTime } from "./nativeBridge";

/**
 * System notices that keep the application alive in the background while it still has work to do. Nobody waits for
 * them: the work goes on with or without.
 */
interface SyncGuardPlugin {
  start(options: { pendingCount: number }): Promise<unknown>;
  stop(): Promise<unknown>;
}

const QuorviSyncGuard = registerPlugin<SyncGuardPlugin>("QuorviSyncGuard");

const INACTIVE = { supported: false, active: false };
const GUARD_LIMIT_MS = 2_500;
const MAX_TEXT_LENGTH = 180;

function callGuard(label: string, call: () => Promise<unknown>): Promise<unknown> {
  // A missing plugin and a late one look alike to the caller.
  return callNativePluginInTime({ label, call, neutral: INACTIVE, late: INACTIVE, limitMs: GUARD_LIMIT_MS });
}

export function startNativeSyncGuard({ pendingCount = 1 } = {}): Promise<unknown> {
  // The count sent is a whole number of at least 1: 2.7 becomes 2, while 0, -3 and NaN become 1.
  const count = Math.max(1, Math.floor(pendingCount) || 1);
  return callGuard("start-sync-guard", () => QuorviSyncGuard.start({ pendingCount: count }));
}

export function stopNativeSyncGuard(): Promise<unknown> {
  return callGuard("stop-sync-guard", () => QuorviSyncGuard.stop());
}

export function startNativeFileOperationGuard({
  title = "Generando archivo",
  body = "Quorvi continuara preparando el archivo mientras usas otras aplicaciones.",
} = {}): Promise<unknown> {
  // Trimmed first, so that leading spaces don't use up the 180 characters.
  const shorten = (text: string) => text.trim().slice(0, MAX_TEXT_LENGTH);
  const notice = { title: shorten(title), body: shorten(body) };
  return callGuard("start-file-operation-guard", () => QuorviFileSaver.startBackgroundFileOperation(notice));
}

export function stopNativeFileOperationGuard(): Promise<unknown> {
  return callGuard("stop-file-operation-guard", () => QuorviFileSaver.stopBackgroundFileOperation());
}
