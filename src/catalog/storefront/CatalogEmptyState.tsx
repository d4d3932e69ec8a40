/*
 * Draws a notice with an icon where a catalog has nothing to list. `restaurantMode` picks one of
 * two constant sets of icon and texts, and both go through the same markup.
 */
import { Package, Soup } from "lucide-react";

const STORE = {
  icon: Package,
  notice: "No hay productos publicados todavia.",
  hint: "Vuelve pronto o contacta a la tienda por WhatsApp.",
};

const RESTAURANT = {
  icon: Soup,
  notice: "Aún no hay platos ni bebidas publicados.",
  hint: "Vuelve pronto o consulta directamente al restaurante.",
};

/** Shown in place of the products, also inside the columns of their grid. */
export function CatalogEmptyState({ restaurantMode = false }: { restaurantMode?: boolean }) {
  // The icon gets a capital letter because JSX reads lowercase tags as HTML elements.
  const { icon: Icon, notice, hint } = restaurantMode ? RESTAURANT : STORE;
  return (
    <div className="col-span-full flex flex-col items-center gap-1 rounded-card border border-line bg-surface px-4 py-12 text-center">
      <Icon size={48} strokeWidth={1.3} aria-hidden className="mb-2 text-muted" />
      <p className="font-semibold">{notice}</p>
      <p className="text-muted">{hint}</p>
    </div>
  );
}
