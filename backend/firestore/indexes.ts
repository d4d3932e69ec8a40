import definitions from "../../firestore.indexes.json";
import { ServiceError } from "../errors";
import { splitDocumentPath } from "./documents";
import type { Condition } from "./filters";
import { NAME } from "./queryFields";

/** What is deployed to a real project: indexes of several fields, and the fields that have none by themselves. */
export interface IndexDefinitions {
  indexes: { collectionGroup: string; queryScope: string; fields: IndexedField[] }[];
  fieldOverrides: { collectionGroup: string; fieldPath: string; indexes: object[] }[];
}

interface IndexedField {
  fieldPath: string;
  order?: string;
  /** In place of an order: the elements of a list, each by itself. */
  arrayConfig?: string;
}

/** One way to pass a query's filters, and the order in which the documents that do are wanted. */
interface Lookup {
  /** Looked up under one value each, so that their place in an index doesn't matter. */
  compared: IndexedField[];
  /** What an index has to end with. */
  ordered: IndexedField[];
  /** The name aside. */
  isOfOneField: boolean;
}

interface OrderedField {
  field: { fieldPath: string };
  direction: number;
}

const ASCENDING = "ASCENDING";

/** Refuses a query that a real project would refuse, and says what `firestore.indexes.json` lacks for it. */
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
    // What has one value alone orders nothing.
    ordered: withoutImpliedName(wanted.filter(({ fieldPath }) => !compared.get(fieldPath)?.order)),
    isOfOneField: named.size <= 1,
  };
}

/** Every index ends with the name, in the direction of the field before it. */
function withoutImpliedName(fields: IndexedField[]): IndexedField[] {
  const [last, before] = fields.toReversed();
  return last?.fieldPath === NAME && last.order === (before?.order ?? ASCENDING) ? fields.slice(0, -1) : fields;
}

/**
 * Each field has an index of its own, and those are merged where single values are compared. Whether they also serve an
 * order by descending names only a real project could tell, so that such a query has to have an index here.
 */
function isServedByFields({ compared, ordered, isOfOneField }: Lookup): boolean {
  return isOfOneField || (ordered.length === 0 && compared.every(({ order }) => order));
}

/** By one of them, or by several that end alike and are merged. */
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
