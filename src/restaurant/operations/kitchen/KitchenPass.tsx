/*
 * Shows a card for each row that buildExpeditionRows makes of the orders, with the progress at
 * each station and a badge for the whole. The cards have no buttons: this view only tells what is
 * complete. describeProgress picks colours and text from the row's flags and counts.
 */
import { useMemo } from "react";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { EmptyPlace } from "../../../ui/EmptyPlace";
import { buildExpeditionRows, describeDishProgress, type ExpeditionRow } from "../../kitchen/production";
import type { RestaurantOrder } from "../../orders/restaurantOrder";
import { formatOperationTime, getOrderTitle } from "../orderTexts";

interface KitchenPassProps {
  orders: readonly RestaurantOrder[];
}

/** In place of the tickets: which of them are complete. */
export function KitchenPass({ orders }: KitchenPassProps) {
  // Built again only when orders is another list object; a list changed in place would leave the
  // old rows on the screen.
  const rows = useMemo(() => buildExpeditionRows(orders), [orders]);
  return (
    <section aria-label="Pase de cocina" className="flex flex-col gap-3">
      <div>
        <h2 className="font-semibold text-title">Pase de cocina</h2>
        <p className="text-muted">Confirma qué comandas están completas antes de entregarlas.</p>
      </div>
      {rows.length === 0 && <EmptyPlace title="No hay comandas para pasar a entrega." />}
      <ul className="grid items-start gap-3 sm:grid-cols-2 xl:grid-cols-3">
        {rows.map((row) => (
          <PassCard key={row.orderId} {...row} />
        ))}
      </ul>
    </section>
  );
}

/**
 * The list spreads the row into the props, so props and row are the same thing here. React keeps
 * the key for itself, which is why it is given apart.
 */
function PassCard(row: ExpeditionRow) {
  const { tone, frame, label } = describeProgress(row);
  // An empty result leaves out the line with the scheduled time.
  const scheduled = formatOperationTime(row.scheduledFor);
  return (
    <li className={`flex flex-col gap-3 rounded-card border-2 p-4 ${frame}`}>
      <div className="flex flex-wrap items-start justify-between gap-2">
        <div className="min-w-0">
          <h3 className="font-semibold text-title">{getOrderTitle(row)}</h3>
          <p>{row.orderNumber}</p>
          {scheduled && <p className="font-medium text-info">Programado · {scheduled}</p>}
        </div>
        <QuorviStatusBadge tone={tone} label={label} className="font-semibold text-input" />
      </div>
      <ul className="grid grid-cols-2 gap-2">
        {row.stationRows.map((station) => (
          <li key={station.id} className="rounded-control border border-line bg-surface px-2 py-1">
            <span className="font-medium">{station.label}</span>
            <span className="block tabular-nums">{describeDishProgress(station)}</span>
          </li>
        ))}
      </ul>
    </li>
  );
}

/**
 * The const assertions keep each tone a literal type; as a plain string it wouldn't fit the
 * badge's set of tones.
 */
function describeProgress({ hasMissing, readyForExpedition, readyLines, totalLines }: ExpeditionRow) {
  // Has to come first: a row with something missing warns, even if it is also marked as ready for
  // expedition.
  if (hasMissing) return { tone: "warning", frame: "border-warn bg-warn-ground", label: "Con faltante" } as const;
  if (readyForExpedition)
    return { tone: "success", frame: "border-good bg-good-ground", label: "Lista para entregar" } as const;
  // With 3 of 5 lines ready and nothing missing, the badge reads "3/5 líneas".
  return { tone: "neutral", frame: "border-line bg-surface", label: `${readyLines}/${totalLines} líneas` } as const;
}
