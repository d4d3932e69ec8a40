import { CalendarClock } from "lucide-react";
import { Suspense, useState } from "react";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { lazyWindow } from "../../../ui/modal/lazyWindow";
import type { GuestFlowEntriesProps } from "../../guestFlow/GuestFlowEntries";

const GuestFlowDialog = lazyWindow(() => import("../../guestFlow/GuestFlowDialog"));

/** What the shell knows about how the restaurant receives its guests. */
export type GuestDoor = Omit<GuestFlowEntriesProps, "onTablesChanged">;

interface GuestsAtDoorProps {
  door: GuestDoor;
  /** Reservations that nobody has confirmed yet. */
  unansweredCount: number;
  onRefresh?: () => void;
}

/** The way to who has reserved and who waits, for whoever receives them. */
export function GuestsAtDoor({ door, unansweredCount, onRefresh }: GuestsAtDoorProps) {
  const [isOpen, setOpen] = useState(false);
  const close = () => {
    setOpen(false);
    // Reservations were confirmed there, and tables taken.
    onRefresh?.();
  };
  return (
    <>
      <QuorviSecondaryButton icon={CalendarClock} aria-haspopup="dialog" onClick={() => setOpen(true)}>
        Reservas y espera
        {unansweredCount > 0 && (
          <QuorviStatusBadge tone="warning" className="tabular-nums">
            {unansweredCount}
            <span className="max-sm:sr-only">por confirmar</span>
          </QuorviStatusBadge>
        )}
      </QuorviSecondaryButton>
      {isOpen && (
        <Suspense fallback={null}>
          <GuestFlowDialog {...door} onClose={close} />
        </Suspense>
      )}
    </>
  );
}
