const quantityStyle = new Intl.NumberFormat("es-CO", { maximumFractionDigits: 3 });

/** Sums of weights can end a hair below 0, which isn't "-0". */
export function formatMovementQuantity(quantity: number): string {
  return quantityStyle.format(Number(quantity.toFixed(3)) + 0);
}
