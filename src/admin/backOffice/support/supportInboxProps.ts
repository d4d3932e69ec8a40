import type { DeveloperClientRecord } from "../../../core/rules/accountRecords";
import type { ConfirmRequest } from "../../../ui/feedback/GlobalConfirmDialog";
import type { ShowNotification } from "../../../ui/feedback/notification";

export interface SupportInboxProps {
  /** The signed-in member of Quorvi's staff. */
  user: { uid: string; email: string | null };
  /** The directory of accounts, with a row for each store. */
  rows: readonly DeveloperClientRecord[];
  showNotification: ShowNotification;
  setConfirmDialog: (request: ConfirmRequest) => void;
}
