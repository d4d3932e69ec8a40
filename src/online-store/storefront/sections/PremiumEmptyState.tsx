/*
 * Draws a centred box with an icon, a title and a description, whose default texts speak of a
 * whole store without products, so a list that is empty because of a search needs its own.
 */
import { Store } from "lucide-react";

interface PremiumEmptyStateProps {
  /**
   * The default replaces only a missing title; an empty string is kept.
   */
  title?: string;
  description?: string;
}

/** Shown in place of a list that has no products. */
export function PremiumEmptyState({
  title = "Tienda sin productos visibles",
  description = "Cuando la tienda publique productos activos, apareceran aqui con una experiencia premium.",
}: PremiumEmptyStateProps) {
  return (
    <div className="mx-auto flex max-w-lg flex-col items-center rounded-[max(12px,var(--premium-radius))] border border-current/30 border-dashed px-6 py-12 text-center">
      <span className="grid size-14 place-items-center rounded-[max(8px,var(--premium-radius))] bg-current/8">
        <Store size={26} strokeWidth={1.7} aria-hidden />
      </span>
      <h2 className="mt-5 font-semibold text-title">{title}</h2>
      <p className="mt-2 text-current/80">{description}</p>
    </div>
  );
}
