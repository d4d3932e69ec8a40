import { decodePathSegment, parseAddress, splitPath } from "../settings/storeAddresses";
import { toFields } from "./cloudValues";
import { toSafeHttpUrl } from "./safeAddresses";
import { digitsOnly, firstText, sanitizeMultilineText, toText } from "./text";

/** Old records keep the number under which a customer can be written to in many places. */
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
  const digits = digitsOnly(value).replace(/^00/, "");
  const number = /^03\d{9}$/.test(digits) ? digits.slice(1) : digits;
  if (/^3\d{9}$/.test(number)) return `57${number}`;
  return number.length >= 8 && number.length <= 15 ? number : "";
}

export function findWhatsAppNumber(record: Fields | undefined, customers: readonly Fields[] = []): string {
  if (!record) return "";
  const snapshot = toFields(record.customerSnapshot);
  const customerId = firstText(record.customerId, snapshot.id);
  const customer = customerId ? customers.find(({ id }) => toText(id) === customerId) : undefined;
  const places = [snapshot, toFields(record.customer), toFields(record.shipping), record, customer ?? {}];
  const candidates = places.flatMap((place) => PHONE_FIELDS.map((field) => normalizeWhatsAppNumber(place[field])));
  return candidates.find(Boolean) ?? "";
}

export function buildWhatsAppChatLink(record: Fields | undefined, customers?: readonly Fields[]): string {
  const number = findWhatsAppNumber(record, customers);
  return number && buildChatLink(number);
}

const CHAT_HOST = "wa.me";
const WHATSAPP_HOSTS: readonly string[] = [CHAT_HOST, "api.whatsapp.com", "web.whatsapp.com", "whatsapp.com"];
const SHORTEST_PHONE = 8;
const LONGEST_PHONE = 18;
const LONGEST_MESSAGE = 500;

const buildChatLink = (number: string) => `https://${CHAT_HOST}/${number}`;

/** The number that a store wrote down for its buyers, which can also be a link to its chat. */
export function extractWhatsAppPhone(numberOrLink: unknown): string {
  const text = toText(numberOrLink).trim();
  const isAddress = /^https?:/i.test(text);
  const link = parseAddress(isAddress ? text : `https://${text}`);
  if (!link || !isWhatsAppLink(link)) return isAddress ? "" : readPhone(text);
  const path = decodePathSegment(link.pathname);
  // A path with letters leads to a message or an article, and its digits belong to a code.
  return readPhone(link.searchParams.get("phone")) || (/\p{L}/u.test(path) ? "" : readPhone(path));
}

interface ChatRequest {
  /** A number, or a link to a chat. */
  baseUrl: unknown;
  message?: unknown;
  /** The longest message; the rest is cut off. An order has its total at the end, and therefore measures itself. */
  longestMessage?: number;
}

/** The address of a chat. Empty when there is nobody to write to: an order must not end up in somebody else's chat. */
export function buildSafeWhatsAppUrl(request: ChatRequest): string {
  const { baseUrl, message, longestMessage = LONGEST_MESSAGE } = request;
  const phone = extractWhatsAppPhone(baseUrl);
  const link = parseAddress(phone ? buildChatLink(phone) : toSafeHttpUrl(baseUrl));
  const chat = phone || (link && isShortLink(link)) ? link : undefined;
  const text = sanitizeMultilineText(message, longestMessage);
  if (text) chat?.searchParams.set("text", text);
  // Not every WhatsApp reads a plus sign as a blank.
  return chat?.href.replaceAll("+", "%20") ?? "";
}

function isWhatsAppLink({ hostname }: URL): boolean {
  return WHATSAPP_HOSTS.includes(hostname.replace(/^www\./, ""));
}

/** WhatsApp gives shops links such as `wa.me/message/K3X…`. Without what follows it would ask whom to write to. */
function isShortLink(link: URL): boolean {
  return isWhatsAppLink(link) && splitPath(link.pathname).length > 1;
}

/** Reads a phone number. One that is too long is kept, so that somebody sees it and corrects it. */
function readPhone(text: unknown): string {
  const digits = digitsOnly(text).slice(0, LONGEST_PHONE);
  return digits.length < SHORTEST_PHONE ? "" : normalizeWhatsAppNumber(digits) || digits;
}
