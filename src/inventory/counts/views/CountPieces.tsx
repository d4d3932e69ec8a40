/*
 * Supplies the small displays for items of a count: picture, status, difference, kind and totals.
 * They keep no state and draw only from the row values and texts they are given.
 */
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { InventoryMediaImage } from "../../media/InventoryMediaImage";
import type { InventoryVerificationRow, InventoryVerificationSummary } from "../countRows";
import type { VerificationStatus } from "../countSession";
import { type CountTexts, formatDifference, formatStock } from "../countTexts";

/** The picture of an item in the count. */
export function CountThumbnail({ row }: { row: InventoryVerificationRow }) {
  return <InventoryMediaImage product={row.product} iconSize={24} className="size-12 shrink-0" />;
}

export function CountStatusBadge({ status, texts }: { status: VerificationStatus; texts: CountTexts }) {
  // Pending is settled first, so whatever is neither pending nor correct shows as a difference.
  if (status === "pending") return <QuorviStatusBadge label="Pendiente" />;
  return status === "correct" ? (
    <QuorviStatusBadge tone="success" label={texts.correctStatus} />
  ) : (
    <QuorviStatusBadge tone="warning" label="Diferencia" />
  );
}

export function SignedDifference({ difference }: { difference: number }) {
  // More units than registered are green and fewer are red: 22 counted of 20 gives 2, 9 of 10
  // gives -1. Zero stays muted.
  const colour = difference > 0 ? "text-good" : difference < 0 ? "text-bad" : "text-muted";
  return <span className={`font-semibold tabular-nums ${colour}`}>{formatDifference(difference)}</span>;
}

interface CountedKind {
  itemType: string;
  productKind: string;
}

export function getKindLabel({ itemType, productKind }: CountedKind, texts: CountTexts): string {
  const kinds = [itemType, productKind];
  // Either field can name the kind. Component is asked first and wins if the two fields disagree.
  if (kinds.includes("component")) return texts.componentType;
  return kinds.includes("derived_product") ? texts.derivedType : texts.productType;
}

/** Names the kind of an item. For a component, its group is added. */
export function describeKind(item: CountedKind & { sourceGroupName: string }, texts: CountTexts): string {
  // Uses the same test as getKindLabel, so a group follows only the component label. An empty
  // group name is filtered out, which avoids a trailing dash.
  const isComponent = [item.itemType, item.productKind].includes("component");
  return [getKindLabel(item, texts), isComponent && item.sourceGroupName].filter(Boolean).join(" - ");
}

type StatCounts = Pick<
  InventoryVerificationSummary,
  "totalProducts" | "countedProducts" | "correctCount" | "discrepancyCount" | "pendingCount"
>;

export function StatsTiles({ counts, texts }: { counts: StatCounts; texts: CountTexts }) {
  const { totalProducts, countedProducts, correctCount, discrepancyCount, pendingCount } = counts;
  // The figures are matched to texts.statsLabels by position, so both must keep the same order. A
  // label without a figure shows 0.
  const figures = [totalProducts, countedProducts, correctCount, discrepancyCount, pendingCount];
  // The markup has each label before its figure, as a description list needs, and the reversed
  // column draws the figure on top.
  return (
    <dl className="flex shrink-0 flex-wrap justify-around gap-x-1 rounded-card border border-line bg-surface px-1 py-2 text-center">
      {texts.statsLabels.map((label, place) => (
        <div key={label} className="flex flex-col-reverse">
          <dt className="text-caption text-muted">{label}</dt>
          <dd className="font-semibold text-title tabular-nums">{formatStock(figures[place] ?? 0)}</dd>
        </div>
      ))}
    </dl>
  );
}
