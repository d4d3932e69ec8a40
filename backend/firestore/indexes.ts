import definitions from "../../firestore.indexes.json";
import { ServiceError } from "../errors";
import { splitDocumentPath } from "./documents";
import type { Condition } from "./filters";
import { NAME } from "./queryFields";

/**
 * What is deployed to a real project: the indexes of several fields, and the fields that have no index of their own.
 */
export interface IndexDefinitions {
  indexes: { collectionGroup: string; queryScope: string; fields: IndexedField[] }[];
  fieldOverrides: { collectionGroup: string; fieldPath: string; indexes: object[] }[];
}

interface IndexedField {
  fieldPath: string;
  order?: string;
  /** Set in place of an order when an index holds each element of a list by itself. */
  arrayConfig?: string;
}

/** One way to pass a query's filters, and the wanted order of the documents that pass. */
interface Lookup {
  /** The fields that are looked up under a single value. Their position in an index doesn't matter. */
  compared: IndexedField[];
  /** The fields with which an index has to end. */
  ordered: IndexedField[];
  /** True when there is only one field besides the document's name. */
  isOfOneField: boolean;
}

interface OrderedField {
  field: { fieldPath: string };
  direction: number;
}

const ASCENDING = "ASCENDING";

/** Refuses a query that a real project would refuse, and says which index is missing in `firestore.indexes.json`. */
export function requireIndexes(
  collection: string,
  ways: readonly Condition[][],
  order: readonly OrderedField[],
  { indexes, fieldOverrides }: IndexDefinitions = definitions,
): void {
  const [, collectionGroup] = splitDocumentPath(collection);
  const queryScope = "COLLECTION";
  const own = indexes.filter((index) => index.collectionGroup === collectionGroup && index.queryScope === queryScope);
  const unindexed = fieldOverrides.filter(
    (field) => field.collectionGroup === collectionGroup && field.indexes.length === 0,
  );
  const hasIndex = ({ fieldPath }: IndexedField) => !unindexed.some((field) => isWithin(fieldPath, field.fieldPath));
  for (const way of ways) {
    const lookup = describeLookup(way, order);
    const fields = [...lookup.compared, ...lookup.ordered];
    if (fields.length === 1 && fields[0]?.fieldPath === NAME) {
      throw refusal("Firestore reads no collection in the descending order of its names.");
    }
    if ((isServedByFields(lookup) && fields.every(hasIndex)) || isServedByIndexes(lookup, own)) continue;
    const missing = JSON.stringify({ collectionGroup, queryScope, fields }, null, 2);
    throw refusal(`The query requires an index that firestore.indexes.json lacks:\n${missing}`);
  }
}

function describeLookup(way: readonly Condition[], order: readonly OrderedField[]): Lookup {
  const compared = new Map<string, IndexedField>();
  for (const { fieldPath, use } of way) {
    if (fieldPath === NAME || use === "range") continue;
    compared.set(fieldPath, use === "value" ? { fieldPath, order: ASCENDING } : { fieldPath, arrayConfig: "CONTAINS" });
  }
  const wanted = order.map(({ field: { fieldPath }, direction }) => {
    return { fieldPath, order: direction < 0 ? "DESCENDING" : ASCENDING };
  });
  const named = new Set([...compared.keys(), ...withoutImpliedName(wanted).map(({ fieldPath }) => fieldPath)]);
  return {
    compared: [...compared.values()],
    // A field that is compared with a single value has no influence on the order.
    ordered: withoutImpliedName(wanted.filter(({ fieldPath }) => !compared.get(fieldPath)?.order)),
    isOfOneField: named.size <= 1,
  };
}

/** Leaves out the name at the end. Every index ends with it anyway, in the direction of the field before it. */
function withoutImpliedName(fields: IndexedField[]): IndexedField[] {
  const [last, before] = fields.toReversed();
  return last?.fieldPath === NAME && last.order === (before?.order ?? ASCENDING) ? fields.slice(0, -1) : fields;
}

/**
 * Returns whether the indexes of single fields are enough. Firestore merges them where single values are compared. Only
 * a real project could tell whether they also serve an order by descending names, so such a query needs an index here.
 */
function isServedByFields({ compared, ordered, isOfOneField }: Lookup): boolean {
  return isOfOneField || (ordered.length === 0 && compared.every(({ order }) => order));
}

/** Returns whether one of these indexes is enough, or several that have the same end and are merged. */
function isServedByIndexes({ compared, ordered }: Lookup, indexes: IndexDefinitions["indexes"]): boolean {
  const usable = indexes.flatMap(({ fields: written }): IndexedField[][] => {
    const fields = withoutImpliedName(written);
    const end = fields.length - ordered.length;
    const isInOrder = ordered.every(({ fieldPath, order }, place) => {
      const field = fields[end + place];
      return field?.fieldPath === fieldPath && field.order === order;
    });
    const found = fields.slice(0, Math.max(end, 0));
    return isInOrder && found.every((field) => isAmong(field, compared)) ? [found] : [];
  });
  return usable.length > 0 && compared.every((field) => isAmong(field, usable.flat()));
}

function isAmong({ fieldPath, arrayConfig }: IndexedField, fields: readonly IndexedField[]): boolean {
  return fields.some((field) => field.fieldPath === fieldPath && field.arrayConfig === arrayConfig);
}

function isWithin(fieldPath: string, outerPath: string): boolean {
  return `${fieldPath}.`.startsWith(`${outerPath}.`);
}

function refusal(message: string): ServiceError {
  return new ServiceError("FAILED_PRECONDITION", message);
}
