import { toAmount } from "../../core/rules/recordAmounts";
import { asArray } from "../../core/rules/text";
import type { ServedUnits } from "../model/productRecord";

/** Units that a sold line could take from nowhere, or give back to nowhere: their place is gone, or held too few. */
export interface MissingUnits {
  /** The product, or the group of the component. */
  productId: string;
  componentId?: string;
  /** The name, for people to read. */
  name: string;
  quantity: number;
}

/** What a line never took doesn't come back when its sale is changed or voided. */
export interface StoredLine {
  /** Units that were still to be made when it was sold. */
  backorderQuantity?: number;
  /** What it was served with, such as a combo's drinks. Earlier lines took nothing of that. */
  servedUnits?: ServedUnits[];
  /**
   * Units that the cloud didn't have any more: a sale is paid before the cloud hears of it, and counts there also when its
   * goods were deleted meanwhile.
   */
  untakenStock?: MissingUnits[];
}

/** How many units the line couldn't take from the product itself or, if one is given, from this component. */
export function countUntaken(
  { untakenStock = [], backorderQuantity }: StoredLine,
  component?: Pick<Required<MissingUnits>, "productId" | "componentId">,
): number {
  // What has to be made first still takes its components from the stock.
  const toBeMade = component ? 0 : toAmount(backorderQuantity);
  return untakenStock
    .filter(({ productId, componentId }) =>
      component ? productId === component.productId && componentId === component.componentId : !componentId,
    )
    .reduce((total, { quantity }) => total + quantity, toBeMade);
}

export function listUntakenStock(lines: unknown): MissingUnits[] {
  return (asArray(lines) as StoredLine[]).flatMap(({ untakenStock }) => untakenStock ?? []);
}
