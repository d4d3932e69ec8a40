import { type ReactNode, Suspense, useState } from "react";
import { lazyWindow } from "../../ui/modal/lazyWindow";
import type { GuestFlowEntriesProps } from "./GuestFlowEntries";

const GuestFlowDialog = lazyWindow(() => import("./GuestFlowDialog"));

/** What the shell knows about how the restaurant receives its guests. */
export type GuestDoor = Omit<GuestFlowEntriesProps, "onTablesChanged">;

interface GuestsWindowProps {
  door: GuestDoor;
  /** Reservations may have been confirmed there, and tables taken. */
  onLeave?: () => void;
  /** The element that opens the window. */
  children: (open: () => void) => ReactNode;
}

/** Reservations and the waiting list, wherever somebody of the room has to get at them. Their code comes when they are opened. */
export function GuestsWindow({ door, onLeave, children }: GuestsWindowProps) {
  const [isOpen, setOpen] = useState(false);
  const close = () => {
    setOpen(false);
    onLeave?.();
  };
  return (
    <>
      {children(() => setOpen(true))}
      {isOpen && (
        <Suspense fallback={null}>
          <GuestFlowDialog {...door} onClose={close} />
        </Suspense>
      )}
    </>
  );
}
