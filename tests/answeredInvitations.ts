import type { BrowserContext, Page } from "playwright-core";

/** What a new device is asked once comes over whatever is open then: on this one somebody has said no to all of it. */
export function answerInvitations(device: BrowserContext | Page): Promise<unknown> {
  return device.addInitScript(() => {
    localStorage.setItem("quorvi:install-notice:dismissed:v1", "1");
    if (Notification.permission === "default") Object.defineProperty(Notification, "permission", { value: "denied" });
  });
}
