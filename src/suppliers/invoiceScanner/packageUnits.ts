/** What people have answered on how many of the store's units a supplier's package brings. */
export interface PackageAnswer {
  /** 1 for goods that don't come in packages. */
  unitsPerPackage?: number;
  /** What the supplier asked for the package then. */
  packagePrice?: number;
}

/**
 * Returns how many units a line at this price brings, by what was answered before. Suppliers sell boxes and single units
 * under the same name, so it is whichever of the two has cost about as much. Free goods come like those that are paid.
 */
export function recallPackageUnits({ unitsPerPackage = 1, packagePrice = 0 }: PackageAnswer, price: number): number {
  const isSingleUnit = price > 0 && price * Math.sqrt(unitsPerPackage) < packagePrice;
  return isSingleUnit ? 1 : unitsPerPackage;
}
