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

/** How buyers reach the store, and what it tells them of paying and picking up. */
export interface CatalogContactValues extends Record<keyof typeof SWITCHES, boolean> {
  catalogContactPhones: StoreContact[];
  /** With which buyers begin when they write to the store. */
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
    // WhatsApp gives shops links without a number. No row shows one, so that nobody can have taken it out.
    const shortLink = extractWhatsAppPhone(store.catalogWhatsapp) ? "" : toText(store.catalogWhatsapp);
    return {
      ...switches,
      catalogContactPhones: contacts,
      catalogWhatsapp: contacts[0] ? buildSafeWhatsAppUrl({ baseUrl: contacts[0].phone }) : shortLink,
      catalogContactMessage: catalogContactMessage || USUAL_CONTACT_MESSAGE,
    };
  },
};

/** While the catalog is off nobody is asked to mend a number: a contact that had one keeps it. */
function restoreNumbers(contacts: StoreContact[], store: StoreRecord): StoreContact[] {
  const known = serializeCatalogContacts(store.catalogContactPhones, store.catalogWhatsapp);
  return contacts.map((contact) => {
    const earlier = isUnusable(contact) && known.find(({ id }) => id === contact.id);
    return earlier ? { ...contact, phone: earlier.phone } : contact;
  });
}

/** Something is written there, and nobody could be reached by it. */
export const isUnusable = ({ phone }: StoreContact) => phone.trim() !== "" && !extractWhatsAppPhone(phone);

/** Whom buyers would try to reach in vain. The fields can be mended only while the catalog is on. */
export const hasUnusableNumber = (form: CatalogContactValues & { catalogEnabled: boolean }): boolean =>
  form.catalogEnabled && form.catalogContactPhones.some(isUnusable);

/** Whether a message of a buyer gets to the store. Without a number or a short link it gets to Quorvi's own people. */
export const isReachable = (
  { catalogContactPhones }: CatalogContactValues,
  { catalogWhatsapp }: StoreRecord,
): boolean => getPrimaryWhatsAppUrl({ catalogContactPhones, whatsapp: catalogWhatsapp }) !== "";
