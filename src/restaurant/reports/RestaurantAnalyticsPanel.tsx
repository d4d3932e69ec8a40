/*
 * Shows a restaurant's figures for a chosen period, with one breakdown of them at a time. The
 * panel fetches nothing itself: the report head passes the chosen period to onRefresh, and the
 * result comes back through the summary and loading props. Until there is a summary, a hint stands
 * in its place. After that, the chosen breakdown decides which rows are listed, each with a bar
 * measured against the largest one. The amounts arrive ready in the summary, and only the widths
 * of the bars are worked out here.
 */
import { useState } from "react";
import { formatMoney, formatPercent } from "../../core/rules/money";
import { countOrders } from "../../sales/records/orderCount";
import { QuorviSegmentedControl } from "../../ui/controls/QuorviSegmentedControl";
import { FoldedSection } from "../../ui/FoldedSection";
import { Tiles } from "../../ui/Tiles";
import { ReportHead } from "./ReportHead";
import type { AnalyticsRow, ProfitRow, RestaurantAnalyticsSummary } from "./restaurantSummaries";

interface RestaurantAnalyticsPanelProps {
  allowed: boolean;
  /**
   * Undefined until a first result is there. It also picks the button's text, "Calcular" before
   * and "Actualizar" after, though loading goes before both.
   */
  summary: RestaurantAnalyticsSummary | undefined;
  loading: boolean;
  onRefresh: (days: number) => void;
}

/** What the restaurant's orders come to. It reads nothing before somebody asks. */
export function RestaurantAnalyticsPanel({ allowed, summary, loading, onRefresh }: RestaurantAnalyticsPanelProps) {
  // This component calls no hook of its own, so returning early can't change the order of hooks
  // between renders.
  if (!allowed) return null;
  return (
    <FoldedSection
      title="Analítica del restaurante"
      text="Lectura manual, agregada y sin datos personales"
      status="Abrir"
      marks={{ "data-quorvi-restaurant-analytics": "true" }}
    >
      <ReportHead
        periodLabel="Periodo de analítica"
        button={loading ? "Calculando…" : summary ? "Actualizar" : "Calcular"}
        loading={loading}
        onRead={onRefresh}
      />
      {summary ? (
        <Summary {...summary} />
      ) : (
        <p className="text-muted">
          Elige un periodo y pulsa Calcular. Quorvi no consulta estas métricas en segundo plano.
        </p>
      )}
    </FoldedSection>
  );
}

/**
 * Each value except "profitability" is also the name of a list of rows in the summary, so a new
 * entry needs a field of that name there or a case of its own in Summary.
 */
export const RESTAURANT_ANALYTICS_BREAKDOWNS = [
  { value: "products", label: "Platos y bebidas" },
  { value: "hours", label: "Horas" },
  { value: "channels", label: "Canales" },
  { value: "tables", label: "Mesas" },
  { value: "waiters", label: "Meseros" },
  { value: "profitability", label: "Rentabilidad" },
] as const;

/**
 * Taken from the list, which "as const" keeps as exact texts, so the options and the state can't
 * drift apart.
 */
type Breakdown = (typeof RESTAURANT_ANALYTICS_BREAKDOWNS)[number]["value"];

function Summary(summary: RestaurantAnalyticsSummary) {
  // The choice lives as long as this component is mounted. A refresh keeps it while the old
  // summary stays in place; if the summary becomes undefined in between, it starts at "products"
  // again.
  const [breakdown, setBreakdown] = useState<Breakdown>("products");
  const { totals, profitability } = summary;
  // Profitability is an object with totals and rows of its own, while the other breakdowns are
  // plain lists. As a constant, this check also tells TypeScript that summary[breakdown] is a list
  // wherever it is false.
  const showsProfit = breakdown === "profitability";
  return (
    <>
      <Tiles
        tiles={[
          ["Pedidos", totals.orderCount],
          ["Valor de pedidos", formatMoney(totals.grossRevenue)],
          ["Cobrado", formatMoney(totals.paidRevenue)],
          ["Por cobrar", formatMoney(totals.pendingRevenue)],
          ["Ticket promedio", formatMoney(totals.averageTicket)],
          ["Propinas", formatMoney(totals.tipAmount)],
          ["Descuentos", formatMoney(totals.discountAmount)],
          ["Anuladas", totals.canceledOrders],
        ]}
      />
      <QuorviSegmentedControl
        label="Desglose analítico"
        options={RESTAURANT_ANALYTICS_BREAKDOWNS}
        value={breakdown}
        onChange={setBreakdown}
      />
      {showsProfit && <ProfitFigures {...profitability.totals} />}
      <Rows rows={showsProfit ? profitability.rows : summary[breakdown]} />
      {showsProfit && (
        <p className="text-muted text-small">
          Estimación histórica agregada con la cobertura de recetas disponible al registrar cada pedido. Los platos y
          bebidas sin receta completa no se presentan como costo confirmado.
        </p>
      )}
      <CoverageNote {...summary.coverage} />
    </>
  );
}

