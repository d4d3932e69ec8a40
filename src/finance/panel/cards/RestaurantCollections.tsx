/*
 * Presents what a restaurant collected in a period, once as key numbers and once divided by
 * channel. Both sections take the same income and caption, and neither calculates totals or
 * averages. While income is missing, the numbers show a placeholder, and the list of channels
 * stays out altogether. Small tiles give the entries of both sections their layout.
 */
import type { ReactNode } from "react";
import { formatMoney } from "../../../core/rules/money";
import { EmptyPlace } from "../../../ui/EmptyPlace";
import { ResponsiveNumber } from "../../../ui/feedback/ResponsiveNumber";
import type { ChannelIncome } from "../restaurantIncome";
import type { ShownIncome } from "../useRestaurantIncome";
import { Amount, BeingCounted } from "./Amount";

/**
 * Built once for the module and reused on each render. It always writes one decimal, with the
 * comma of Colombian Spanish: 2 becomes "2,0" and 2.46 becomes "2,5".
 */
const itemsStyle = new Intl.NumberFormat("es-CO", { minimumFractionDigits: 1, maximumFractionDigits: 1 });

/** The number of accounts that were paid in a period, and their average. */
export function RestaurantCollections({ income, caption }: ShownIncome) {
  // The counts use ?? so that 0 is shown as a number and only a missing value gives the
  // placeholder. The average of items needs a check of income first, because formatting undefined
  // would print "NaN".
  return (
    <section aria-label="Cobros del período" className="rounded-card border border-line bg-surface p-4">
      <h2 className="font-semibold">Cobros del período</h2>
      <p className="text-muted text-small">{caption}</p>
      <dl className="mt-3 grid grid-cols-2 gap-2">
        <Tile name="Cuentas cobradas">{income?.accountCount ?? <BeingCounted />}</Tile>
        <Tile name="Ticket promedio">
          <Amount>{income?.averageTicket}</Amount>
        </Tile>
        <Tile name="Ítems / cuenta">{income ? itemsStyle.format(income.averageItems) : <BeingCounted />}</Tile>
        <Tile name="Jornadas con cobros">{income?.operationalDayCount ?? <BeingCounted />}</Tile>
      </dl>
    </section>
  );
}

/**
 * Takes a node rather than a number, since its value may be a count, formatted money or a
 * placeholder. It renders a dt and dd pair and therefore belongs inside a dl.
 */
function Tile({ name, children }: { name: string; children: ReactNode }) {
  return (
    <div className="min-w-0 rounded-control bg-surface-2 p-3">
      <dt className="text-muted text-small">{name}</dt>
      <dd>
        <ResponsiveNumber align="left" className="font-semibold text-title tabular-nums">
          {children}
        </ResponsiveNumber>
      </dd>
    </div>
  );
}

/** Divides the income into tables, counter and deliveries. */
export function IncomeByChannel({ income, caption }: ShownIncome) {
  // The lower part has three states. Without income neither condition holds, so nobody reads that
  // there are no orders while they are still being counted. An empty list of channels shows that
  // message, and otherwise each channel gets a tile. Tips are mentioned next to the total only
  // when they are above 0.
  return (
    <section aria-label="Ingresos por canal" className="rounded-card border border-line bg-surface p-4">
      <div className="flex flex-wrap items-end justify-between gap-3">
        <div className="min-w-0">
          <p className="text-caption text-muted">Lectura operativa</p>
          <h2 className="font-semibold">Ingresos por canal</h2>
          <p className="text-muted text-small">Pedidos ya cobrados durante {caption.toLowerCase()}.</p>
        </div>
        <p className="rounded-control bg-surface-2 px-3 py-2 text-muted text-small">
          Total cobrado{" "}
          <span className="block font-semibold text-ink text-title tabular-nums">
            <Amount>{income?.revenue}</Amount>
          </span>
          {income && income.tips > 0 && `y ${formatMoney(income.tips)} de propinas`}
        </p>
      </div>
      {income && income.channels.length > 0 && (
        <ul className="mt-3 grid gap-2 sm:grid-cols-2 xl:grid-cols-4">
          {income.channels.map((channel) => (
            <ChannelTile key={channel.channel} {...channel} />
          ))}
        </ul>
      )}
      {income?.channels.length === 0 && <EmptyPlace text="Aún no hay pedidos cobrados en este período." />}
    </section>
  );
}

/**
 * Receives the fields of one channel spread as props. The count appears twice, as a bare number
 * beside the label and in a sentence below the revenue.
 */
function ChannelTile({ label, count, revenue }: ChannelIncome) {
  // Only a count of exactly 1 takes the singular, "1 cuenta cobrada"; 0 and 2 both take the
  // plural, as Spanish requires.
  return (
    <li className="min-w-0 rounded-control border border-line p-3">
      <p className="flex justify-between gap-2 font-medium">
        {label} <span className="tabular-nums">{count}</span>
      </p>
      <ResponsiveNumber align="left" className="font-semibold text-title tabular-nums">
        {formatMoney(revenue)}
      </ResponsiveNumber>
      <p className="text-muted text-small">{count === 1 ? "1 cuenta cobrada" : `${count} cuentas cobradas`}</p>
    </li>
  );
}
