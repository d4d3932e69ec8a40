import type { MouseEvent } from "react";
import { flushSync } from "react-dom";
import { toFields } from "../../../core/rules/cloudValues";
import { hasSameContent } from "../../../core/rules/fingerprint";
import { isDesignDraft, readPublicDesign } from "../../../core/rules/publicDesign";
import { isCatalogBlocked } from "../../../core/rules/storeStatus";
import { toTimestampMs } from "../../../core/rules/timestamps";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import type { CatalogBlockProps } from "../catalogBlock";
import { switchCatalog } from "../switchCatalog";

type DesignStepsProps = Pick<CatalogBlockProps, "values" | "change" | "store" | "restaurantMode" | "onOpenCatalog">;

/** Shows what is left to do before a design is saved, and before buyers see it. */
export function DesignSteps({ values, change, store, restaurantMode, onOpenCatalog }: DesignStepsProps) {
  const { premiumStoreConfig, catalogEnabled } = values;
  const isSaved = hasSameContent(premiumStoreConfig, toFields(store.premiumStoreConfig));
  const isDraft = isDesignDraft(premiumStoreConfig);
  const isUnpublished = getPublishedAt(premiumStoreConfig) > (toTimestampMs(store.catalogPublishedAt) ?? 0);
  // A design that was only saved as a draft doesn't reach buyers, whatever else waits to be published.
  const isPublication = isUnpublished && (isSaved || !isDraft);
  if (isSaved && !isPublication && !isDraft) return null;
  const lacksCatalog = isPublication && !catalogEnabled;
  const isReady = isSaved && store.catalogEnabled === true;
  /**
   * An open catalog has additional settings, which appear above these steps. So the page scrolls to keep the steps
   * visible.
   */
  const openCatalog = ({ currentTarget }: MouseEvent) => {
    const steps = currentTarget.parentElement;
    flushSync(() => change(switchCatalog(true, values, restaurantMode)));
    showWhole(steps);
  };
  return (
    <div
      ref={showWhole}
      role="status"
      className="flex flex-col gap-2 rounded-control bg-warn-ground px-3 py-2 text-warn"
    >
      <p className="font-semibold">
        {isSaved ? "Tu diseño aún no llega a los compradores" : "Tu diseño aún no está guardado"}
      </p>
      <ol className="list-inside list-decimal">
        {lacksCatalog && <li>Activa el catálogo público: la tienda se publica con él.</li>}
        {!isReady && <li>Pulsa «Guardar cambios».</li>}
        {isDraft && !isPublication && <li>Para que lo vean, abre el diseño y pulsa «Publicar».</li>}
        {isPublication && <li>Publica el catálogo.</li>}
      </ol>
      {!isPublication && <p>Es un borrador: los compradores siguen viendo lo último que publicaste.</p>}
      {lacksCatalog && !isCatalogBlocked(values) && (
        <QuorviSecondaryButton onClick={openCatalog}>Activar el catálogo</QuorviSecondaryButton>
      )}
      {isReady && isPublication && !lacksCatalog && (
        <QuorviSecondaryButton onClick={onOpenCatalog}>Ir al catálogo</QuorviSecondaryButton>
      )}
    </div>
  );
}

/** Scrolls to the steps. They appear when the designer closes, and may be below the screen's edge. */
const showWhole = (box: HTMLElement | null) => box?.scrollIntoView({ block: "nearest" });

/** Returns when the owner last pressed "Publicar" in the designer. */
function getPublishedAt(config: CatalogBlockProps["values"]["premiumStoreConfig"]): number {
  const { publish } = toFields(readPublicDesign(config).builder);
  return toTimestampMs(toFields(publish).publishedAt) ?? 0;
}
