import { QuorviTabs } from "../../../ui/controls/QuorviSegmentedControl";
import type { KitchenStation } from "../../kitchen/stations";
import { getOrderKitchenLines, type RestaurantOrder } from "../../orders/restaurantOrder";
import type { KitchenMode } from "../boardView";

export interface KitchenControlsProps {
  /** All that are open, also those that aren't due yet. */
  orders: readonly RestaurantOrder[];
  stations: readonly KitchenStation[];
  /** The chosen one, or "all". */
  stationId: string;
  onStationChange: (stationId: string) => void;
  mode: KitchenMode;
  onModeChange: (mode: KitchenMode) => void;
}

const modes: readonly { value: KitchenMode; label: string }[] = [
  { value: "tickets", label: "Comandas" },
  { value: "all_day", label: "Resumen" },
  { value: "expeditor", label: "Pase" },
];

/** In the board's head: which station is looked at, and how. */
export function KitchenControls({ orders, stations, stationId, onStationChange, ...control }: KitchenControlsProps) {
  const choices = [{ value: "all", label: "Todas" }, ...stations.map(({ id, label }) => ({ value: id, label }))];
  const shown = stations.filter(({ id }) => stationId === "all" || id === stationId);
  return (
    <div className="flex flex-col gap-2">
      <div className="flex flex-wrap gap-2">
        <QuorviTabs
          aria-label="Estación"
          value={stationId}
          onChange={onStationChange}
          options={choices}
          className="sideways-row min-w-0 grow"
        />
        <QuorviTabs
          aria-label="Vista de cocina"
          value={control.mode}
          onChange={control.onModeChange}
          options={modes}
          className="sideways-row min-w-0 grow"
        />
      </div>
      <ul aria-label="Carga por estación" className="sideways-row flex gap-2">
        {shown.map((station) => (
          <StationLoad key={station.id} station={station} active={countPreparing(orders, station.id)} />
        ))}
      </ul>
    </div>
  );
}

const countPreparing = (orders: readonly RestaurantOrder[], stationId: string): number =>
  orders
    .flatMap((order) => getOrderKitchenLines(order, stationId))
    .filter(({ kitchen }) => kitchen.status === "preparing").length;

function StationLoad({ station, active }: { station: KitchenStation; active: number }) {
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
