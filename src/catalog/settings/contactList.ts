import { generateShortId } from "../../core/rules/codes";
import { MOST_CONTACTS } from "../storeContacts";

/** Whom buyers can write to, as somebody types it. */
export interface StoreContact {
  id: string;
  name: string;
  phone: string;
  /** With which a chat begins. Empty, it is the store's general one. */
  message: string;
}

/** By chance, and not by count: two people who each add one at the same time add two. */
const createContactId = () => `contact-${generateShortId()}`;

const FIRST_CONTACT: StoreContact = {
  id: createContactId(),
  name: "Contacto principal",
  phone: "",
  message: "",
};

/** Somebody begins with a row to fill in. It isn't in the settings before it is. */
export function listShownContacts(contacts: readonly StoreContact[]): readonly StoreContact[] {
  return contacts.length > 0 ? contacts.slice(0, MOST_CONTACTS) : [FIRST_CONTACT];
}

export function changeContact(
  shown: readonly StoreContact[],
  changedId: string,
  patch: Partial<StoreContact>,
): StoreContact[] {
  return shown.map((contact) => (contact.id === changedId ? { ...contact, ...patch } : contact));
}

export function addContact(shown: readonly StoreContact[]): StoreContact[] {
  if (shown.length >= MOST_CONTACTS) return [...shown];
  return [...shown, { id: createContactId(), name: `Contacto ${shown.length + 1}`, phone: "", message: "" }];
}
