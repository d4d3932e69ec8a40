import { finishInSlices, type SlicedWork } from "../../core/runtime/slices";

/** The same text for the same content, in whatever order its members came: "sorted-json-v1". */
export function stringifyCanonicalJson(value: unknown): string {
  return write(value, new Set());
}

function write(value: unknown, ancestors: Set<object>): string {
  if (typeof value !== "object" || value === null) return JSON.stringify(value) ?? "null";
  if ("toJSON" in value && typeof value.toJSON === "function") return write(value.toJSON(), ancestors);
  if (ancestors.has(value)) return '"[circular]"';
  ancestors.add(value);
  const text = Array.isArray(value)
    ? `[${Array.from(value, (item) => write(item, ancestors)).join(",")}]`
    : `{${listMembers(value).map(([name, member]) => `${JSON.stringify(name)}:${write(member, ancestors)}`)}}`;
  ancestors.delete(value);
  return text;
}

const listMembers = (record: object): [string, unknown][] =>
  Object.keys(record)
    .sort()
    .map((name) => [name, Reflect.get(record, name)]);

const TEXT_AT_ONCE = 100_000;

/**
 * Writes JSON for stores with tens of thousands of records: in pieces, since a phone has no memory for it as one text,
 * and with pauses in which the page answers. The browser holds the pieces outside the page's memory. Each costs a call to
 * it, so short texts are put together first. A list that stands in several places is written only once.
 */
export class CanonicalWriter {
  readonly #lists = new Map<unknown, string | Blob>();

  /** The members of the outermost record may keep their order, unless the text is for a digest. */
  async write(value: unknown, { isSorted = true } = {}): Promise<Blob> {
    return new Blob([await finishInSlices(this.#write(value, isSorted))], { type: "application/json" });
  }

  async digest(value: unknown): Promise<string> {
    if (!globalThis.crypto?.subtle) return "";
    const written = await this.write(value);
    const digest = await crypto.subtle.digest("SHA-256", await written.arrayBuffer());
    return Array.from(new Uint8Array(digest), (byte) => byte.toString(16).padStart(2, "0")).join("");
  }

  /** Returns a long text as a piece that the browser holds. */
  *#write(value: unknown, isSorted = true): SlicedWork<string | Blob> {
    const known = this.#lists.get(value);
    if (known !== undefined) return known;
    const isList = Array.isArray(value);
    if (!isList && !isPlainRecord(value)) return stringifyCanonicalJson(value);
    const parts: Blob[] = [];
    let text = isList ? "[" : "{";
    let separator = "";
    for (const member of isList ? value : isSorted ? listMembers(value) : Object.entries(value)) {
      text += separator;
      separator = ",";
      if (isList) text += stringifyCanonicalJson(member);
      else {
        const [name, content] = member as [string, unknown];
        text += `${JSON.stringify(name)}:`;
        const written = yield* this.#write(content);
        if (typeof written === "string") text += written;
        else {
          parts.push(new Blob([text]), written);
          text = "";
        }
      }
      if (text.length > TEXT_AT_ONCE) {
        parts.push(new Blob([text]));
        text = "";
      }
      yield;
    }
    text += isList ? "]" : "}";
    const written = parts.length > 0 ? new Blob([...parts, text]) : text;
    if (isList) this.#lists.set(value, written);
    return written;
  }
}

const isPlainRecord = (value: unknown): value is object =>
  typeof value === "object" && value !== null && !("toJSON" in value);

/** Empty where the browser offers no digest, as on a page without a secure connection. */
export const computeCanonicalSha256 = (value: unknown): Promise<string> => new CanonicalWriter().digest(value);
