import { create } from "zustand";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import type { Notification } from "../../ui/feedback/TopBanner";

/** What the application tells or asks, on whatever screen the person is. */
interface Notices {
  notification: Notification | null;
  confirmDialog: ConfirmRequest | null;
}

const SHOWN_MS = 4_000;
const SHOWN_WITH_ACTION_MS = 10_000;

export const useNotices = create<Notices>(() => ({ notification: null, confirmDialog: null }));

let hiding: ReturnType<typeof setTimeout> | undefined;

/** Takes the place of the one that is shown, and goes by itself after a while. */
export function showNotification(
  msg: Notification["msg"],
  type: Notification["type"] = "success",
  action?: Notification["action"],
): void {
  setNotification({ msg, type, action });
  hiding = setTimeout(() => setNotification(null), action ? (action.durationMs ?? SHOWN_WITH_ACTION_MS) : SHOWN_MS);
}

export function setNotification(notification: Notification | null): void {
  clearTimeout(hiding);
  useNotices.setState({ notification });
}

type NextRequest = ConfirmRequest | null | ((current: ConfirmRequest | null) => ConfirmRequest | null);

export function setConfirmDialog(next: NextRequest): void {
  useNotices.setState(({ confirmDialog }) => ({
    confirmDialog: typeof next === "function" ? next(confirmDialog) : next,
  }));
}
