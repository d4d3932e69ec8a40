/*
 * Draws the warning shown in place of an uncertain balance, with the reason given as plain text.
 */
import { RefreshCw } from "lucide-react";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";

interface RecoveryNoticeProps {
  refreshing: boolean;
  /**
   * Without this there is no button, though the icon still turns while refreshing is true. With
   * it, the button shows the same refreshing state as the icon.
   */
  onRefresh?: () => void;
  children: string;
}

/** Says that the balance isn't known, so that nobody takes it for nothing. */
export function AccountRecoveryNotice({ refreshing, onRefresh, children }: RecoveryNoticeProps) {
  return (
    <div
      role="status"
      data-quorvi-account-recovery="true"
      className="flex flex-wrap items-center gap-3 rounded-card bg-warn-ground p-4 text-warn"
    >
      <RefreshCw size={21} aria-hidden className={`shrink-0 ${refreshing ? "quorvi-busy-spinner" : ""}`} />
      <div className="min-w-0 flex-1 basis-60">
        <p className="font-semibold">Cuenta por confirmar</p>
        <p>{children}</p>
      </div>
      {onRefresh && (
        <QuorviSecondaryButton loading={refreshing} onClick={onRefresh}>
          Actualizar
        </QuorviSecondaryButton>
      )}
    </div>
  );
}
