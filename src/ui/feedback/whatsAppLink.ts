/** Finds the number under which a customer can be written to. Old records keep it in many places. */
const PHONE_FIELDS = [
  "whatsapp",
  "whatsApp",
  "mobile",
  "celular",
  "cellphone",
  "phone",
  "telefono",
  "customerPhone",
  "customerPhoneNumber",
];

type Fields = Partial<Record<string, unknown>>;

/** Digits with the country code, or an empty text. A Colombian mobile number gets its own. */
export function normalizeWhatsAppNumber(value: unknown): string {
  const digits = String(value ?? "")
    .replace(/\D/g, "")
    .replace(/^00/, "");
  const number = /^03\d{9}$/.test(digits) ? digits.slice(1) : digits;
  if (/^3\d{9}$/.test(number)) return `57${number}`;
  return number.length >= 8 && number.length <= 15 ? number : "";
}

export function findWhatsAppNumber(record: Fields | undefined, customers: readonly Fields[] = []): string {
  if (!record) return "";
  const snapshot = toFields(record.customerSnapshot);
  const customerId = String(record.customerId || snapshot.id || "").trim();
  const customer = customerId ? customers.find(({ id }) => String(id) === customerId) : undefined;
  const places = [snapshot, toFields(record.customer), toFields(record.shipping), record, customer ?? {}];
  const candidates = places.flatMap((place) => PHONE_FIELDS.map((field) => normalizeWhatsAppNumber(place[field])));
  return candidates.find(Boolean) ?? "";
}

export function buildWhatsAppChatLink(record: Fields | undefined, customers?: readonly Fields[]): string {
  const number = findWhatsAppNumber(record, customers);
  return number && `https://wa.me/${number}`;
}

function toFields(value: unknown): Fields {
  return typeof value === "object" && value !== null ? value : {};
}
