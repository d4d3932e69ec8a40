import type { MercadoLibreListing, MercadoLibreMappingRow } from "../../../core/backend/mercadoLibreRecords";
import { slugify } from "../../../core/rules/text";
import type { ProductLinkRow } from "./linkRows";
import type { ListingLinkTarget } from "./linkTargets";

/** Which target each row has, by their keys. */
export type Assignment = ReadonlyMap<string, string>;

type Fit = (row: ProductLinkRow, target: ListingLinkTarget) => boolean;

/** From the surest to the least sure. */
const FITS: Fit[] = [
  ({ sku }, { skus }) => slugify(sku) !== "" && skus.some((other) => slugify(other) === slugify(sku)),
  ({ label }, { name }) => slugify(label) !== "" && slugify(name) === slugify(label),
  // As whole words: the "s" of "camiseta" is no size.
  ({ label }, { name }) => slugify(label) !== "" && `-${slugify(name)}-`.includes(`-${slugify(label)}-`),
];

/**
 * Spares people what is plain. Each round looks at all rows, and what they hold already comes first. Where two targets fit, or
 * two rows want the same one, nobody but the shop knows: they stay empty.
 */
export function assignTargets(
  rows: readonly ProductLinkRow[],
  targets: readonly ListingLinkTarget[],
  held: Assignment,
): Assignment {
  const assignment = new Map<string, string>();
  const free = new Map(targets.map((target) => [target.key, target]));
  const assign = (rowKey: string, targetKey: string | undefined) => {
    if (targetKey && free.delete(targetKey)) assignment.set(rowKey, targetKey);
  };
  for (const { key } of rows) assign(key, held.get(key));
  for (const fits of FITS) {
    const wishes = rows
      .filter(({ key }) => !assignment.has(key))
      .map((row) => ({ row, wanted: [...free.values()].filter((target) => fits(row, target)) }))
      .flatMap(({ row, wanted }) => (wanted.length === 1 ? wanted.map(({ key }) => [row.key, key] as const) : []));
    for (const [rowKey, targetKey] of wishes) {
      if (wishes.filter(([, other]) => other === targetKey).length === 1) assign(rowKey, targetKey);
    }
  }
  const [row, target] = [rows[0], targets[0]];
  if (rows.length === 1 && targets.length === 1 && row && target) assign(row.key, target.key);
  return assignment;
}

/** A target that another row has changes places with what this row had. */
export function chooseTarget(assignment: Assignment, rowKey: string, targetKey: string): Assignment {
  const changed = new Map(assignment);
  const before = assignment.get(rowKey);
  for (const [otherKey, other] of assignment) {
    if (other !== targetKey) continue;
    if (before) changed.set(otherKey, before);
    else changed.delete(otherKey);
  }
  return changed.set(rowKey, targetKey);
}

/** Undefined until every row has a target of its own, and every variation of the listing a row. */
export function listMappingRows(
  listing: MercadoLibreListing,
  rows: readonly ProductLinkRow[],
  targets: readonly ListingLinkTarget[],
  assignment: Assignment,
): MercadoLibreMappingRow[] | undefined {
  const mappingRows = rows.flatMap(({ key, quorviVariantId }) => {
    const target = targets.find((each) => each.key === assignment.get(key));
    return target ? [{ quorviVariantId, itemId: target.itemId, variationId: target.variationId }] : [];
  });
  const places = new Set(mappingRows.map(({ itemId, variationId }) => `${itemId}:${variationId}`));
  const isWhole =
    rows.length > 0 &&
    places.size === rows.length &&
    listing.variations.every(({ id }) => places.has(`${listing.id}:${id}`));
  return isWhole ? mappingRows : undefined;
}
