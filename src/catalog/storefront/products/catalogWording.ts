/** "12 productos", or what a restaurant serves. */
export function formatCatalogItemCount(count: number, restaurantMode = false): string {
  const [one, several] = restaurantMode ? ["plato o bebida", "platos y bebidas"] : ["producto", "productos"];
  return `${count} ${count === 1 ? one : several}`;
}
