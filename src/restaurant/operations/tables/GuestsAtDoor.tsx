import { CalendarClock } from "lucide-react";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { GuestsWindow } from "../../guestFlow/GuestsWindow";
import type { OperationsBoardProps } from "../boardProps";

type GuestsAtDoorProps = Pick<OperationsBoardProps, "guestDoor" | "unansweredReservations" | "onRefresh">;

/** From the room's orders to who has reserved and who waits. */
export function GuestsAtDoor({ guestDoor, unansweredReservations = 0, onRefresh }: GuestsAtDoorProps) {
  if (!guestDoor) return null;
  return (
    <GuestsWindow door={guestDoor} onLeave={onRefresh}>
      {(open) => (
        <QuorviSecondaryButton icon={CalendarClock} aria-haspopup="dialog" onClick={open}>
          Reservas y espera
          {unansweredReservations > 0 && (
            <QuorviStatusBadge tone="warning" className="tabular-nums">
              {unansweredReservations}
              <span className="max-sm:sr-only">por confirmar</span>
            </QuorviStatusBadge>
          )}
        </QuorviSecondaryButton>
      )}
    </GuestsWindow>
  );
}
