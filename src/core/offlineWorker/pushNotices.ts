/** Pushes from the store's other devices and from buyers, and what happens when somebody taps one. */
import { askOverPort, NOTICE_TAPPED, WINDOW_QUESTION, type WindowDuty } from "../runtime/workerMessages";

declare const self: ServiceWorkerGlobalScope;

/** A window that the phone has put to sleep doesn't answer. */
const ANSWER_LIMIT_MS = 2_000;

type PushData = Partial<Record<string, string>>;

interface PushPayload {
  title?: string;
  body?: string;
  notification?: { title?: string; body?: string };
  data?: PushData;
  tag?: string;
  renotify?: unknown;
  url?: string;
  link?: string;
  fcmOptions?: { link?: string };
}

/** Shown inside the page where somebody is looking at the shop, else by the system. */
export async function receivePush(message: PushMessageData | null): Promise<void> {
  const payload = readPushPayload(message);
  const windows = (await listShellWindows()).filter(({ window, hearsPushes }) => {
    return hearsPushes && window.visibilityState === "visible";
  });
  const push = { ...payload, notification: readText(payload), isFirebaseMessaging: true, messageType: "push-received" };
  const answers = windows.map(({ window }) => askOverPort<boolean>(window, push, ANSWER_LIMIT_MS).catch(() => false));
  // A window can close between its answer and the push.
  if (!(await Promise.all(answers)).includes(true)) await showPush(payload);
}

function readText({ title, body, notification }: PushPayload): { title?: string; body?: string } {
  return { title: title || notification?.title || undefined, body: body || notification?.body || undefined };
}

function readPushPayload(message: PushMessageData | null): PushPayload {
  try {
    return message?.json() ?? {};
  } catch {
    return { body: message?.text() };
  }
}

function showPush(payload: PushPayload): Promise<void> {
  const { data = {}, fcmOptions } = payload;
  const { title = "Quorvi", body = "Tienes una notificacion pendiente." } = readText(payload);
  const fallbackTarget = payload.url || payload.link || data.url || fcmOptions?.link;
  const options = {
    body,
    // A newer notice with the same tag takes the place of the older one.
    tag: payload.tag || data.tag || "quorvi",
    renotify: Boolean(payload.renotify || data.renotify),
    data: { ...data, url: resolveNotificationUrl(data, fallbackTarget) },
  };
  return self.registration.showNotification(title, options);
}

/** The whole address that a notice opens. */
function resolveNotificationUrl(data: PushData = {}, fallbackTarget = "/"): string {
  const { type = "", route, url, link, threadId, storeId } = data;
  const targetHost = data.targetHost || (["chat", "support"].includes(type) ? "chat" : "app");
  const ownTarget = route || url || link;
  const target = ownTarget || fallbackTarget || "/";
  if (/^https?:\/\//i.test(target)) return target;
  const opensChats = targetHost === "chat" && !ownTarget;
  const address = new URL(opensChats ? "/?open=chats" : `/${target.replace(/^\/+/, "")}`, location.origin);
  const add = (name: string, value = "") => {
    if (value && !address.searchParams.has(name)) address.searchParams.set(name, value);
  };
  if (!opensChats) {
    if (type) address.searchParams.set("notificationType", type);
    add("storeId", storeId);
  }
  add("threadId", threadId);
  return address.href;
}

/** The shop's window follows the notice by itself: what is being typed there isn't lost. Without one, a new one opens. */
export async function followTap(notification: Notification): Promise<void> {
  notification.close();
  const url = new URL(notification.data?.url || "/", location.origin).href;
  const shell = await findShellWindow();
  shell?.window.postMessage({ type: NOTICE_TAPPED, url, data: notification.data });
  // Browsers allow neither unless a person has just tapped.
  await (shell ? shell.window.focus() : self.clients.openWindow(url)).catch(() => null);
}

/** The last used. Those before it in the list are waited for, and none behind it. */
async function findShellWindow(): Promise<AskedWindow | undefined> {
  for (const answer of await askWindows()) {
    const asked = await answer;
    if (asked.runsShell) return asked;
  }
  return undefined;
}

export async function listShellWindows(): Promise<AskedWindow[]> {
  return (await Promise.all(await askWindows())).filter(({ runsShell }) => runsShell);
}

type AskedWindow = WindowDuty & { window: WindowClient };

/** Catalogs and the home page have nobody who could follow a notice, or show one. */
async function askWindows(): Promise<Promise<AskedWindow>[]> {
  const windows = await self.clients.matchAll({ type: "window", includeUncontrolled: true });
  return windows.map(async (window) => {
    const duty = await askOverPort<WindowDuty>(window, { type: WINDOW_QUESTION }, ANSWER_LIMIT_MS).catch(() => null);
    return { runsShell: false, hearsPushes: false, ...duty, window };
  });
}
