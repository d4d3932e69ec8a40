import { asArray } from "../../core/rules/text";

/** Units that a sold line could take from nowhere, or give back to nowhere: their place is gone, or held too few. */
export interface MissingUnits {
  /** The product, or the group of the component. */
  productId: string;
  componentId?: string;
  /** For people. */
  name: string;
  quantity: number;
}

/**
 * A sale is paid before the cloud hears of it, and counts there also when its goods were deleted meanwhile. The line then
 * says what it never took, so that a void doesn't return it.
 */
export interface StoredLine {
  untakenStock?: MissingUnits[];
}

/** From the product itself, or from one of its components. */
export function countUntaken(
  { untakenStock = [] }: StoredLine,
  component?: Pick<Required<MissingUnits>, "productId" | "componentId">,
): number {
  return untakenStock
    .filter(({ productId, componentId }) =>
      component ? productId === component.productId && componentId === component.componentId : !componentId,
    )
    .reduce((total, { quantity }) => total + quantity, 0);
}

export function listUntakenStock(lines: unknown): MissingUnits[] {
  return (asArray(lines) as StoredLine[]).flatMap(({ untakenStock }) => untakenStock ?? []);
}
