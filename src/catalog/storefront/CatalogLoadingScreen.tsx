import { QuorviLoadingSpinner } from "../../ui/controls/QuorviLoadingSpinner";

export function CatalogLoadingScreen() {
  return (
    <div role="status" className="flex min-h-dvh flex-col items-center justify-center gap-4 bg-[#ffffff]">
      <QuorviLoadingSpinner />
      <span className="font-semibold">Cargando catálogo</span>
    </div>
  );
}
