import { showNativeLocalNotification } from "../native/notifications";

/** The picture members make some phones drop the whole notice. */
const PICTURES = ["icon", "image", "badge", "largeIcon", "bigPicture", "picture", "thumbnail"];

interface SystemNoticeOptions extends NotificationOptions {
  /** The browser's own name for telling somebody again is missing in the types. */
  renotify?: boolean;
  /** When a notice with a tag closes by itself. Without this it stays until somebody has seen it. */
  closesAfterMs?: number;
}

/**
 * Outside the page: by Android in its shell, else by the browser. Shows nothing where nobody has allowed it yet, and asks
 * nobody: only a tap may do that. Never fails, and says whether the notice was shown.
 */
export async function showSystemNotification(
  title: string,
  { closesAfterMs, ...options }: SystemNoticeOptions = {},
): Promise<boolean> {
  try {
    const { body, data } = options;
    if (await showNativeLocalNotification(title, { body, data }).catch(() => false)) return true;
    if (typeof Notification === "undefined" || Notification.permission !== "granted") return false;
    const plainOptions = Object.fromEntries(Object.entries(options).filter(([name]) => !PICTURES.includes(name)));
    const close = await showByBrowser(title, plainOptions);
    if (closesAfterMs && options.tag) closeLater(options.tag, close, closesAfterMs);
    return true;
  } catch {
    // A notice that can't be shown is no reason to stop the work it tells of.
    return false;
  }
}

/** Returns a function that closes the notice. */
async function showByBrowser(title: string, options: NotificationOptions): Promise<() => void> {
  const registration = await navigator.serviceWorker?.getRegistration();
  if (!registration?.active) {
    const notice = new Notification(title, options);
    return () => notice.close();
  }
  // Phones show notices only through a worker.
  await registration.showNotification(title, options);
  return async () => {
    for (const notice of await registration.getNotifications({ tag: options.tag })) notice.close();
  };
}

const closings = new Map<string, ReturnType<typeof setTimeout>>();

/** A notice takes the place of the one before with its tag, whose time must not end it. */
function closeLater(tag: string, close: () => void, delayMs: number): void {
  clearTimeout(closings.get(tag));
  closings.set(tag, setTimeout(close, delayMs));
}
