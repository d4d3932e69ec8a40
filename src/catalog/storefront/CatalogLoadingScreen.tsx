/*
 * Fills the screen while a page is loading, and announces its text to screen readers through the
 * role "status". `isOnlineStore` chooses between a spinner with a line about the catalog and a
 * fuller screen that speaks of the store instead.
 */
import { QuorviLoadingSpinner } from "../../ui/controls/QuorviLoadingSpinner";

/** Designed pages announce themselves: their buyers don't know of a catalog. */
export function CatalogLoadingScreen({ isOnlineStore = false }: { isOnlineStore?: boolean }) {
  if (isOnlineStore) return <OnlineStoreLoading />;
  return (
    <div role="status" className="flex min-h-dvh flex-col items-center justify-center gap-4 bg-[#ffffff]">
      <QuorviLoadingSpinner />
      <span className="font-semibold">Cargando catálogo</span>
    </div>
  );
}

function OnlineStoreLoading() {
  // Background and letters have fixed colours, so they don't depend on the theme colours around
  // them. The pulse runs only where the buyer hasn't asked for reduced motion, and `aria-hidden`
  // keeps it and the progress track out of the announcement.
  return (
    <div
      role="status"
      data-premium-store-loading="true"
      className="flex min-h-dvh flex-col items-center justify-center gap-2 bg-[#ffffff] p-6 text-center text-[#111827]"
    >
      <span className="relative mb-2 grid size-16 place-items-center overflow-hidden rounded-sheet bg-[#000000] font-bold text-amount text-[#ffffff]">
        Q
        <span className="absolute inset-0 bg-[#ffffff]/15 motion-safe:animate-pulse" aria-hidden />
      </span>
      <span className="text-[#4b5563] text-caption uppercase tracking-wide">Tienda premium</span>
      <span className="font-semibold text-title">Preparando experiencia</span>
      <span className="text-[#4b5563] text-small">La tienda abre en un momento.</span>
      <span className="quorvi-startup-shell__track mt-2" aria-hidden>
        <span className="quorvi-startup-shell__progress" />
      </span>
    </div>
  );
}
