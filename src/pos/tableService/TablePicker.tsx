import { RefreshCw } from "lucide-react";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { STATUS_TONES, type StatusTone } from "../../ui/controls/statusTones";
import { EmptyPlace } from "../../ui/EmptyPlace";
import type { StaffTable } from "./tableService";
import type { TableServiceState } from "./useTableService";

const statuses: Partial<Record<string, { label: string; tone: StatusTone }>> = {
  free: { label: "Libre", tone: "neutral" },
  occupied: { label: "Ocupada", tone: "info" },
  waiting: { label: "Esperando", tone: "warning" },
  ready: { label: "Lista", tone: "info" },
  requesting_check: { label: "Pide cuenta", tone: "violet" },
};

/**
 * The table's most urgent state. Guests who call come first, and then dishes that are ready and get cold. Empty where the
 * dishes that its guests wait for say that it is taken.
 */
function describeTable(table: StaffTable): { label: string; tone: StatusTone } {
  const { operationalStatus, openOrders, dishProgress, calls } = table;
  const [call] = calls;
  if (call && operationalStatus !== "requesting_check") return { label: call.need, tone: "danger" };
  if (openOrders.some(({ restaurantStatus }) => restaurantStatus === "ready"))
    return { label: "Servir", tone: "success" };
  if (operationalStatus === "occupied" && dishProgress) return { label: "", tone: "info" };
  return statuses[operationalStatus] ?? { label: "Disponible", tone: "neutral" };
}

/** The tables in sight, to be hit with a thumb. */
export function TablePicker({ service, onSelect }: { service: TableServiceState; onSelect: (id: string) => void }) {
  const { tables, table: selected, isReading, isChanging, load } = service;
  return (
    <section aria-label="Mesa">
      <div className="mb-2 flex items-center justify-between gap-3">
        <h3 className="font-semibold">Mesa</h3>
        <QuorviSecondaryButton icon={RefreshCw} loading={isReading} disabled={isChanging} onClick={load}>
          Actualizar
        </QuorviSecondaryButton>
      </div>
      {tables.length === 0 && (
        <EmptyPlace
          text={isReading ? "Consultando mesas…" : "No hay mesas activas. Pide al administrador crear o habilitar una."}
        />
      )}
      <div className="grid grid-cols-[repeat(auto-fill,minmax(6.25rem,1fr))] gap-2">
        {tables.map((table) => {
          const { id, name, dishProgress, assignedProfileName } = table;
          const { label, tone } = describeTable(table);
          return (
            <button
              key={id}
              type="button"
              aria-pressed={id === selected?.id}
              onClick={() => onSelect(id)}
              className={`flex min-h-18 min-w-0 flex-col items-start rounded-card border border-line px-2.5 py-2 text-left text-small hover:border-ink aria-pressed:border-ink aria-pressed:ring-2 aria-pressed:ring-ink ${STATUS_TONES[tone]}`}
            >
              <span className="wrap-anywhere w-full font-semibold text-ink text-input">{name}</span>
              {label && <span className="font-medium">{label}</span>}
              {dishProgress && <span className="font-medium tabular-nums">{dishProgress}</span>}
              {assignedProfileName && <span className="w-full truncate text-ink">{assignedProfileName}</span>}
            </button>
          );
        })}
      </div>
    </section>
  );
}
