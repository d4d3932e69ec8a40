import type { StoreRecord } from "../../core/rules/accountRecords";
import { toText } from "../../core/rules/text";
import { buildSafeWhatsAppUrl, extractWhatsAppPhone } from "../../core/rules/whatsApp";
import { readSwitches, type SettingsGroup } from "../../store-settings/settingsGroup";
import { getPrimaryWhatsAppUrl, serializeCatalogContacts } from "../storeContacts";
import type { StoreContact } from "./contactList";

const SWITCHES = {
  catalogPickupEnabled: true,
  catalogShowAllPaymentMethods: false,
  catalogShowCashOnDelivery: false,
};

/** How buyers reach the store, and what the catalog says about paying and picking up. */
export interface CatalogContactValues extends Record<keyof typeof SWITCHES, boolean> {
  catalogContactPhones: StoreContact[];
  /** The text with which buyers' messages to the store begin. */
  catalogContactMessage: string;
}

export const USUAL_CONTACT_MESSAGE = "Hola, quiero más información";

export const catalogContactSettings: SettingsGroup<CatalogContactValues> = {
  read: (store) => ({
    ...readSwitches(store, SWITCHES),
    catalogContactPhones: serializeCatalogContacts(store.catalogContactPhones, store.catalogWhatsapp).map(
      ({ message = "", ...contact }) => ({ ...contact, message }),
    ),
    catalogContactMessage: toText(store.catalogContactMessage) || USUAL_CONTACT_MESSAGE,
  }),
  write: ({ catalogContactPhones, catalogContactMessage, ...switches }, store) => {
    const contacts = serializeCatalogContacts(restoreNumbers(catalogContactPhones, store));
    // WhatsApp also gives shops links without a number. No contact shows such a link, so nobody can have removed it
    // here.
    const shortLink = extractWhatsAppPhone(store.catalogWhatsapp) ? "" : toText(store.catalogWhatsapp);
    return {
      ...switches,
      catalogContactPhones: contacts,
      catalogWhatsapp: contacts[0] ? buildSafeWhatsAppUrl({ baseUrl: contacts[0].phone }) : shortLink,
      catalogContactMessage: catalogContactMessage || USUAL_CONTACT_MESSAGE,
    };
  },
};

/**
 * Restores the stored number of contacts with an invalid one. While the catalog is off, nobody is asked to correct it.
 */
function restoreNumbers(contacts: StoreContact[], store: StoreRecord): StoreContact[] {
  const known = serializeCatalogContacts(store.catalogContactPhones, store.catalogWhatsapp);
  return contacts.map((contact) => {
    const earlier = isUnusable(contact) && known.find(({ id }) => id === contact.id);
    return earlier ? { ...contact, phone: earlier.phone } : contact;
  });
}

/** Returns true if something is entered that isn't a valid number. */
export const isUnusable = ({ phone }: StoreContact) => phone.trim() !== "" && !extractWhatsAppPhone(phone);

/** Returns whether a contact has an invalid number. The fields can only be corrected while the catalog is on. */
export const hasUnusableNumber = (form: CatalogContactValues & { catalogEnabled: boolean }): boolean =>
  form.catalogEnabled && form.catalogContactPhones.some(isUnusable);

/** Returns whether buyers' messages reach the store. Without a number or a short link, they go to Quorvi's support. */
export const isReachable = (
  { catalogContactPhones }: CatalogContactValues,
  { catalogWhatsapp }: StoreRecord,
): boolean => getPrimaryWhatsAppUrl({ catalogContactPhones, whatsapp: catalogWhatsapp }) !== "";
