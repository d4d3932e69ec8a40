import { ServiceError } from "../errors";
import { isRecord } from "../exchange";
import { splitDocumentPath } from "./documents";
import { getField, readFieldPath } from "./fieldPaths";
import { readValue } from "./incomingValues";
import { readDocumentName } from "./resourceNames";
import { elementsOf } from "./valueOrder";
import type { Fields, Value } from "./values";

/** What a query filters or orders by: a field of the documents, or their name. */
export interface QueryField {
  /** The path as the protocol and the list of indexes write it. `NAME` stands for the documents' name. */
  fieldPath: string;
  valueIn(id: string, fields: Fields): Value | undefined;
  /** Reads a value to compare with, as the client sent it. */
  readOperand(value: unknown): Value;
}

export const NAME = "__name__";

/**
 * Reads what a query filters or orders by. All documents of a query are in one collection, so names are compared by the
 * id alone.
 */
export function readQueryField(reference: unknown, collection: string): QueryField {
  const text = isRecord(reference) ? reference.fieldPath : undefined;
  if (text === NAME) {
    return {
      fieldPath: NAME,
      valueIn: (id) => ({ stringValue: id }),
      readOperand: (value) => readIds(readValue(value), collection),
    };
  }
  const path = readFieldPath(text);
  return {
    fieldPath: String(text),
    valueIn: (_id, fields) => getField(fields, path),
    readOperand: (value) => readValue(value),
  };
}

function readIds(value: Value, collection: string): Value {
  if ("arrayValue" in value) {
    return { arrayValue: { values: elementsOf(value).map((element) => readIds(element, collection)) } };
  }
  const { path } = readDocumentName("referenceValue" in value ? value.referenceValue : undefined);
  const [ownCollection, id] = splitDocumentPath(path);
  if (ownCollection === collection) return { stringValue: id };
  throw new ServiceError("INVALID_ARGUMENT", `The query compares names of ${collection} with one outside: ${path}`);
}
