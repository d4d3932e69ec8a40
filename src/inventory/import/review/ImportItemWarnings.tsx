/*
 * Turns the open questions about one found product into a list of titled warnings, or into nothing
 * when there are none. The component asks `listWarnings` for pairs of title and detail and renders
 * each pair as one row. Which pairs appear depends on the item, while part of the wording comes
 * from the `texts` that the caller passes in.
 */
import { TriangleAlert } from "lucide-react";
import { isIncomplete } from "../catalogImport";
import type { CatalogImportReviewItem } from "../importResult";
import { type CatalogImportTexts, formatImportPrice } from "../importTexts";

interface ImportItemWarningsProps {
  item: CatalogImportReviewItem;
  texts: CatalogImportTexts;
}

/** Lists what somebody should check before the product is saved. */
export function ImportItemWarnings({ item, texts }: ImportItemWarningsProps) {
  const warnings = listWarnings(item, texts);
  if (warnings.length === 0) return null;
  return (
    <ul className="flex flex-col gap-2 rounded-control bg-warn-ground px-3 py-2 text-small">
      {warnings.map(([title, detail]) => (
        <li key={title} className="flex gap-2">
          <TriangleAlert size={16} aria-hidden className="mt-0.5 shrink-0 text-warn" />
          <p className="wrap-anywhere min-w-0">
            <strong className="font-semibold text-warn">{title}.</strong> {detail}
          </p>
        </li>
      ))}
    </ul>
  );
}

/**
 * The title doubles as the React key of its row, so two warnings in one list must not share a
 * title.
 */
type Warning = readonly [title: string, detail: string];

const UNPRICED: Warning = [
  "Sin precio",
  "La fuente no lo muestra, y Quorvi lo dejó sin seleccionar. Escríbelo aquí para incluirlo.",
];

function listWarnings(item: CatalogImportReviewItem, texts: CatalogImportTexts): Warning[] {
  const { priceConflicts = [], categoryConflicts = [], variantConflicts = [] } = item;
  const prices = priceConflicts.map(formatImportPrice).join(" y ");
  // An add-on counts as unpriced unless `priceConfirmed` is exactly true, so a missing flag leads
  // to a warning too.
  const unpriced = item.addons.filter(({ priceConfirmed }) => priceConfirmed !== true).map(({ name }) => name);
  // The order here is the order on screen. A check that doesn't apply leaves `false`, which the
  // filter below removes.
  const warnings: (Warning | false)[] = [
    isIncomplete(item) && (item.name ? UNPRICED : ["Sin nombre", texts.incompleteWarningDetail]),
    Boolean(item.duplicateProductId) && [texts.duplicateWarningTitle, texts.duplicateWarningDetail(item)],
    priceConflicts.length > 0 && ["Precios distintos en la fuente", texts.priceWarningDetail(prices)],
    categoryConflicts.length > 0 && [
      "Categorias distintas en la fuente",
      texts.categoryWarningDetail(categoryConflicts.join(", ")),
    ],
    variantConflicts.length > 0 && [
      texts.variantsWarningTitle,
      texts.variantsWarningDetail(variantConflicts.join(", ")),
    ],
    unpriced.length > 0 && [texts.addonsWarningTitle, texts.addonsWarningDetail(unpriced.join(", "))],
  ];
  const shown = warnings.filter((warning) => warning !== false);
  // The general notice is a fallback: an item with `requiresReview` and a price conflict shows the
  // conflict and not this notice.
  if (shown.length > 0 || !item.requiresReview) return shown;
  return [["Informacion util pendiente de confirmar", texts.reviewWarningDetail]];
}
