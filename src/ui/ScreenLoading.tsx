import { QuorviLoadingSpinner } from "./controls/QuorviLoadingSpinner";

/** Stands where a screen will be once its code is there. */
export function ScreenLoading({ label }: { label: string }) {
  return (
    <div role="status" className="flex h-full min-h-48 flex-col items-center justify-center gap-3 p-8 text-muted">
      <QuorviLoadingSpinner size={36} />
      {label}
    </div>
  );
}

/** The same for a part of a screen. */
export function RestaurantModuleLoading() {
  return (
    <div role="status" className="rounded-card border border-line bg-surface p-4 text-muted">
      Cargando módulo de restaurante…
    </div>
  );
}
