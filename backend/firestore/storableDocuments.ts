import { ServiceError } from "../errors";
import { sizeOfDocument } from "./documentSize";
import type { Fields, Value } from "./values";

const MAX_DOCUMENT_BYTES = 1024 * 1024;
const MAX_FIELD_PATH_BYTES = 1_500;

/** Refuses what Firestore doesn't store, whoever writes it: a client, a transform or a function. */
export function requireStorable(path: string, fields: Fields): void {
  if (sizeOfDocument(path, fields) > MAX_DOCUMENT_BYTES) throw refusal(`The document ${path} is larger than 1 MiB.`);
  requireStorableFields(fields, 0);
}

/** `outerBytes` is the length of the path to the map that holds these fields, including its last dot. */
function requireStorableFields(fields: Fields, outerBytes: number): void {
  for (const [name, value] of Object.entries(fields)) {
    const pathBytes = outerBytes + Buffer.byteLength(name);
    if (pathBytes > MAX_FIELD_PATH_BYTES) {
      throw refusal(`The path of the field ${name.slice(0, 40)}… is longer than ${MAX_FIELD_PATH_BYTES} bytes.`);
    }
    requireStorableValue(name, value, pathBytes + 1);
  }
}

function requireStorableValue(name: string, value: Value, pathBytes: number): void {
  if ("mapValue" in value) requireStorableFields(value.mapValue.fields ?? {}, pathBytes);
  if (!("arrayValue" in value)) return;
  for (const item of value.arrayValue.values ?? []) {
    if ("arrayValue" in item) throw refusal(`The list "${name}" holds another list. A record between them would do.`);
    requireStorableValue(name, item, pathBytes);
  }
}

function refusal(message: string): ServiceError {
  return new ServiceError("INVALID_ARGUMENT", message);
}
