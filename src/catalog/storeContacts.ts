import { toFields } from "../core/rules/cloudValues";
import { asArray, firstText, sanitizePlainText } from "../core/rules/text";
import { extractWhatsAppPhone } from "../core/rules/whatsApp";
import type { SnapshotContact } from "./snapshot/snapshotRecord";

const MAX_CONTACTS = 8;

/**
 * Those of the store to whom buyers can write, as they are stored and published. Without any usable contact it is the
 * store's own number.
 */
export function serializeCatalogContacts(contacts: unknown, fallbackPhone?: unknown): SnapshotContact[] {
  const byPhone = new Map<string, SnapshotContact>();
  for (const [place, entry] of asArray(contacts).slice(0, MAX_CONTACTS).entries()) {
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
