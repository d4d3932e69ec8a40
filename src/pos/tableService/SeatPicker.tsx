import { FilterChip } from "../../ui/controls/FilterChip";
import { usePosSale, usePosStores } from "../state/PosSaleProvider";
import { useIsForTable } from "../state/useIsForTable";

const SEATS = Array.from({ length: 12 }, (_, place) => String(place + 1));

/**
 * Chooses the seat that orders now. Added dishes go to it, until another one is chosen. It stands where the dishes are.
 */
export function SeatPicker({ className = "" }: { className?: string }) {
  const { sale } = usePosStores();
  const isShown = useIsForTable();
  const currentSeat = usePosSale((state) => state.currentSeat);
  if (!isShown) return null;
  return (
    <div className={className}>
      <SeatChips value={currentSeat} onChange={(seat) => sale.setState({ currentSeat: seat })} />
    </div>
  );
}

interface SeatChipsProps {
  /** The seat; empty for the whole table. */
  value: string;
  onChange: (seat: string) => void;
}

export function SeatChips({ value, onChange }: SeatChipsProps) {
  const chip = (seat: string) => ({ "aria-pressed": seat === value, onClick: () => onChange(seat) });
  return (
    <fieldset aria-label="Asiento" className="sideways-row flex items-center gap-1.5">
      <FilterChip {...chip("")}>Toda la mesa</FilterChip>
      <span aria-hidden className="px-1 text-muted text-small">
        Asiento
      </span>
      {SEATS.map((seat) => (
        <FilterChip key={seat} {...chip(seat)} aria-label={`Asiento ${seat}`}>
          {seat}
        </FilterChip>
      ))}
    </fieldset>
  );
}
