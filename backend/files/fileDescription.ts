/*
 * Applies a client's changes to what is known about a file, and refuses values that could not be
 * sent or stored as text. The headers come from a fixed list of names, while metadata may have any
 * names. Both are built as new objects, so the description that was passed in stays as it was, and
 * one wrong value refuses the whole change.
 */
import { validateHeaderValue } from "node:http";
import { ServiceError } from "../errors";
import { isRecord } from "../exchange";

/** What its owner says about a file, apart from its bytes. */
export interface FileDescription {
  /** Sent to browsers together with the bytes. */
  headers: { [Name in HeaderName]?: string };
  metadata: Record<string, string>;
}

type HeaderName = (typeof HEADER_NAMES)[number];

/**
 * HeaderName is derived from this list, so a name added here is also copied by changeDescription.
 * Other members of the changes, apart from metadata, are ignored.
 */
const HEADER_NAMES = [
  "contentType",
  "cacheControl",
  "contentDisposition",
  "contentEncoding",
  "contentLanguage",
] as const;

/** Changes a description. Missing members stay as they are, and null removes one. */
export function changeDescription(description: FileDescription, changes: Record<string, unknown>): FileDescription {
  const headers = { ...description.headers };
  for (const name of HEADER_NAMES) {
    const value = changes[name];
    if (value === null) delete headers[name];
    else if (value !== undefined) headers[name] = readHeader(name, value);
  }
  return { headers, metadata: changeMetadata(description.metadata, changes.metadata) };
}

function changeMetadata(metadata: Record<string, string>, changes: unknown): Record<string, string> {
  if (changes === undefined) return metadata;
  if (changes === null) return {};
  if (!isRecord(changes)) throw invalid("metadata");
  // Null has to be dropped before readText, which refuses anything but text. For example, { a:
  // "1", b: "2" } changed by { a: null, c: "3" } gives { b: "2", c: "3" }.
  const members = Object.entries({ ...metadata, ...changes }).filter(([, value]) => value !== null);
  return Object.fromEntries(members.map(([name, value]) => [name, readText(name, value)]));
}

function readHeader(name: string, value: unknown): string {
  const text = readText(name, value);
  try {
    // Throws on characters that no header may hold, such as line breaks, so they are refused here
    // and not when the file is sent.
    validateHeaderValue(name, text);
  } catch {
    throw invalid(name);
  }
  return text;
}

function readText(name: string, value: unknown): string {
  if (typeof value !== "string") throw invalid(name);
  return value;
}

function invalid(name: string): ServiceError {
  return new ServiceError("INVALID_ARGUMENT", `The file's "${name}" is not valid.`);
}
