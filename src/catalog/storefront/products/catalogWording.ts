/** Returns a text such as "12 productos", or "12 platos y bebidas" for a restaurant. */
export function formatCatalogItemCount(count: number, restaurantMode = false): string {
  const [one, several] = restaurantMode ? ["plato o bebida", "platos y bebidas"] : ["producto", "productos"];
  return `${count} ${count === 1 ? one : several}`;
}
