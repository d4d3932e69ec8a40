/*
 * Draws one product's trend as a card, from figures that arrive already calculated. They are
 * turned into pairs of label and formatted text first, and the pairs are then drawn as one list,
 * so a new figure only needs another pair.
 */
import { formatMoney } from "../../core/rules/money";
import { firstText } from "../../core/rules/text";
import { WholeText } from "../../ui/feedback/WholeText";
import { InventoryMediaImage } from "../media/InventoryMediaImage";
import type { ProductTrend } from "./productTrends";
import type { TrendTexts } from "./trendTexts";

interface ProductTrendCardProps {
  trend: ProductTrend;
  texts: TrendTexts;
  /** True if the period has several months. */
  hasAverages: boolean;
}

/**
 * Writes numbers the Colombian way, with at most three decimals, so 1.5 kilos read "1,5". One
 * formatter serves all cards, since creating it is much dearer than using it.
 */
const units = new Intl.NumberFormat("es-CO", { maximumFractionDigits: 3 });

export function ProductTrendCard({ trend, texts, hasAverages }: ProductTrendCardProps) {
  // The label is also the React key of its row, so no two figures of a card may have the same
  // label. The margin is already a percentage and only gets its sign.
  const figures: [label: string, value: string][] = [
    [texts.soldUnits, units.format(trend.soldUnits)],
    [texts.salesCount, units.format(trend.salesCount)],
    [texts.revenue, formatMoney(trend.revenue)],
    [texts.profit, formatMoney(trend.profit)],
    ["Margen", `${trend.margin}%`],
    [texts.stockCapital, formatMoney(trend.stockCapital)],
  ];
  // Within a single month an average per month would only repeat the total.
  if (hasAverages) {
    figures.push(
      [texts.averageMonthlySales, formatMoney(trend.averageMonthlySales)],
      [texts.averageMonthlyProfit, formatMoney(trend.averageMonthlyProfit)],
    );
  }
  // The same name labels the article, the picture and the heading, so a product without a name
  // still has something to be found by.
  const name = firstText(trend.product.name, texts.unnamed);
  return (
    <article aria-label={name} className="flex flex-col gap-3 rounded-card border border-line bg-surface p-3">
      <header className="flex items-center gap-3">
        <InventoryMediaImage product={trend.product} mode="thumbnail" loading="lazy" alt={name} className="size-14" />
        <div className="min-w-0">
          <h2 className="truncate font-semibold">{name}</h2>
          <p className="text-muted text-small">
            {texts.rotation}: {trend.rotationScore} · {trend.advice}
          </p>
        </div>
      </header>
      <dl className="grid grid-cols-2 gap-x-4 gap-y-2 rounded-control bg-surface-2 p-3">
        {figures.map(([label, value]) => (
          <div key={label} className="min-w-0">
            <dt className="truncate text-muted text-small">{label}</dt>
            <dd className="@container font-semibold tabular-nums">
              <WholeText text={value} />
            </dd>
          </div>
        ))}
      </dl>
    </article>
  );
}
