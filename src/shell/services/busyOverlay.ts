/*
 * Counts running tasks from the busy events on the window and keeps the label for the overlay,
 * which is empty when nothing runs.
 */
import { useEffect } from "react";
import { create } from "zustand";
import { BUSY_EVENT, type BusyEventDetail } from "../../core/runtime/busyIndicator";

/** Several things can run at once: the overlay goes with the last of them. */
export const useBusyOverlay = create(() => ({ runningCount: 0, label: "" }));

export function useBusyEvents(): void {
  useEffect(() => {
    const count = ({ detail }: CustomEvent<BusyEventDetail>) =>
      useBusyOverlay.setState(({ runningCount }) => {
        // An end without a start stays at 0; at -1 it would swallow the next start.
        const count = Math.max(0, runningCount + (detail.active ? 1 : -1));
        return { runningCount: count, label: count ? detail.label || "Procesando..." : "" };
      });
    window.addEventListener(BUSY_EVENT, count as EventListener);
    return () => window.removeEventListener(BUSY_EVENT, count as EventListener);
  }, []);
}
