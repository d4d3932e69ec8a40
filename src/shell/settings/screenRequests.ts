import { readStored, removeStored, writeStored } from "../../core/runtime/deviceStorage";

/**
 * One screen asks another to open something. The wish is kept on the device first and announced then: a screen that
 * isn't there yet finds it when it opens, and only the first reader gets it.
 */
interface ScreenRequest {
  event: string;
  key: string;
  accepts: (value: string) => boolean;
}

export const adminPanelRequest: ScreenRequest = {
  event: "quorvi:admin-panel-requested",
  key: "quorvi-admin-requested-panel",
  accepts: (panel) => ["marketplaces", "authorizations", "authHistory", "recoveryBackup", "profiles"].includes(panel),
};

export const adminSettingsRequest: ScreenRequest = {
  event: "quorvi:admin-settings-section-requested",
  key: "quorvi-admin-settings-section",
  accepts: (section) => section !== "",
};

export const developerSupportRequest: ScreenRequest = {
  event: "quorvi:developer-support-requested",
  key: "quorvi-developer-support-requested",
  accepts: (value) => value === "1",
};

export function requestScreen({ event, key }: ScreenRequest, value = "1"): void {
  writeStored(key, value);
  window.dispatchEvent(new Event(event));
}

/** Use it in an effect of the requested screen. It answers a waiting request, and later ones until it is cleaned up. */
export function answerScreenRequests(
  { event, key, accepts }: ScreenRequest,
  open: (value: string) => void,
): () => void {
  const answer = () => {
    const value = readStored(key) ?? "";
    removeStored(key);
    if (accepts(value)) open(value);
  };
  answer();
  window.addEventListener(event, answer);
  return () => window.removeEventListener(event, answer);
}
