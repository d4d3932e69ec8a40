import type { ReactNode } from "react";
import { QuorviSecondaryButton } from "../controls/QuorviButtons";

interface WarningNoteProps {
  /** The problem. */
  said: string;
  /** Its consequences. */
  children?: ReactNode;
  /** Leads to where it is mended. Missing for whoever may not do so. */
  onOpen?: () => void;
  openLabel: string;
}

/** A warning that stays on a page for as long as something is missing there. */
export function WarningNote({ said, children, onOpen, openLabel }: WarningNoteProps) {
  return (
    <div role="status" className="flex flex-wrap items-center justify-between gap-3 rounded-control bg-warn-ground p-3">
      <p className="min-w-0 flex-[1_1_16rem] text-small text-warn">
        <b className="font-semibold">{said}</b> {children}
      </p>
      {onOpen && (
        <QuorviSecondaryButton onClick={onOpen} className="max-sm:w-full">
          {openLabel}
        </QuorviSecondaryButton>
      )}
    </div>
  );
}
