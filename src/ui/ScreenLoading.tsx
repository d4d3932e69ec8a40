import { QuorviLoadingSpinner } from "./controls/QuorviLoadingSpinner";

/** Stands where a screen will be once its code is there. */
export function ScreenLoading({ label, description }: { label: string; description?: string }) {
  return (
    <div
      role="status"
      className="flex h-full min-h-48 flex-col items-center justify-center gap-3 p-8 text-center text-muted"
    >
      <QuorviLoadingSpinner size={36} />
      <p className={description ? "font-semibold text-ink" : ""}>{label}</p>
      {description && <p>{description}</p>}
    </div>
  );
}

/** Stands in place of a part of a screen while its code is loaded. */
export function RestaurantModuleLoading() {
  return (
    <div role="status" className="rounded-card border border-line bg-surface p-4 text-muted">
      Cargando módulo de restaurante…
    </div>
  );
}
