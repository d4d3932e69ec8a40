import { isValidDocumentId, toCompactKey } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import { isComponentGroupItem } from "../model/itemKinds";
import type { InventoryProduct } from "../model/productRecord";
import { findProductById, indexByKeys } from "./findProduct";

/** Whatever lines, recipes and saved carts have kept of a record: ids, document paths, names. */
interface InventoryReference {
  productId?: string;
  inventoryId?: string;
  productRef?: string;
  baseProductId?: string;
  id?: string;
  product?: { id?: string };
  componentGroupId?: string;
  groupId?: string;
  componentGroup?: boolean | { id?: string };
  componentGroupNameSnapshot?: string;
  componentGroupName?: string;
  groupName?: string;
  name?: string;
  productName?: string;
  componentName?: string;
  componentGroupIds?: readonly string[];
}

export interface InventoryReferenceResolution {
  product?: InventoryProduct;
  productId: string;
  source: "id" | "loose-id" | "name" | "invalid-reference" | "unresolved";
  /** The reference as it was asked for. */
  requestedId: string;
  /** References that can't be a document's id; missing if the record was found. */
  invalidCandidates?: string[];
}

export type PreferredType = "any" | "product" | "componentGroup";

/** Old groups lack the mark, but not their components. */
export function isComponentGroupRecord(record: InventoryProduct): boolean {
  return isComponentGroupItem(record) || Boolean(record.componentItems?.length);
}

export function readId(record: unknown): string {
  return typeof record === "object" && record !== null && "id" in record ? toText(record.id).trim() : "";
}

/** A document path also stands for the id that it ends with. */
function collectReferenceCandidates(reference: string | number | InventoryReference): string[] {
  const values =
    typeof reference === "object"
      ? [
          reference.productId,
          reference.inventoryId,
          reference.productRef,
          reference.baseProductId,
          reference.id,
          reference.product?.id,
          reference.componentGroupId,
          reference.groupId,
          readId(reference.componentGroup),
          reference.componentGroupNameSnapshot,
          reference.componentGroupName,
          reference.groupName,
          reference.name,
          reference.productName,
          reference.componentName,
          ...(reference.componentGroupIds ?? []),
        ]
      : [reference];
  const candidates = values.flatMap((value) => {
    const text = toText(value).trim();
    return text.includes("/") ? [text, text.split("/").findLast(Boolean) ?? ""] : [text];
  });
  return [...new Set(candidates.filter(Boolean))];
}

const indexByAnyId = indexByKeys((record) => listIds(record));
const indexByLooseId = indexByKeys((record) => listIds(record).map(toCompactKey));
const indexByAnyName = indexByKeys((record) => listNames(record).map(toCompactKey));

/** Records from older versions name themselves, and their group, in several fields. */
function listIds(record: InventoryProduct & { productId?: string }): string[] {
  return [record.id, record.productId].map((id) => toText(id).trim());
}

function listNames(
  record: InventoryProduct & { productName?: string; componentGroupName?: string; groupName?: string },
): (string | undefined)[] {
  return [
    record.name,
    record.productName,
    record.componentGroupNameSnapshot,
    record.componentGroupName,
    record.groupName,
  ];
}

/** By exact id, then by an id that differs in case or punctuation, then by a name that says which record is meant. */
export function resolveInventoryReference({
  activeInventory,
  reference,
  preferredType = "any",
}: {
  activeInventory: readonly InventoryProduct[];
  reference: string | number | InventoryReference;
  preferredType?: PreferredType;
}): InventoryReferenceResolution {
  const candidates = collectReferenceCandidates(reference);
  const validCandidates = candidates.filter(isValidDocumentId);
  const requestedId = candidates[0] ?? "";
  const isPreferred = (record: InventoryProduct) =>
    preferredType !== "any" && isComponentGroupRecord(record) === (preferredType === "componentGroup");
  const found = (product: InventoryProduct, source: "id" | "loose-id" | "name") => ({
    product,
    productId: toText(product.id).trim(),
    source,
    requestedId: source === "id" ? (validCandidates[0] ?? requestedId) : requestedId,
  });

  // Nearly always it is the record's own id. The other indexes of a large store take a moment, and few ask for them.
  const findExact = (id: string) => findProductById(activeInventory, id) ?? indexByAnyId(activeInventory).get(id)?.[0];
  for (const candidate of validCandidates) {
    const exact = findExact(candidate);
    if (exact) return found(exact, "id");
  }

  const keys = candidates.map(toCompactKey);
  const loose = findAllByKey(activeInventory, indexByLooseId, keys);
  const looseMatch = loose.find(isPreferred) ?? loose[0];
  if (looseMatch) return found(looseMatch, "loose-id");

  const named = findAllByKey(activeInventory, indexByAnyName, keys);
  const preferred = named.filter(isPreferred);
  const namedMatch = named.length === 1 ? named[0] : preferred.length === 1 ? preferred[0] : undefined;
  if (namedMatch) return found(namedMatch, "name");

  const invalidCandidates = candidates.filter((candidate) => !isValidDocumentId(candidate));
  return {
    productId: validCandidates[0] ?? "",
    source: invalidCandidates.length ? "invalid-reference" : "unresolved",
    requestedId,
    invalidCandidates,
  };
}

/** In the inventory's order, each once. */
function findAllByKey(
  inventory: readonly InventoryProduct[],
  indexRecords: ReturnType<typeof indexByKeys>,
  keys: readonly string[],
): readonly InventoryProduct[] {
  const index = indexRecords(inventory);
  const records = new Set(keys.flatMap((key) => index.get(key) ?? []));
  return records.size > 1 ? inventory.filter((record) => records.has(record)) : [...records];
}
