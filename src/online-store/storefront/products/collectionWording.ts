/** Returns the text under a list's title. */
export function formatCollectionCountLabel(count: number, restaurantMode: boolean): string {
  if (!restaurantMode) return `${count} producto(s) disponibles`;
  // Only exactly one takes the singular, so an empty menu reads "0 platos y bebidas disponibles".
  return count === 1 ? "1 plato o bebida disponible" : `${count} platos y bebidas disponibles`;
}

/**
 * The keys match the props of PremiumEmptyState, so the result can be spread onto it.
 */
export const describeEmptyCollection = (restaurantMode: boolean) =>
  restaurantMode
    ? {
        title: "No hay platos ni bebidas en esta vista",
        description: "Prueba otra búsqueda o cambia los filtros del menú.",
      }
    : {
        title: "Sin productos en esta vista",
        description: "Prueba otra búsqueda o cambia los filtros de la colección.",
      };
