import type { BrowserContext, Page } from "playwright-core";

/** Declines everything that a new device is asked once, since these questions would appear over whatever is open. */
export function answerInvitations(device: BrowserContext | Page): Promise<unknown> {
  return device.addInitScript(() => {
    localStorage.setItem("quorvi:install-notice:dismissed:v1", "1");
    if (Notification.permission === "default") Object.defineProperty(Notification, "permission", { value: "denied" });
  });
}
