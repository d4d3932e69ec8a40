import { toFields } from "../core/rules/cloudValues";
import { sanitizeImageSource, sanitizeSocialLink } from "../core/rules/safeAddresses";
import { asArray, firstText, sanitizePlainText, toText } from "../core/rules/text";
import { buildSafeWhatsAppUrl, extractWhatsAppPhone } from "../core/rules/whatsApp";
import type { SnapshotContact } from "./snapshot/snapshotRecord";

export const MOST_CONTACTS = 8;

/**
 * Returns the store's contacts in the form in which they are stored and published. If there is no usable one, the
 * store's own number is used.
 */
export function serializeCatalogContacts(contacts: unknown, fallbackPhone?: unknown): SnapshotContact[] {
  const byPhone = new Map<string, SnapshotContact>();
  for (const [place, entry] of asArray(contacts).slice(0, MOST_CONTACTS).entries()) {
    const contact = readContact(entry, place);
    if (contact.phone && !byPhone.has(contact.phone)) byPhone.set(contact.phone, contact);
  }
  const phone = extractWhatsAppPhone(fallbackPhone);
  if (byPhone.size > 0 || !phone) return [...byPhone.values()];
  return [{ id: `contact-${phone}`, name: "Contacto principal", phone }];
}

function readContact(entry: unknown, place: number): SnapshotContact {
  const { id, name, label, phone: written, number, whatsapp, url, message, contactMessage } = toFields(entry);
  const phone = extractWhatsAppPhone(firstText(written, number, whatsapp, url));
  const text = sanitizePlainText(firstText(message, contactMessage), 500);
  return {
    id: sanitizePlainText(firstText(id, `contact-${phone}`), 80),
    name: sanitizePlainText(firstText(name, label, `Contacto ${place + 1}`), 60),
    phone,
    ...(text && { message: text }),
  };
}

/** A contact with the address that opens the chat. */
export interface CatalogContact extends SnapshotContact {
  url: string;
}

/** Returns the contacts to whom buyers can write. Takes the record of a store or a catalog. */
export function getStoreCatalogContacts(store: object, fallbackPhone?: unknown): CatalogContact[] {
  const { contacts, contactPhones, catalogContactPhones, whatsapp, catalogWhatsapp } = toFields(store);
  return serializeCatalogContacts(
    contacts ?? contactPhones ?? catalogContactPhones,
    firstText(whatsapp, catalogWhatsapp, fallbackPhone),
  ).map((contact) => ({ ...contact, url: buildSafeWhatsAppUrl({ baseUrl: contact.phone }) }));
}

/** Returns the chat of the first contact. A store without a number may instead have a short link from WhatsApp. */
export function getPrimaryWhatsAppUrl(store: object, fallback?: unknown): string {
  const link = firstText(toFields(store).whatsapp, fallback).replace(/\?text=.*$/s, "");
  return getStoreCatalogContacts(store, fallback)[0]?.url ?? buildSafeWhatsAppUrl({ baseUrl: link });
}

/** Returns the text with which a buyer's message begins. */
export function getCatalogContactMessage(store: object): string {
  return sanitizePlainText(toFields(store).contactMessage, 500) || "Hola, quiero más información";
}

/** Returns only the links with a valid address. */
export function getStoreSocialLinks(store: object): { network: string; url: string }[] {
  return asArray(toFields(store).socialLinks).flatMap((link) => sanitizeSocialLink(toFields(link)) ?? []);
}

export function getSocialNetworkLabel(network: unknown): string {
  return toText(network).trim() || "Red";
}

/** Returns the photos of the page about the store. */
export function getCatalogAboutPhotos(store: object): string[] {
  return asArray(toFields(toFields(store).about).photos)
    .map(sanitizeImageSource)
    .filter(Boolean);
}

/** Returns true unless the store has turned public orders off. Takes the record of a store or a catalog. */
export function isPublicOrderingAllowed(store: unknown): boolean {
  const { settings, allowPublicOrders, publicOrdering, publicOrderingEnabled } = toFields(store);
  const answer =
    toFields(settings).allowPublicOrders ??
    allowPublicOrders ??
    toFields(publicOrdering).allowPublicOrders ??
    publicOrderingEnabled;
  return answer !== false;
}
