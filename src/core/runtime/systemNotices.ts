import { showNativeLocalNotification } from "../native/notifications";

/** Notices of the system, outside the page: by Android in its shell, else by the browser. */
export async function requestNotificationPermission(): Promise<boolean> {
  if (typeof Notification === "undefined") return false;
  if (Notification.permission !== "default") return Notification.permission === "granted";
  const answer = await Notification.requestPermission().catch(() => "denied");
  return answer === "granted";
}

/** The picture members make some phones drop the whole notice. */
const PICTURES = ["icon", "image", "badge", "largeIcon", "bigPicture", "picture", "thumbnail"];

/** Never fails. */
export async function showSystemNotification(title: string, options: NotificationOptions = {}): Promise<void> {
  try {
    const { body, data } = options;
    if (await showNativeLocalNotification(title, { body, data }).catch(() => false)) return;
    if (!(await requestNotificationPermission())) return;
    const plainOptions = Object.fromEntries(Object.entries(options).filter(([name]) => !PICTURES.includes(name)));
    const registration = await navigator.serviceWorker?.getRegistration();
    // Phones show notices only through a worker.
    if (registration?.active) registration.showNotification(title, plainOptions).catch(() => {});
    else new Notification(title, plainOptions);
  } catch {
    // A notice that can't be shown is no reason to stop the work it tells of.
  }
}
