import type { DeveloperClientRecord } from "../../core/rules/accountRecords";
import { toText } from "../../core/rules/text";
import type { ShowNotification } from "../../ui/feedback/notification";
import { QuorviModal } from "../../ui/modal/QuorviModal";

interface DeveloperAccountDialogProps {
  /** One store of the account. */
  row: DeveloperClientRecord;
  onClose: () => void;
  showNotification: ShowNotification;
}

/** Everything that Quorvi's people see of an account, and what they can do for it. */
export function DeveloperAccountDialog({ row, onClose }: DeveloperAccountDialogProps) {
  return (
    <QuorviModal isOpen onClose={onClose} title="Cuenta developer" maxWidth="sm:max-w-3xl" mobileFull>
      <p className="text-caption text-muted">Cuenta unificada</p>
      <p className="wrap-anywhere font-semibold">{toText(row.storeName) || row.name || "Tienda"}</p>
      <p className="wrap-anywhere text-muted">{row.email || toText(row.ownerEmail) || row.uid}</p>
    </QuorviModal>
  );
}
