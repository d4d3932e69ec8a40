import { LayoutGrid, Map as MapIcon } from "lucide-react";
import { memo, useMemo, useState } from "react";
import { createPreferenceStore } from "../../../core/preferences/preferenceStore";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviSegmentedControl } from "../../../ui/controls/QuorviSegmentedControl";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { EmptyPlace } from "../../../ui/EmptyPlace";
import { wasEaten } from "../../orders/orderContract";
import { filterRestaurantOrderQueue } from "../../orders/orderQueue";
import type { RestaurantOrder } from "../../orders/restaurantOrder";
import type { OperationsBoardProps } from "../boardProps";
import { useBoardTime } from "../boardView";
import type { RestaurantTable } from "../operationsState";
import { LiveFloorPlan } from "./LiveFloorPlan";
import { countTables, nameTable, updateTable } from "./occupiedTables";
import { TableTile } from "./TableTile";
import { findTableNeed } from "./tableNeeds";

interface TableOccupancyProps
  extends Pick<OperationsBoardProps, "serviceRequests" | "diningRooms" | "hasMore" | "onRefresh"> {
  tables: readonly RestaurantTable[];
  /** Orders of any kind. */
  orders: readonly RestaurantOrder[];
  selected?: RestaurantTable;
  /** Called without an id to show all tables again. */
  onSelect: (tableId: string) => void;
}

type TablesView = "list" | "plan";

/** A screen on a wall keeps the plan. */
const preferences = createPreferenceStore({
  definitions: {
    view: {
      key: "quorvi-restaurant-tables-view",
      normalize: (value): TablesView => (value === "plan" ? "plan" : "list"),
    },
  },
});

/** Where guests sit, and what they wait for. */
export const TableOccupancy = memo(function TableOccupancy(props: TableOccupancyProps) {
  const { serviceRequests = [], diningRooms, hasMore, selected, onSelect, onRefresh } = props;
  const [view, setView] = useState(() => preferences.read("view"));
  const now = useBoardTime();
  const orders = useMemo(
    () => filterRestaurantOrderQueue(props.orders, "table").filter((order) => !wasEaten(order, now)),
    [props.orders, now],
  );
  const tables = useMemo(
    () => props.tables.map((table) => updateTable(table, orders, !hasMore)),
    [props.tables, orders, hasMore],
  );
  const { free, occupied } = countTables(tables);
  const shown = tables.map((table) => ({ table, need: findTableNeed(table, orders, serviceRequests) }));
  const chooseView = (chosen: TablesView) => {
    preferences.write("view", chosen);
    setView(chosen);
  };
  return (
    <section aria-labelledby="table-occupancy" className="flex flex-col gap-3">
      <header className="flex flex-wrap items-center gap-2">
        <div className="min-w-0 grow basis-full sm:basis-0">
          <h2 id="table-occupancy" className="font-semibold text-title">
            Ocupación en sala
          </h2>
          <p className="font-medium text-input tabular-nums">
            Libres {free} · ocupadas {occupied}.
          </p>
          <p className="text-muted max-sm:hidden">Selecciona una mesa para revisar sus comandas cargadas.</p>
        </div>
        <QuorviStatusBadge
          tone={selected ? "success" : "info"}
          label={selected ? nameTable(selected) : `${tables.length} mesas`}
        />
        {selected && <QuorviSecondaryButton onClick={() => onSelect("")}>Ver todas las mesas</QuorviSecondaryButton>}
        {diningRooms && tables.length > 0 && (
          <QuorviSegmentedControl
            aria-label="Vista de la sala"
            value={view}
            onChange={chooseView}
            options={[
              { value: "list", label: "Lista", icon: LayoutGrid },
              { value: "plan", label: "Plano", icon: MapIcon },
            ]}
          />
        )}
      </header>
      {tables.length === 0 && (
        <EmptyPlace
          text="No hay mesas visibles para este perfil. Actualiza o revisa su asignación."
          action={onRefresh && { label: "Actualizar mesas", open: onRefresh }}
        />
      )}
      {diningRooms && view === "plan" ? (
        <LiveFloorPlan
          tables={shown}
          rooms={diningRooms}
          selectedId={selected?.id ?? ""}
          now={now}
          onSelect={onSelect}
        />
      ) : (
        <div className="grid gap-3 sm:grid-cols-2 xl:grid-cols-3">
          {shown.map(({ table, need }) => (
            <TableTile
              key={table.id}
              table={table}
              need={need}
              now={now}
              isSelected={table.id === selected?.id}
              onSelect={onSelect}
            />
          ))}
        </div>
      )}
    </section>
  );
});
