import { showNativeLocalNotification } from "../native/notifications";

/** The picture members make some phones drop the whole notice. */
const PICTURES = ["icon", "image", "badge", "largeIcon", "bigPicture", "picture", "thumbnail"];

/** The browser's own name for telling somebody again is missing in the types. */
interface SystemNoticeOptions extends NotificationOptions {
  renotify?: boolean;
}

/**
 * Outside the page: by Android in its shell, else by the browser. Shows nothing where nobody has allowed it yet, and asks
 * nobody: only a tap may do that. Never fails.
 */
export async function showSystemNotification(title: string, options: SystemNoticeOptions = {}): Promise<void> {
  try {
    const { body, data } = options;
    if (await showNativeLocalNotification(title, { body, data }).catch(() => false)) return;
    if (typeof Notification === "undefined" || Notification.permission !== "granted") return;
    const plainOptions = Object.fromEntries(Object.entries(options).filter(([name]) => !PICTURES.includes(name)));
    const registration = await navigator.serviceWorker?.getRegistration();
    // Phones show notices only through a worker.
    if (registration?.active) registration.showNotification(title, plainOptions).catch(() => {});
    else new Notification(title, plainOptions);
  } catch {
    // A notice that can't be shown is no reason to stop the work it tells of.
  }
}
