import { readStored, removeStored, writeStored } from "../runtime/deviceStorage";
import { SW_VERSION } from "../settings/buildInfo";

/** Remembers that a newer build waits, until the page has changed to it. */
const FLAG_KEY = "quorvi-app-update-available";
const NOTICE_KEY = "quorvi-app-update-notice-shown";

/** False when the device keeps nothing. */
export function flagAppUpdateAvailable(version: string): boolean {
  return writeStored(FLAG_KEY, version || "pending");
}

export function clearAppUpdateAvailable(): void {
  removeStored(FLAG_KEY);
}

/** True once for each build, so that a person is told once. The build that this page already runs isn't news. */
export function consumeAppUpdateNotice(): boolean {
  const version = readStored(FLAG_KEY);
  if (!version || [SW_VERSION, readStored(NOTICE_KEY)].includes(version)) return false;
  writeStored(NOTICE_KEY, version);
  return true;
}
