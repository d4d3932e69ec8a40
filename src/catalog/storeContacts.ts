import { toFields } from "../core/rules/cloudValues";
import { sanitizeImageSource, sanitizeSocialLink } from "../core/rules/safeAddresses";
import { asArray, firstText, sanitizePlainText, toText } from "../core/rules/text";
import { buildSafeWhatsAppUrl, extractWhatsAppPhone } from "../core/rules/whatsApp";
import type { SnapshotContact } from "./snapshot/snapshotRecord";

export const MOST_CONTACTS = 8;

/**
 * Those of the store to whom buyers can write, as they are stored and published. Without any usable contact it is the
 * store's own number.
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

/** With the address that opens the chat. */
export interface CatalogContact extends SnapshotContact {
  url: string;
}

/** To whom a store's buyers can write. Takes its record or its catalog. */
export function getStoreCatalogContacts(store: object, fallbackPhone?: unknown): CatalogContact[] {
  const { contacts, contactPhones, catalogContactPhones, whatsapp, catalogWhatsapp } = toFields(store);
  return serializeCatalogContacts(
    contacts ?? contactPhones ?? catalogContactPhones,
    firstText(whatsapp, catalogWhatsapp, fallbackPhone),
  ).map((contact) => ({ ...contact, url: buildSafeWhatsAppUrl({ baseUrl: contact.phone }) }));
}

/** The first contact's chat. A store without a number may have one of the short links that WhatsApp gives to shops. */
export function getPrimaryWhatsAppUrl(store: object, fallback?: unknown): string {
  const link = firstText(toFields(store).whatsapp, fallback).replace(/\?text=.*$/s, "");
  return getStoreCatalogContacts(store, fallback)[0]?.url ?? buildSafeWhatsAppUrl({ baseUrl: link });
}

/** What a buyer's message begins with. */
export function getCatalogContactMessage(store: object): string {
  return sanitizePlainText(toFields(store).contactMessage, 500) || "Hola, quiero más información";
}

/** Those that lead somewhere. */
export function getStoreSocialLinks(store: object): { network: string; url: string }[] {
  return asArray(toFields(store).socialLinks).flatMap((link) => sanitizeSocialLink(toFields(link)) ?? []);
}

export function getSocialNetworkLabel(network: unknown): string {
  return toText(network).trim() || "Red";
}

/** Of the page on which the store says who it is. */
export function getCatalogAboutPhotos(store: object): string[] {
  return asArray(toFields(toFields(store).about).photos)
    .map(sanitizeImageSource)
    .filter(Boolean);
}

/** Buyers may order unless the store has said no. Takes a store's record or a catalog's. */
export function isPublicOrderingAllowed(store: unknown): boolean {
  const { settings, allowPublicOrders, publicOrdering, publicOrderingEnabled } = toFields(store);
  const answer =
    toFields(settings).allowPublicOrders ??
    allowPublicOrders ??
    toFields(publicOrdering).allowPublicOrders ??
    publicOrderingEnabled;
  return answer !== false;
}
