/*
 * Checks that two saves which started from the same form both leave their entry in a shared list.
 * Each row of the table knows how to append an entry to one list of the form and how to read that
 * list back. The test reads a store once, derives both people's changes from that one form, and
 * saves them one after the other through layChanges and writeStoreSettings. The list must then be
 * two longer than it was, so an entry that overwrites or merges with the other makes the test
 * fail.
 */
import { expect, test } from "vitest";
import { addCategory } from "../../catalog/settings/categories/categoryEdits";
import { addContact } from "../../catalog/settings/contactList";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { toFields } from "../../core/rules/cloudValues";
import { createDeliveryBand, createDeliveryZone } from "../../restaurant/delivery/pricingEdits";
import { createKitchenStation, normalizeKitchenStations } from "../../restaurant/kitchen/stations";
import { getEditedDeliveryPricing } from "../../restaurant/settings/deliveryPricing";
import { addNumberedRoom } from "../../restaurant/settings/diningRoomEdits";
import { normalizeDiningRooms } from "../../restaurant/settings/diningRooms";
import { addTaxCategory, readFiscalSettings } from "../../restaurant/settings/fiscalSettings";
import { layChanges } from "../../store-settings/layChanges";
import { createStatus } from "./customOrderStatusEdits";
import { readStoreSettings, type StoreSettingsForm, writeStoreSettings } from "./storeSettingsForm";

/** Two people have the settings open, and each adds an entry to the same list. */

type Form = StoreSettingsForm;

const device = { primaryColor: "#0f766e", darkModeEnabled: false, textScale: 1 };
/**
 * Each text gets its own distance, so the bands of the two people differ in what they say: Uno
 * reaches 12 km and Dos 15 km.
 */
const KILOMETRES: Record<string, number> = { Cero: 10, Uno: 12, Dos: 15 };
/**
 * The numbers must differ, because saving keeps a phone number only once; with equal ones the
 * second contact would vanish for a reason that this test isn't about.
 */
const PHONES: Record<string, string> = { Cero: "3000000000", Uno: "3001234567", Dos: "3017654321" };
const PLACE = { latitude: 4.6, longitude: -74.1 };
const changeRestaurant = (form: Form, changes: object) => ({ restaurant: { ...form.restaurant, ...changes } });
/**
 * Labels the last entry in a copy of the list. The new entry must already be at the end, and an
 * empty list makes `with(-1)` throw a RangeError.
 */
const name = (entries: readonly object[], text: string) => entries.with(-1, { ...entries.at(-1), label: text });

