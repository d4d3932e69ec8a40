/*
 * Shows whether the catalog is paused and offers the opposite state. A click only opens the
 * confirmation; its action calls `change` with the wanted state, and `setCatalogPaused` publishes
 * it and tells the result. The title and texts follow `store`, not the click, so they stay as they
 * were if publishing fails.
 */
import { useState } from "react";
import { QuorviButton } from "../../ui/controls/QuorviButtons";
import type { CatalogPanelProps } from "./catalogPanelProps";
import { confirmCatalogPauseToggle, setCatalogPaused } from "./catalogPause";

/** The switch that pauses the catalog and opens it again. */
export function PauseBox({ store, publication, shell }: CatalogPanelProps) {
  const [isChanging, setIsChanging] = useState(false);
  // A record without this property counts as active, as it does in `setCatalogPaused`.
  const isPaused = store.catalogPaused === true;
  const title = isPaused ? "Catálogo pausado" : "Catálogo activo";
  const change = async (paused: boolean) => {
    setIsChanging(true);
    await setCatalogPaused(paused, shell);
    // Also reached after a failed publication, because `setCatalogPaused` reports that itself
    // instead of rejecting.
    setIsChanging(false);
  };
  return (
    <section
      aria-label={title}
      className="flex flex-wrap items-center justify-between gap-3 rounded-card border border-line bg-surface p-4"
    >
      <div className="min-w-0 flex-[1_1_14rem]">
        <h2 className="font-semibold">{title}</h2>
        <p className="text-muted text-small">
          {isPaused
            ? "Los clientes están viendo el aviso de mantenimiento."
            : "Puedes ocultarlo temporalmente sin eliminar su configuración."}
        </p>
      </div>
      <QuorviButton
        isMain={isPaused}
        loading={isChanging}
        disabled={publication.isPublishing}
        onClick={() => confirmCatalogPauseToggle(shell, change)}
        className="max-sm:w-full"
      >
        {isPaused ? "Activar catálogo" : "Pausar catálogo"}
      </QuorviButton>
    </section>
  );
}