function ProfitFigures(totals: RestaurantAnalyticsSummary["profitability"]["totals"]) {
  return (
    <Tiles
      tiles={[
        ["Valor con receta completa", formatMoney(totals.coveredRevenue)],
        ["Costo de receta estimado", formatMoney(totals.estimatedRecipeCost)],
        ["Utilidad bruta estimada", formatMoney(totals.estimatedGrossProfit)],
        ["Margen / cobertura", `${formatPercent(totals.marginPercent)} · ${formatPercent(totals.coveragePercent)}`],
      ]}
    />
  );
}

/**
 * Takes both kinds of row. Only profit rows have the field "recipeCovered", and its presence, not
 * its value, decides whether the line about costs is added.
 */
function Rows({ rows }: { rows: readonly (AnalyticsRow | ProfitRow)[] }) {
  if (rows.length === 0) return <p className="text-muted">No hay datos en este desglose para el periodo.</p>;
  // The 1 keeps the division below from being by zero when no row has revenue. Rows of 200, 50 and
  // 0 get bars of 100%, 25% and 2%, as the lower limit of 2 leaves even an empty row a visible
  // mark.
  const largest = Math.max(1, ...rows.map(({ revenue }) => revenue));
  return (
    <ul className="flex flex-col gap-3">
      {rows.map((row) => (
        <li key={row.id}>
          <p className="flex items-baseline justify-between gap-4">
            <span className="min-w-0">
              <span className="font-medium">{row.label}</span>
              <span className="block text-muted text-small">{describeCounts(row)}</span>
              {"recipeCovered" in row && <Profit {...row} />}
            </span>
            <strong className="tabular-nums">{formatMoney(row.revenue)}</strong>
          </p>
          <div aria-hidden className="mt-1 h-1.5 overflow-hidden rounded-full bg-surface-2">
            <div
              className="h-full rounded-full bg-muted"
              style={{ width: `${Math.max(2, Math.round((row.revenue / largest) * 100))}%` }}
            />
          </div>
        </li>
      ))}
    </ul>
  );
}

/**
 * Leaves the items out when the quantity is 0, so that such a row shows only its orders. A
 * quantity of 1 reads "1 ítem", and 3 reads "3 ítems".
 */
function describeCounts({ orders, quantity }: AnalyticsRow): string {
  return quantity > 0
    ? `${countOrders(orders)} · ${quantity} ${quantity === 1 ? "ítem" : "ítems"}`
    : countOrders(orders);
}

/**
 * Without a covered recipe, the reason takes the place of cost, profit and margin, so that an
 * estimate with gaps isn't read as a real figure.
 */
function Profit({ recipeCovered, missingReason, ...row }: ProfitRow) {
  if (!recipeCovered) return <span className="block text-small text-warn">{missingReason}</span>;
  return (
    <span className="block text-good text-small tabular-nums">
      Costo {formatMoney(row.estimatedRecipeCost)} · Utilidad {formatMoney(row.estimatedGrossProfit)} · Margen{" "}
      {formatPercent(row.marginPercent)}
    </span>
  );
}

/**
 * A truncated result shows the warning alone, whatever its source, and leaves out the counts.
 * Otherwise only "server_daily_aggregates" mentions days; every other source gets the text about
 * analyzed orders.
 */
function CoverageNote({ truncated, source, includedCount, aggregateDayCount }: RestaurantAnalyticsSummary["coverage"]) {
  if (truncated) {
    return (
      <p className="rounded-control bg-warn-ground px-3 py-2 text-warn">
        Cobertura parcial de sedes o días. El resultado no debe interpretarse como un cierre contable.
      </p>
    );
  }
  return (
    <p className="text-muted text-small">
      {source === "server_daily_aggregates"
        ? `${includedCount} pedidos consolidados en ${aggregateDayCount} día(s), sin escanear el historial de pedidos.`
        : `${includedCount} pedidos del periodo analizados. Resumen operativo; los cierres contables siguen en Finanzas.`}
    </p>
  );
}
