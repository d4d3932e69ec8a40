import { asArray, dropHalfCharacters, removeAccents, toLowerText, toText } from "./text";

/** These names would change what an object is instead of what it holds. */
const UNSAFE_FIELD_NAMES = new Set(["__proto__", "constructor", "prototype"]);

interface CopyManner {
  writeDate(date: Date): unknown;
  copyRecord(record: object, copy: (value: unknown) => unknown): unknown;
}

/**
 * What a cloud document can hold of a value: nothing missing, no number that isn't one, no half characters, no functions, and
 * of objects only plain records, or what they give as JSON. A record that contains itself ends where it would begin again.
 */
export function sanitizeForCloudWrite<Value>(value: Value): Value {
  return copyValue(value, cloudManner, new Set()) as Value;
}

/** Equal contents give equal copies: fields in order, dates as text. */
export function toStableFingerprintValue(value: unknown): unknown {
  return copyValue(value, fingerprintManner, new Set());
}

const cloudManner: CopyManner = {
  writeDate: (date) => date,
  copyRecord(record, copy) {
    if (!isPlainRecord(record)) return copy(convertToJson(record));
    return copyFields(record, Object.keys(record), copy);
  },
};

const fingerprintManner: CopyManner = {
  writeDate: (date) => date.toISOString(),
  copyRecord: (record, copy) => copyFields(record, Object.keys(record).sort(), copy),
};

/** The value's copy; undefined if it has no place there. `ancestors` are the lists and records around it. */
function copyValue(value: unknown, manner: CopyManner, ancestors: Set<object>): unknown {
  if (typeof value === "number") return Number.isFinite(value) ? value : undefined;
  if (typeof value === "string") return dropHalfCharacters(value);
  if (value === null || typeof value === "boolean") return value;
  if (typeof value !== "object" || ancestors.has(value)) return undefined;
  const date = readDate(value);
  if (date) return Number.isNaN(date.getTime()) ? undefined : manner.writeDate(date);

  const copy = (inner: unknown) => copyValue(inner, manner, ancestors);
  ancestors.add(value);
  const result = Array.isArray(value)
    ? value.map(copy).filter((item) => item !== undefined)
    : manner.copyRecord(value, copy);
  ancestors.delete(value);
  return result;
}

/** A loop, since each sale copies hundreds of fields. */
function copyFields(record: object, names: string[], copy: (value: unknown) => unknown): object {
  const fields: Fields = {};
  for (const name of names) {
    const value = UNSAFE_FIELD_NAMES.has(name) ? undefined : copy((record as Fields)[name]);
    if (value !== undefined) fields[name] = value;
  }
  return fields;
}

function isPlainRecord(value: object): boolean {
  const prototype: unknown = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === null;
}

/** Also reads the cloud's own timestamps. One that can't be converted gives an invalid date. */
export function readDate(value: object): Date | undefined {
  if (value instanceof Date) return value;
  if (!("toDate" in value) || typeof value.toDate !== "function") return undefined;
  try {
    return new Date(value.toDate());
  } catch {
    return new Date(Number.NaN);
  }
}

function convertToJson(value: object): unknown {
  try {
    return "toJSON" in value && typeof value.toJSON === "function" ? value.toJSON() : undefined;
  } catch {
    return undefined;
  }
}

/** A record as it came from storage: anybody's version may have written it. */
export type Fields = Record<string, unknown>;

/** The type parameter states what the caller expects of the fields; nothing checks it. */
export function isRecord<Expected extends object = Fields>(value: unknown): value is Expected {
  return typeof value === "object" && value !== null && !Array.isArray(value) && !(value instanceof Date);
}

/** The value's fields; none if it isn't a record. */
export function toFields(value: unknown): Fields {
  return isRecord(value) ? value : {};
}

/**
 * The record with a text in each of these fields that it has. Any device may have written a record or a list there,
 * of which a page can show nothing.
 */
export function readTexts<Row extends object>(row: Row, names: readonly (keyof Row)[]): Row {
  const others = names.filter((name) => row[name] !== undefined && typeof row[name] !== "string");
  if (others.length === 0) return row;
  const texts = others.map((name) => [name, typeof row[name] === "object" ? "" : toText(row[name])]);
  return { ...row, ...Object.fromEntries(texts) };
}

/** The parts of a sale or an order that make it another one when they change. */
interface FingerprintedSale {
  saleId?: unknown;
  customerId?: unknown;
  customerName?: unknown;
  customerSnapshot?: unknown;
  items?: unknown;
  subtotal?: unknown;
  discountPercent?: unknown;
  discountAmount?: unknown;
  cardSurchargePercent?: unknown;
  cardSurchargeAmount?: unknown;
  total?: unknown;
  shipping?: unknown;
  paymentMethod?: unknown;
}

/**
 * Tells whether an order is still the one that a device changed while it was offline. Devices keep these texts with
 * their waiting changes, so the form must not change.
 */
export function buildSaleFingerprint(sale: FingerprintedSale): string {
  const content = {
    saleId: toText(sale.saleId),
    customerId: toText(sale.customerId),
    customerName: toText(sale.customerName),
    customerSnapshot: sale.customerSnapshot || null,
    items: Array.isArray(sale.items) ? sale.items : [],
    subtotal: Number(sale.subtotal ?? 0),
    discountPercent: Number(sale.discountPercent ?? 0),
    discountAmount: Number(sale.discountAmount ?? 0),
    cardSurchargePercent: Number(sale.cardSurchargePercent ?? 0),
    cardSurchargeAmount: Number(sale.cardSurchargeAmount ?? 0),
    total: Number(sale.total ?? 0),
    shipping: sale.shipping || null,
    paymentMethod: toText(sale.paymentMethod),
  };
  return JSON.stringify(toStableFingerprintValue(content));
}

/**
 * Reads stock and amounts in Colombian or international writing. A mark followed by exactly three digits groups
 * thousands, so "0.500" is five hundred.
 */
export function parseLocaleNumber(value: unknown, fallback = 0): number {
  if (typeof value === "number") return Number.isFinite(value) ? value : fallback;
  const text = toText(value).replace(/[^\d.,-]/g, "");
  const [mark, other] = text.lastIndexOf(",") > text.lastIndexOf(".") ? [",", "."] : [".", ","];
  const isGroupedWhole = !text.includes(other) && /^[^.,]*([.,]\d{3})+$/.test(text);
  const plain = isGroupedWhole ? text.replaceAll(mark, "") : text.replaceAll(other, "").replace(mark, ".");
  const number = plain ? Number(plain) : Number.NaN;
  return Number.isFinite(number) ? number : fallback;
}

export function parseNonNegative(value: unknown, fallback = 0): number {
  return Math.max(0, parseLocaleNumber(value, fallback));
}

/** An entry's place in a sorted list: the stored one, or else the place where it was found. */
export function readPosition(stored: unknown, position: number): number {
  const order = toText(stored).trim() === "" ? Number.NaN : Number(stored);
  return Number.isFinite(order) ? order : position;
}

/** A slash or dots alone would lead elsewhere. */
export function isValidDocumentId(value: unknown): boolean {
  const id = toText(value).trim();
  return !/^\.{0,2}$|\//.test(id);
}

/** The ids among them that can name a document, each once. */
export function listDocumentIds(ids: unknown): string[] {
  return [...new Set(asArray(ids).map((id) => toText(id).trim()))].filter(isValidDocumentId);
}

/** "Café Olé-2" and "cafe ole 2" have the same. */
export function toCompactKey(value: unknown): string {
  return removeAccents(toLowerText(value)).replace(/[^a-z0-9]/g, "");
}
