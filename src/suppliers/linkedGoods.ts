import { toFields } from "../core/rules/cloudValues";
import { asArray } from "../core/rules/text";
import { layChanges } from "../store-settings/layChanges";

/**
 * Joins the goods that somebody links to a supplier with those that others have linked since. Nothing is joined where it
 * isn't known which ones there were before, as in changes that wait since an earlier version.
 */
export function joinLinkedGoods<Changes extends object>(changes: Changes, origin: object, current: object): Changes {
  const { productIdsBefore } = toFields(origin);
  const chosen = toFields(changes).productIds;
  if (!chosen || !productIdsBefore) return changes;
  const list = (productIds: unknown) => ({ productIds: asArray(productIds) });
  return { ...changes, ...layChanges(list(chosen), list(productIdsBefore), list(toFields(current).productIds)) };
}
