import type { MercadoLibreListing, MercadoLibreMappingRow } from "../../../core/backend/mercadoLibreRecords";
import { slugify } from "../../../core/rules/text";
import type { ProductLinkRow } from "./linkRows";
import type { ListingLinkTarget } from "./linkTargets";

/** The key of each row's target, by the row's key. */
export type Assignment = ReadonlyMap<string, string>;

/** What is being linked: a listing with a product. */
export interface LinkedPair {
  listingId: string;
  productName: string;
}

type Fit = (row: ProductLinkRow, target: ListingLinkTarget, pair: LinkedPair) => boolean;

/** The rules by which a target can match a row, from the most to the least reliable. */
const FITS: Fit[] = [
  ({ sku }, { skus }) => slugify(sku) !== "" && skus.some((other) => slugify(other) === slugify(sku)),
  ({ label }, target, pair) => isOfProduct(target, pair) && slugify(target.name) === slugify(label),
  ({ label }, target, pair) => isOfProduct(target, pair) && holdsWords(target.name, label),
];

/** Only whole words count, because the "s" in "camiseta" isn't a size. */
const holdsWords = (text: string, words: string): boolean =>
  slugify(words) !== "" && `-${slugify(text)}-`.includes(`-${slugify(words)}-`);

/** Other listings may be of anything: a black cap isn't the black T-shirt. */
const isOfProduct = ({ itemId, name }: ListingLinkTarget, { listingId, productName }: LinkedPair): boolean =>
  itemId === listingId || holdsWords(name, productName);

/**
 * Finds the obvious pairs, so that nobody has to choose them by hand. Existing pairs are kept, and then each rule is
 * applied to all rows. If two targets match a row, or two rows match the same target, the row stays empty, because only
 * the shop knows the right one.
 */
export function assignTargets(
  rows: readonly ProductLinkRow[],
  targets: readonly ListingLinkTarget[],
  held: Assignment,
  pair: LinkedPair,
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
      .map((row) => ({ row, wanted: [...free.values()].filter((target) => fits(row, target, pair)) }))
      .flatMap(({ row, wanted }) => (wanted.length === 1 ? wanted.map(({ key }) => [row.key, key] as const) : []));
    for (const [rowKey, targetKey] of wishes) {
      if (wishes.filter(([, other]) => other === targetKey).length === 1) assign(rowKey, targetKey);
    }
  }
  const [row, target] = [rows[0], targets[0]];
  if (rows.length === 1 && targets.length === 1 && row && target) assign(row.key, target.key);
  return assignment;
}

/** Gives a target to a row. If another row has it already, the two rows swap their targets. */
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

/**
 * Returns the pairs to save. Returns undefined until every row has its own target, and every variation of the listing
 * is used.
 */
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