/** By the list: the form with one more entry, which has this text, and the entries that it shows. */
const lists: Record<string, { add(form: Form, text: string): Partial<Form>; list(form: Form): readonly object[] }> = {
  "kitchen stations": {
    add: (form, text) => {
      const stations = normalizeKitchenStations(form.restaurant.kitchenStations);
      // Both people start from the same stations, so this call gets the same argument twice. The
      // label is what marks one entry as Uno's and the other as Dos's.
      return changeRestaurant(form, { kitchenStations: name([...stations, createKitchenStation(stations)], text) });
    },
    list: (form) => normalizeKitchenStations(form.restaurant.kitchenStations),
  },
  "dining rooms": {
    add: (form, text) => {
      const diningRooms = name(addNumberedRoom(normalizeDiningRooms(form.restaurant.diningRooms)), text);
      return changeRestaurant(form, { diningRooms });
    },
    list: (form) => normalizeDiningRooms(form.restaurant.diningRooms),
  },
  taxes: {
    add: (form, text) => {
      const { taxCategories } = readFiscalSettings(form.restaurant.fiscal);
      // Spreads the present fiscal fields in first, so that the change replaces the tax categories
      // and carries the rest along.
      const fiscal = { ...toFields(form.restaurant.fiscal), taxCategories: name(addTaxCategory(taxCategories), text) };
      return changeRestaurant(form, { fiscal });
    },
    list: (form) => readFiscalSettings(form.restaurant.fiscal).taxCategories,
  },
  "delivery zones": {
    add: (form, text) => {
      const pricing = getEditedDeliveryPricing(form.restaurant.deliveryPricing);
      const zones = name([...pricing.zones, createDeliveryZone(pricing.zones, PLACE)], text);
      return changeRestaurant(form, { deliveryPricing: { ...pricing, zones } });
    },
    list: (form) => getEditedDeliveryPricing(form.restaurant.deliveryPricing).zones,
  },
  "delivery distances": {
    add: (form, text) => {
      const pricing = getEditedDeliveryPricing(form.restaurant.deliveryPricing);
      // The distance replaces whatever createDeliveryBand proposes, since both people would ask
      // for a proposal from the same bands.
      const band = { ...createDeliveryBand(pricing.bands), upToKm: KILOMETRES[text] };
      return changeRestaurant(form, { deliveryPricing: { ...pricing, bands: [...pricing.bands, band] } });
    },
    list: (form) => getEditedDeliveryPricing(form.restaurant.deliveryPricing).bands,
  },
  "social networks": {
    add: ({ catalogSocialLinks: links }, text) => ({
      catalogSocialLinks: [...links, { network: text, url: `https://redes.example/${text}` }],
    }),
    list: (form) => form.catalogSocialLinks,
  },
  categories: {
    // The new category is expected at the index that equals the old length: with three categories
    // before, index 3 is renamed and 0 to 2 stay as they are.
    add: ({ catalogCategories }, text) => ({
      catalogCategories: addCategory(catalogCategories).map((category, place) =>
        place === catalogCategories.length ? { ...category, name: text } : category,
      ),
    }),
    list: (form) => form.catalogCategories,
  },
  contacts: {
    add: ({ catalogContactPhones }, text) => ({
      catalogContactPhones: addContact(catalogContactPhones).map((contact, place) =>
        place === catalogContactPhones.length ? { ...contact, phone: PHONES[text] ?? "" } : contact,
      ),
    }),
    list: (form) => form.catalogContactPhones,
  },
  "steps of made-to-order work": {
    // The new step is found by its label instead of its position, so it may stand anywhere in the
    // list. It also gets the text as its id, which keeps the steps of the two people distinct.
    add: ({ customOrderSettings }, text) => {
      const statuses = createStatus(customOrderSettings.statuses);
      return {
        customOrderSettings: {
          ...customOrderSettings,
          statuses: statuses.map((status) =>
            status.label === "Nuevo estado" ? { ...status, id: text, label: text } : status,
          ),
        },
      };
    },
    list: (form) => form.customOrderSettings.statuses,
  },
};

const read = (store: StoreRecord) => readStoreSettings(store, device);
/**
 * Lays the difference between `before` and `changed` onto what the store holds now, not onto what
 * the person saw when opening the settings. The written fields then go over the old record, so the
 * result can serve as the store of the next save.
 */
const save = (store: StoreRecord, changed: Form, before: Form): StoreRecord => ({
  ...store,
  ...writeStoreSettings(layChanges(changed, before, read(store)), store),
});

test.each(Object.entries(lists))("keeps what two people add at the same time: %s", (_, { add, list }) => {
  const fresh: StoreRecord = { id: "s1", name: "El Faro", businessType: "restaurant", restaurant: { enabled: true } };
  const first = read(fresh);
  // Once where the store has no such list yet, and once where it has.
  for (const store of [fresh, save(fresh, { ...first, ...add(first, "Cero") }, first)]) {
    const before = read(store);
    // Both rounds use the same `before`, while `present` moves on. Dos is therefore saved onto a
    // store that already has Uno, from a form that never showed it.
    const saved = ["Uno", "Dos"].reduce(
      (present, text) => save(present, { ...before, ...add(before, text) }, before),
      store,
    );
    // The length is compared with the list as it was shown, which allows for entries that a list
    // has by default. The second argument prints the list when the check fails.
    expect(list(read(saved)), JSON.stringify(list(read(saved)))).toHaveLength(list(before).length + 2);
  }
});
