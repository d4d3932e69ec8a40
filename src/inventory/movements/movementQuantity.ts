const quantityStyle = new Intl.NumberFormat("es-CO", { maximumFractionDigits: 3 });

/** Sums of weights can end slightly below 0. Adding 0 prevents the text "-0". */
export function formatMovementQuantity(quantity: number): string {
  return quantityStyle.format(Number(quantity.toFixed(3)) + 0);
}
