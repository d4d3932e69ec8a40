/*
 * Draws the tabs for station and kitchen mode, and below them how busy the shown stations are. The
 * choices aren't kept here: a tab reports through onChange, and the new value comes back as
 * stationId or mode. The load is counted from the orders at each drawing.
 */
import { memo } from "react";
import { QuorviTabs } from "../../../ui/controls/QuorviSegmentedControl";
import type { KitchenStation } from "../../kitchen/stations";
import type { RestaurantOrder } from "../../orders/restaurantOrder";
import type { KitchenMode } from "../boardView";

interface KitchenViewProps {
  stations: readonly KitchenStation[];
  /** The chosen one, or "all". */
  stationId: string;
  mode: KitchenMode;
  /**
   * Carries only the filter that was pressed, so the receiver has to keep the other one.
   */
  onChange: (filters: { stationId: string } | { kitchenMode: KitchenMode }) => void;
}

interface KitchenControlsProps extends KitchenViewProps {
  /** All open orders, also those that aren't due yet. */
  orders: readonly RestaurantOrder[];
}

const modes: readonly { value: KitchenMode; label: string }[] = [
  { value: "tickets", label: "Comandas" },
  { value: "all_day", label: "Resumen" },
  { value: "expeditor", label: "Pase" },
];

/** In the board's head: which station is looked at, and how. */
export const KitchenControls = memo(function KitchenControls({ orders, ...view }: KitchenControlsProps) {
  const { stations, stationId } = view;
  // Narrows only the row of loads. The tabs keep all stations, otherwise nobody could get from one
  // to another.
  const shown = stations.filter(({ id }) => stationId === "all" || id === stationId);
  const preparing = countPreparing(orders);
  return (
    <div className="flex flex-col gap-2">
      <KitchenView {...view} />
      <ul
        // Nothing in it takes the focus, and the arrow keys only scroll what has it.
        // biome-ignore lint/a11y/noNoninteractiveTabindex: a row that scrolls is a stop for the keyboard
        tabIndex={0}
        aria-label="Carga por estación"
        className="sideways-row flex gap-2"
      >
        {shown.map((station) => (
          <StationLoad key={station.id} station={station} active={preparing.get(station.id) ?? 0} />
        ))}
      </ul>
    </div>
  );
});

/**
 * Gets everything but the orders, so memo spares the tabs a new drawing when only the orders
 * change. That works as long as stations and onChange stay the same objects.
 */
const KitchenView = memo(function KitchenView({ stations, stationId, mode, onChange }: KitchenViewProps) {
  const choices = [{ value: "all", label: "Todas" }, ...stations.map(({ id, label }) => ({ value: id, label }))];
  return (
    <div className="flex flex-wrap gap-2">
      <QuorviTabs
        aria-label="Estación"
        value={stationId}
        onChange={(chosen) => onChange({ stationId: chosen })}
        options={choices}
        className="sideways-row min-w-0 grow"
      />
      <QuorviTabs
        aria-label="Vista de cocina"
        value={mode}
        onChange={(chosen) => onChange({ kitchenMode: chosen })}
        options={modes}
        className="sideways-row min-w-0 grow"
      />
    </div>
  );
});

/** The number of orders in preparation, by station. */
function countPreparing(orders: readonly RestaurantOrder[]): Map<string, number> {
  const counts = new Map<string, number>();
  for (const { items } of orders) {
    for (const { kitchen } of items) {
      // Counts lines, not orders or portions: an order with two lines in preparation at one
      // station adds 2 there, and a line of quantity 3 adds 1.
      if (kitchen.status === "preparing") counts.set(kitchen.stationId, (counts.get(kitchen.stationId) ?? 0) + 1);
    }
  }
  return counts;
}

function StationLoad({ station, active }: { station: KitchenStation; active: number }) {
  // Reaching the limit already counts as full: with a maximum of 4, the fourth active line changes
  // the colours and the third doesn't. This is only shown; it stops nobody from starting another
  // line.
  const isFull = active >= station.maxConcurrentLines;
  return (
    <li
      className={`shrink-0 grow rounded-control border px-2 py-1 text-small ${isFull ? "border-bad bg-bad-ground text-bad" : "border-line"}`}
    >
      <span className="font-semibold">{station.label}</span>{" "}
      <span className="tabular-nums">
        {active} / {station.maxConcurrentLines} líneas activas
        {isFull && " · capacidad alcanzada"}
      </span>
    </li>
  );
}
