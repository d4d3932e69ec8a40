import type { DeveloperClientRecord } from "../../../core/rules/accountRecords";
import type { ConfirmRequest } from "../../../ui/feedback/GlobalConfirmDialog";
import type { ShowNotification } from "../../../ui/feedback/notification";

export interface SupportInboxProps {
  /** Whoever is signed in. */
  user: { uid: string; email: string | null };
  /** The directory, with a row for each store. */
  rows: readonly DeveloperClientRecord[];
  showNotification: ShowNotification;
  setConfirmDialog: (request: ConfirmRequest) => void;
}
