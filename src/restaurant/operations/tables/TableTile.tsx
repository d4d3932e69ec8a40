import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import type { RestaurantTable } from "../operationsState";
import { nameTable, tableStatuses } from "./occupiedTables";
import { formatWait, type TableNeed } from "./tableNeeds";

export interface ShownTableProps {
  table: RestaurantTable;
  need: TableNeed;
  now: number;
  isSelected: boolean;
  onSelect: (tableId: string) => void;
}

/** All that is known of a table now. It opens its orders. */
export function TableTile({ table, need, now, isSelected, onSelect }: ShownTableProps) {
  const { id, capacity, declaredGuestCount, joinedCount, readyCount, openOrderCount, serviceRequestCount } = table;
  const { label, tone } = tableStatuses[table.operationalStatus];
  const counts = [
    ["Conectados", joinedCount],
    ["Listos", readyCount],
    ["Comandas", openOrderCount],
  ] as const;
  return (
    <button
      type="button"
      data-restaurant-table-id={id}
      aria-pressed={isSelected}
      onClick={() => onSelect(id)}
      className={`flex min-w-0 flex-col gap-2 rounded-card border bg-surface p-3 text-left sm:gap-3 sm:p-4 hover:border-ink ${isSelected ? "border-ink ring-2 ring-ink" : "border-line"}`}
    >
      <span className="flex w-full flex-wrap items-start justify-between gap-2">
        <span className="min-w-0">
          <strong className="block text-amount">{nameTable(table)}</strong>
          <span className="text-muted">
            Capacidad {capacity} · {declaredGuestCount || joinedCount} comensales
          </span>
        </span>
        <QuorviStatusBadge tone={tone} label={label} className="font-semibold" />
      </span>
      {need.since !== undefined && (
        <span className={`font-semibold text-title ${need.isCall ? NEED_COLOURS[need.tone] : ""}`}>
          {need.label} · {formatWait(need.since, now)}
        </span>
      )}
      <span className="flex w-full gap-2 *:grow">
        {counts.map(([name, count]) => (
          <span key={name} className="rounded-control bg-surface-2 px-1.5 py-1">
            <span className="block text-caption text-muted">{name}</span>
            <span className="font-semibold text-input tabular-nums">{count}</span>
          </span>
        ))}
      </span>
      {serviceRequestCount > 0 && <span className="text-bad">{serviceRequestCount} solicitud(es) de atención</span>}
      <span className="mt-auto font-medium underline underline-offset-4">
        {isSelected ? "Mostrando comandas" : "Ver comandas"}
      </span>
    </button>
  );
}

const NEED_COLOURS: Partial<Record<TableNeed["tone"], string>> = { danger: "text-bad", success: "text-good" };
