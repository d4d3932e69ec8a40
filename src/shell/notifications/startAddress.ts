import { isChatIsolated } from "../../core/settings/edition";
import { queueNotificationNavigation } from "../../core/startup/nativeNotificationTaps";
import { readPendingNotificationNavigation } from "../../core/startup/notificationIntent";
import { readHistoryState } from "../../ui/backLayer/historyState";

/** Parameters that a notice's address has besides the page. */
const SUBJECTS = [
  ...["notificationType", "releaseType", "panel", "section"],
  ...["storeId", "threadId", "orderId", "layawayId", "productId"],
];

let isTaken = false;

/**
 * A tapped notice that found no window opens one at its own address. What that names waits from here on like any other tap,
 * also while somebody signs in, and a reload doesn't open it again.
 */
export function takeStartAddress(): void {
  if (isTaken) return;
  isTaken = true;
  const address = new URL(window.location.href);
  const { href, pathname, searchParams: query } = address;
  const isChat = isChatIsolated();
  const open = query.get("open");
  // The icon's own address says "app". One that this application wrote only tells which page was open, unless somebody had
  // been sent to a part of it.
  const isAskedFor =
    open && open !== "app" && (query.has("section") || !("quorviInternalStack" in readHistoryState(history.state)));
  if (pathname.startsWith("/integrations/") || !(isChat || isAskedFor)) return;

  const isPageName = !SUBJECTS.some((name) => query.has(name));
  if (!isPageName || !readPendingNotificationNavigation()) {
    queueNotificationNavigation({ url: href, data: { route: href, targetHost: isChat ? "chat" : "app" } });
  }
  if (isChat) return;
  for (const name of SUBJECTS) query.delete(name);
  // Without this parameter, the page for visitors would open.
  if (pathname === "/") query.set("open", "app");
  else query.delete("open");
  history.replaceState(history.state, "", address);
}
