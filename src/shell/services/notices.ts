import { create } from "zustand";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import { type Notification, type ShowNotification, UNTIL_READ } from "../../ui/feedback/notification";
import { isMenuOpen } from "../../ui/menu/isMenuOpen";

/** What the application tells or asks, on whatever screen the person is. */
interface Notices {
  notification: Notification | null;
  confirmDialog: ConfirmRequest | null;
  /** Banners since the start, the newest first. One that went too soon can be read again. */
  recentNotices: RecentNotice[];
  /** The account's first store has just been made. */
  isStoreReadyNoticeOpen: boolean;
}

export interface RecentNotice extends Pick<Notification, "msg" | "type"> {
  id: number;
  createdAt: string;
}

const SHOWN_MS = 4_000;
/** Long texts stay longer: a sale's notice can name the change, and what wasn't sold, while somebody looks into the drawer. */
const SHOWN_MS_PER_LETTER = 80;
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

/** Notices that nobody has read yet, and that another one covers. */
let covered: Notification[] = [];

const staysUntilRead = (notice: Notification | null) => notice?.action === UNTIL_READ;

function show(notification: Notification): void {
  const { msg, type, action } = notification;
  const { notification: shown } = useNotices.getState();
  if (shown && staysUntilRead(shown)) covered.push(shown);
  setNotification(notification);
  const readingMs = Math.max(SHOWN_MS, msg.length * SHOWN_MS_PER_LETTER);
  let restMs = action ? (action.durationMs ?? SHOWN_WITH_ACTION_MS) : readingMs;
  hiding = setInterval(() => {
    // An offer to undo runs out after its time, whether or not it was seen.
    if (action?.durationMs || !isNoticeWaiting(type)) restMs -= STEP_MS;
    if (restMs <= 0) setNotification(null);
  }, STEP_MS);
}

/**
 * Whether a notice waits. Under an open menu only errors show; the others wait until it closes, and so does their time.
 */
export const isNoticeWaiting = (type: Notification["type"]) => type !== "error" && isMenuOpen();

let shownNews: Notification | null = null;
let waitingNews: Notification | null = null;

/** Whether the notice offers an undo. News offer something too, but that can wait, and so can what comes back until it is read. */
const canBeUndone = (notice: Notification | null) =>
  notice?.action !== undefined && notice !== shownNews && !staysUntilRead(notice);

/** Reports something that took a while. It waits for an error that came meanwhile, and for a notice with an undo. */
export const showLateAnswer: ShowNotification = (msg, type, action) => {
  const { notification } = useNotices.getState();
  const tell = notification?.type === "error" || canBeUndone(notification) ? showNews : showNotification;
  tell(msg, type, action);
};

/** Reports something that happened elsewhere. It replaces older news, but not the answer to somebody's own press. */
export const showNews: ShowNotification = (msg, type = "success", action) => {
  const { notification } = useNotices.getState();
  const news = { msg, type, action };
  rememberNotice(msg, type);
  if (!notification || notification === shownNews || staysUntilRead(notification)) {
    shownNews = news;
    show(news);
  } else waitingNews = news;
};

/** Adds a notice to the list without a banner, since the screen already says it. */
export function rememberNotice(msg: Notification["msg"], type: Notification["type"]): void {
  const notice = { id: ++noticeCount, msg, type, createdAt: new Date().toISOString() };
  useNotices.setState(({ recentNotices }) => ({
    recentNotices: [notice, ...recentNotices].slice(0, REMEMBERED_NOTICES),
  }));
}

export function setNotification(notification: Notification | null): void {
  clearInterval(hiding);
  useNotices.setState({ notification });
  if (notification) return;
  if (waitingNews) {
    shownNews = waitingNews;
    waitingNews = null;
    show(shownNews);
    return;
  }
  const unread = covered.pop();
  if (unread) show(unread);
}

/** Ends what waits for its reader, who has left. It stays in the list. */
export function endUnreadNotices(): void {
  covered = [];
  if (staysUntilRead(useNotices.getState().notification)) setNotification(null);
}

/** Removes the button of a notice: its text can still be read, but there is nothing left to undo. */
export function withdrawNoticeAction(): void {
  endUnreadNotices();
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
