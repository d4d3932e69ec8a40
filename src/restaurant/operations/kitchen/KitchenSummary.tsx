/*
 * Shows one tile for each row of aggregateKitchenProduction, which gathers the dishes of all
 * orders for the chosen station and the given time. A tile has the quantity in large type and the
 * split by state below it. Nothing can be pressed here, and no state is kept.
 */
import { useMemo } from "react";
import { EmptyPlace } from "../../../ui/EmptyPlace";
import { aggregateKitchenProduction, type KitchenProductionRow } from "../../kitchen/production";
import type { RestaurantOrder } from "../../orders/restaurantOrder";

interface KitchenSummaryProps {
  orders: readonly RestaurantOrder[];
  /** The chosen one, or "all". */
  stationId: string;
  /**
   * The time for which the rows are worked out. It is handed in, as this component reads no clock
   * itself.
   */
  now: number;
}

/** In place of the tickets: how many of each dish are to be made. */
export function KitchenSummary({ orders, stationId, now }: KitchenSummaryProps) {
  // A new value of now goes through all orders again, so it should move in steps and not with each
  // drawing.
  const rows = useMemo(() => aggregateKitchenProduction(orders, stationId, now), [orders, stationId, now]);
  return (
    <section aria-label="Resumen de preparación" className="flex flex-col gap-3">
      <div>
        <h2 className="font-semibold text-title">Resumen de preparación</h2>
        <p className="text-muted">Cantidades activas consolidadas para la estación seleccionada.</p>
      </div>
      {rows.length === 0 && <EmptyPlace title="No hay cantidades activas." />}
      <ul className="grid gap-3 sm:grid-cols-2 xl:grid-cols-3">
        {rows.map((row) => (
          <ProductionTile key={row.key} row={row} />
        ))}
      </ul>
    </section>
  );
}

/**
 * Variant, addons and the dishes scheduled for later take up a line only if the row has them,
 * while the three states are shown even at zero.
 */
function ProductionTile({ row }: { row: KitchenProductionRow }) {
  return (
    <li className="flex items-center gap-4 rounded-card border border-line bg-surface p-4">
      <strong className="min-w-12 text-center text-amount tabular-nums">{row.quantity}</strong>
      <div className="min-w-0">
        <h3 className="font-semibold text-title">{row.name}</h3>
        {row.variantName && <p className="font-medium">{row.variantName}</p>}
        {row.addonNames.length > 0 && <p className="font-medium">Modificadores: {row.addonNames.join(", ")}</p>}
        <p>{row.stationLabel}</p>
        <p className="tabular-nums">
          Retenido {row.held} · En cola {row.queued} · Preparando {row.preparing}
        </p>
        {row.scheduled > 0 && <p className="font-medium text-info">Programados para más tarde: {row.scheduled}</p>}
      </div>
    </li>
  );
}
