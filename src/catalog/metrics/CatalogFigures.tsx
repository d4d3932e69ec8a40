/*
 * Lays out the statistics of a catalog: four cards with totals, the chart of daily visits, and two
 * blocks with the sources and the products. Everything comes from one summary that has already
 * been read and sorted, so nothing here loads, sorts or keeps state. Counts and rates pass through
 * the shared number formats, and each of the two blocks has its own text for an empty list.
 */
import { ClipboardCheck, Eye, Package, ShoppingCart } from "lucide-react";
import type { ComponentType, ReactNode } from "react";
import { type CatalogAnalyticsSummary, type CatalogProductInterest, getTrafficSourceLabel } from "./catalogMetrics";
import { DailyVisits } from "./DailyVisits";
import { formatCount, formatRate } from "./numbers";

/**
 * The conversion rate is already a percentage and must not be multiplied again: 12.345 becomes
 * "12,3% de visitas". The number of started checkouts has no card and goes to the chart's heading
 * instead.
 */
export function CatalogFigures({ totals, conversionRate, days, sources, products }: CatalogAnalyticsSummary) {
  return (
    <>
      <dl className="grid grid-cols-2 gap-2 md:grid-cols-4">
        <CatalogMetricCard
          icon={Eye}
          label="Visitas"
          value={totals.visits}
          detail="Sesiones, no personas identificadas"
        />
        <CatalogMetricCard icon={Package} label="Productos vistos" value={totals.productViews} />
        <CatalogMetricCard icon={ShoppingCart} label="Al carrito" value={totals.addToCart} />
        <CatalogMetricCard
          icon={ClipboardCheck}
          label="Pedidos"
          value={totals.orders}
          detail={`${formatRate(conversionRate)} de visitas`}
        />
      </dl>
      <DailyVisits days={days} checkoutStarts={totals.checkoutStarts} />
      <div className="grid gap-4 md:grid-cols-2">
        <Sources sources={sources} />
        <Products products={products} />
      </div>
    </>
  );
}

interface CatalogMetricCardProps {
  /**
   * A component and not an element, so that the card sets the size and the class itself.
   */
  icon: ComponentType<{ size?: number; className?: string }>;
  label: string;
  value: number;
  detail?: string;
}

/**
 * The icon is renamed because JSX takes a lower-case tag for an HTML element. Without a detail,
 * the card leaves out the second line.
 */
function CatalogMetricCard({ icon: Icon, label, value, detail }: CatalogMetricCardProps) {
  return (
    <div className="min-w-0 rounded-card border border-line p-3">
      <dt className="flex items-start gap-2 text-caption text-muted uppercase">
        <Icon size={16} className="shrink-0" />
        <span className="min-w-0">{label}</span>
      </dt>
      <dd className="mt-1">
        <span className="font-semibold text-title tabular-nums">{formatCount(value)}</span>
        {detail && <span className="block text-muted text-small">{detail}</span>}
      </dd>
    </div>
  );
}

/**
 * Rows are keyed by the raw source and not by its label, because several unknown sources may share
 * the label "Otros". They are not added up: two unknown sources give two rows with that label.
 * Each source should therefore occur once in the list.
 */
function Sources({ sources }: { sources: CatalogAnalyticsSummary["sources"] }) {
  return (
    <Block title="Origen de visitas">
      {sources.length === 0 && <p className="text-muted">Aún no hay tráfico en este periodo.</p>}
      <ul className="flex flex-col divide-y divide-line">
        {sources.map(({ source, visits }) => (
          <li key={source} className="flex justify-between gap-3 py-2">
            {getTrafficSourceLabel(source)} <span className="font-semibold tabular-nums">{formatCount(visits)}</span>
          </li>
        ))}
      </ul>
    </Block>
  );
}

/**
 * The number before a name is the row's position, so it is a ranking only as long as the list
 * arrives sorted by views. A product without a name is shown as "Producto". The text for an empty
 * list is a row across both columns, which keeps the table valid and its headings visible.
 */
function Products({ products }: { products: readonly CatalogProductInterest[] }) {
  return (
    <Block title="Productos con más interés">
      <table className="w-full">
        <thead className="text-left text-muted text-small">
          <tr>
            <th className="pb-1 font-medium">Producto</th>
            <th className="pb-1 pl-3 text-right font-medium">Vistas</th>
          </tr>
        </thead>
        <tbody className="divide-y divide-line border-line border-t">
          {products.map(({ productId, productName, views, addToCart }, index) => (
            <tr key={productId}>
              <th scope="row" className="py-2 text-left font-normal">
                <p className="line-clamp-2">
                  {index + 1}. {productName || "Producto"}
                </p>
                <p className="text-muted text-small">{formatCount(addToCart)} veces agregado al carrito</p>
              </th>
              <td className="py-2 pl-3 text-right align-top font-semibold tabular-nums">{formatCount(views)}</td>
            </tr>
          ))}
          {products.length === 0 && (
            <tr>
              <td colSpan={2} className="py-2 text-muted">
                Aún no hay vistas de productos en este periodo.
              </td>
            </tr>
          )}
        </tbody>
      </table>
    </Block>
  );
}

/**
 * The title is also the section's accessible name, which makes it a region that screen readers can
 * list.
 */
function Block({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section aria-label={title} className="min-w-0 rounded-card border border-line p-4">
      <h3 className="mb-2 font-semibold">{title}</h3>
      {children}
    </section>
  );
}
