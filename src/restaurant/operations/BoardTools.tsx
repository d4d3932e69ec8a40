import { memo } from "react";
import { FoldedSection } from "../../ui/FoldedSection";
import { Tiles } from "../../ui/Tiles";
import { RestaurantDeviceHealthPanel } from "../devices/RestaurantDeviceHealthPanel";
import { summarizeKitchenMetrics } from "../kitchen/production";
import type { RestaurantOrder } from "../orders/restaurantOrder";
import type { OperationsBoardProps } from "./boardProps";
import { type OperationArea, useBoardTime } from "./boardView";
import { ClosedOrderForm } from "./ClosedOrderForm";

interface BoardToolsProps
  extends Pick<
    OperationsBoardProps,
    "advancedOperationsEnabled" | "pilotMetricsRows" | "deviceAdapters" | "isOnline" | "tillTools" | "onFindClosedOrder"
  > {
  area: OperationArea;
  /** Missing if the profile has nothing to do with accounts. */
  openAccount?: (order: RestaurantOrder) => void;
}

/** Tools that the next order doesn't need. They stand after the orders, and aren't drawn anew with each of them. */
export const BoardTools = memo(function BoardTools(props: BoardToolsProps) {
  const { area, advancedOperationsEnabled, pilotMetricsRows = [], deviceAdapters, isOnline } = props;
  if (area !== "cashier" && area !== "kitchen") return null;
  const { tillTools, onFindClosedOrder, openAccount } = props;
  const isSummed = area === "cashier" && advancedOperationsEnabled && pilotMetricsRows.length > 0;
  return (
    <section aria-labelledby="operation-tools" className="flex flex-col gap-3">
      <div>
        <h2 id="operation-tools" className="font-semibold text-title">
          Herramientas de operación
        </h2>
        {area === "cashier" && (
          <p className="text-muted">Turno, dispositivos y reportes disponibles después de la cola activa.</p>
        )}
      </div>
      {area === "cashier" && tillTools}
      {area === "cashier" && onFindClosedOrder && openAccount && (
        <ClosedOrderForm onFind={onFindClosedOrder} onFound={openAccount} />
      )}
      <RestaurantDeviceHealthPanel adapters={deviceAdapters} online={isOnline} />
      {isSummed && <OperationSummary rows={pilotMetricsRows} />}
    </section>
  );
});

/** How the loaded orders have gone so far. */
function OperationSummary({ rows }: { rows: readonly Record<string, unknown>[] }) {
  const metrics = summarizeKitchenMetrics(rows, { now: useBoardTime() });
  return (
    <FoldedSection title="Resumen de operación">
      <Tiles
        tiles={[
          ["Órdenes", metrics.orderCount],
          ["Líneas activas", metrics.activeLineCount],
          ["Fuera de tiempo", metrics.overdueLineCount],
          ["Faltantes", metrics.missingLineCount],
          ["Cuentas separadas", metrics.separateCheckCount],
          ["Acciones repetidas evitadas", metrics.duplicatePreventedCount],
          ["Acciones reintentadas", metrics.retryCount],
          ["Selecciones no completadas", metrics.abandonedCount],
          ["Tiempo hasta recepción", `${metrics.averageReceivedMinutes} min`],
          ["Tiempo de preparación", `${metrics.averageLinePrepMinutes} min`],
        ]}
      />
    </FoldedSection>
  );
}
