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

/** What is still to be done before a design is safe, and before buyers see it. */
export function DesignSteps({ values, change, store, restaurantMode, onOpenCatalog }: DesignStepsProps) {
  const { premiumStoreConfig, catalogEnabled } = values;
  const isSaved = hasSameContent(premiumStoreConfig, toFields(store.premiumStoreConfig));
  const isDraft = isDesignDraft(premiumStoreConfig);
  const isUnpublished = getPublishedAt(premiumStoreConfig) > (toTimestampMs(store.catalogPublishedAt) ?? 0);
  // What somebody only saved gets to no buyer, whatever else waits to be published.
  const isPublication = isUnpublished && (isSaved || !isDraft);
  if (isSaved && !isPublication && !isDraft) return null;
  const lacksCatalog = isPublication && !catalogEnabled;
  const isReady = isSaved && store.catalogEnabled === true;
  /** An open catalog has settings of its own, which come above these steps. */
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

/** It comes when the designer closes, and what is asked for may lie below the screen's edge. */
const showWhole = (box: HTMLElement | null) => box?.scrollIntoView({ block: "nearest" });

/** When its owner last pressed "Publicar" in the designer. */
function getPublishedAt(config: CatalogBlockProps["values"]["premiumStoreConfig"]): number {
  const { publish } = toFields(readPublicDesign(config).builder);
  return toTimestampMs(toFields(publish).publishedAt) ?? 0;
}
