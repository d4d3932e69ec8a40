import { create } from "zustand";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import type { Notification, ShowNotification } from "../../ui/feedback/notification";
import { isMenuOpen } from "../../ui/menu/isMenuOpen";

/** What the application tells or asks, on whatever screen the person is. */
interface Notices {
  notification: Notification | null;
  confirmDialog: ConfirmRequest | null;
  /** What was told since the start, the newest first: a banner that went too soon can be read again. */
  recentNotices: RecentNotice[];
  /** The account's first store has just been made. */
  isStoreReadyNoticeOpen: boolean;
}

export interface RecentNotice extends Pick<Notification, "msg" | "type"> {
  id: number;
  createdAt: string;
}

const SHOWN_MS = 4_000;
const SHOWN_WITH_ACTION_MS = 10_000;
const STEP_MS = 250;
const REMEMBERED_NOTICES = 50;

export const useNotices = create<Notices>(() => ({
  notification: null,
  confirmDialog: null,
  recentNotices: [],
  isStoreReadyNoticeOpen: false,
}));

let noticeCount = 0;

let hiding: ReturnType<typeof setInterval> | undefined;

/** Takes the place of the one that is shown, and goes by itself after a while. */
export const showNotification: ShowNotification = (msg, type = "success", action) => {
  rememberNotice(msg, type);
  show({ msg, type, action });
};

function show(notification: Notification): void {
  const { type, action } = notification;
  setNotification(notification);
  let restMs = action ? (action.durationMs ?? SHOWN_WITH_ACTION_MS) : SHOWN_MS;
  hiding = setInterval(() => {
    // What can be undone for some seconds can't be undone after them, seen or not.
    if (action?.durationMs || !isNoticeWaiting(type)) restMs -= STEP_MS;
    if (restMs <= 0) setNotification(null);
  }, STEP_MS);
}

/** Under an open menu only a fault is seen. The others wait until it is closed, and their time with them. */
export const isNoticeWaiting = (type: Notification["type"]) => type !== "error" && isMenuOpen();

let shownNews: Notification | null = null;
let waitingNews: Notification | null = null;

/** What can still be undone. News offer something, too, which can wait. */
const canBeUndone = (notice: Notification | null) => notice?.action !== undefined && notice !== shownNews;

/** For what takes a while: what can be undone meanwhile stays in sight. */
export const showLateAnswer: ShowNotification = (msg, type = "success", action) => {
  if (canBeUndone(useNotices.getState().notification)) rememberNotice(msg, type);
  else showNotification(msg, type, action);
};

/** For what happened elsewhere: older news give way, and what answers somebody's own press is read first. */
export const showNews: ShowNotification = (msg, type = "success", action) => {
  const { notification } = useNotices.getState();
  const news = { msg, type, action };
  rememberNotice(msg, type);
  if (!notification || notification === shownNews) {
    shownNews = news;
    show(news);
  } else waitingNews = news;
};

/** Without a banner, for what the screen says already: it can be read among the others afterwards. */
export function rememberNotice(msg: Notification["msg"], type: Notification["type"]): void {
  const notice = { id: ++noticeCount, msg, type, createdAt: new Date().toISOString() };
  useNotices.setState(({ recentNotices }) => ({
    recentNotices: [notice, ...recentNotices].slice(0, REMEMBERED_NOTICES),
  }));
}

export function setNotification(notification: Notification | null): void {
  clearInterval(hiding);
  useNotices.setState({ notification });
  if (notification || !waitingNews) return;
  shownNews = waitingNews;
  waitingNews = null;
  show(shownNews);
}

/** What was told can still be read, but there is nothing to undo any more. */
export function withdrawNoticeAction(): void {
  useNotices.setState(({ notification }) => ({ notification: notification && { ...notification, action: undefined } }));
}

type NextRequest = ConfirmRequest | null | ((current: ConfirmRequest | null) => ConfirmRequest | null);

export function setConfirmDialog(next: NextRequest): void {
  useNotices.setState(({ confirmDialog }) => ({
    confirmDialog: typeof next === "function" ? next(confirmDialog) : next,
  }));
}

export function forgetNotice(id: number): void {
  useNotices.setState(({ recentNotices }) => ({ recentNotices: recentNotices.filter((notice) => notice.id !== id) }));
}

export const forgetAllNotices = () => useNotices.setState({ recentNotices: [] });

export const setStoreReadyNotice = (isStoreReadyNoticeOpen: boolean) => useNotices.setState({ isStoreReadyNoticeOpen });
