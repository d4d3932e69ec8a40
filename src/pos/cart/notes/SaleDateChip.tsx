/*
 * Shows the chosen sale date from the shell's settings, with a button that calls the shell's
 * action to clear it. The chip keeps no state of its own and goes away as soon as the setting is
 * empty.
 */
import { CalendarClock, X } from "lucide-react";
import { formatDateFieldLabel } from "../../../ui/controls/calendarDates";
import { usePosShell } from "../../state/PosSaleProvider";

/** Says that the sale isn't recorded under today, until it is. */
export function SaleDateChip() {
  const date = usePosShell(({ settings }) => settings.backdatedSaleDate);
  const { onClearBackdatedSaleDate } = usePosShell(({ actions }) => actions);
  // An empty text means that no other day was chosen; quick sales set the same value to ignore the
  // cart's day.
  if (!date) return null;
  return (
    <p className="mt-2 flex w-fit items-center gap-2 rounded-full bg-bad-ground pl-3 font-medium text-bad text-small">
      <CalendarClock size={16} aria-hidden />
      Fecha de venta: {formatDateFieldLabel(date)}
      <button
        type="button"
        aria-label="Cancelar fecha de venta"
        onClick={onClearBackdatedSaleDate}
        className="grid size-9 place-items-center rounded-full hover:bg-bad hover:text-surface pointer-coarse:size-11"
      >
        <X size={16} aria-hidden />
      </button>
    </p>
  );
}
