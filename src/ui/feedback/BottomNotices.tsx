import { X } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { OverlayPortal } from "./OverlayPortal";

interface BottomNoticesProps {
  /** Hides lasting notices while a dialog is open whose buttons stand in the same place. */
  yieldsToForms?: boolean;
  children: ReactNode;
}

/** Notices above everything else, until somebody has dealt with them. */
export function BottomNotices({ yieldsToForms = false, children }: BottomNoticesProps) {
  const yielding = yieldsToForms ? "[body:has([data-quorvi-modal-actions])_&]:hidden" : "";
  return (
    <OverlayPortal>
      <div
        className={`pointer-events-none fixed inset-x-3 bottom-[calc(4rem+var(--quorvi-mobile-safe-bottom))] z-600 mx-auto flex max-w-lg flex-col gap-2 md:bottom-6 ${yielding}`}
      >
        {children}
      </div>
    </OverlayPortal>
  );
}

interface BottomNoticeProps extends Omit<ComponentProps<"div">, "title"> {
  title: string;
  details: string;
  /** An icon before the text. */
  sign?: ReactNode;
  /** Closes the notice. Without it there is no button for that. */
  onClose?: () => void;
  closeLabel?: string;
  isCloseDisabled?: boolean;
}

/** Says what was done, with buttons for what can be done with it. */
export function BottomNotice({
  title,
  details,
  sign,
  onClose,
  closeLabel = "Cerrar aviso",
  isCloseDisabled,
  children,
  className = "",
  ...notice
}: BottomNoticeProps) {
  return (
    <div
      {...notice}
      role="status"
      className={`pointer-events-auto flex items-center gap-2 rounded-card border border-line bg-surface py-2 pr-1 pl-4 text-ink shadow-lg ${className}`}
    >
      {sign}
      <p className="min-w-0 flex-1">
        <span className="block font-semibold">{title}</span>
        <span className="wrap-anywhere line-clamp-3 text-muted text-small">{details}</span>
      </p>
      {children}
      {onClose && (
        <button
          type="button"
          aria-label={closeLabel}
          disabled={isCloseDisabled}
          onClick={onClose}
          className="grid size-11 shrink-0 place-items-center rounded-full text-muted hover:bg-surface-2"
        >
          <X size={18} aria-hidden />
        </button>
      )}
    </div>
  );
}
