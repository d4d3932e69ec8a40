import { generateShortId } from "../../core/rules/codes";
import { MOST_CONTACTS } from "../storeContacts";

/** A contact for buyers while it is being edited. */
export interface StoreContact {
  id: string;
  name: string;
  phone: string;
  /** The text with which a chat begins. If it is empty, the store's general message is used. */
  message: string;
}

/** Returns a random id. With a counter, two people who each add a contact at the same time would create the same id. */
const createContactId = () => `contact-${generateShortId()}`;

const FIRST_CONTACT: StoreContact = {
  id: createContactId(),
  name: "Contacto principal",
  phone: "",
  message: "",
};

/**
 * Returns the contacts to show. If there are none, it is an empty row to fill in, which only becomes part of the
 * settings when it is changed.
 */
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
