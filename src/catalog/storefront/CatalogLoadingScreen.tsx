import { QuorviLoadingSpinner } from "../../ui/controls/QuorviLoadingSpinner";

/** Until a store's catalog is there, or its designed pages. */
export function CatalogLoadingScreen({ isOnlineStore = false }: { isOnlineStore?: boolean }) {
  return (
    <div role="status" className="flex min-h-dvh flex-col items-center justify-center gap-4 bg-[#ffffff]">
      {isOnlineStore ? (
        <StorePreparation />
      ) : (
        <>
          <QuorviLoadingSpinner />
          <span className="font-semibold">Cargando catálogo</span>
        </>
      )}
    </div>
  );
}

function StorePreparation() {
  return (
    <div data-premium-store-loading="true" className="flex max-w-72 flex-col items-center gap-2 p-4 text-center">
      <span
        aria-hidden
        className="mb-2 grid size-14 place-items-center rounded-sheet bg-black font-bold text-title text-white motion-safe:animate-pulse"
      >
        Q
      </span>
      <span className="text-caption text-muted uppercase tracking-widest">Tienda premium</span>
      <span className="font-semibold text-title">Preparando experiencia</span>
      <span className="text-muted text-small">Cargando el sitio desde snapshot JSON optimizado.</span>
      <progress aria-hidden className="h-1 w-full accent-black" />
    </div>
  );
}
