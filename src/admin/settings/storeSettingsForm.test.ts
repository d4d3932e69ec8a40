import { expect, test } from "vitest";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { layChanges } from "../../store-settings/layChanges";
import { readStoreSettings, type StoreSettingsForm, writeStoreSettings } from "./storeSettingsForm";

const device = { primaryColor: "#0f766e", darkModeEnabled: false, textScale: 1 };
/**
 * A test names just the fields that matter to it; the id is filled in, and the device's
 * preferences are the same throughout.
 */
const read = (store: Partial<StoreRecord>) => readStoreSettings({ id: "s1", ...store }, device);

test("a store without settings is shown with what holds for it", () => {
  // toMatchObject compares only the fields listed here, so a new setting doesn't break this test,
  // but a changed default of a listed one does.
  expect(read({ name: "El Faro" })).toMatchObject({
    countryCode: "CO",
    currencyCode: "COP",
    currencySymbol: "$",
    currencyDecimalPlaces: 0,
    currencyDecimalSeparator: "comma",
    profileSecurityMode: "pin4",
    stockAlertThreshold: 20,
    scannerMode: "barcode",
    discountMaxVisible: 25,
    discountStep: 5,
    cashierMaxDiscount: 0,
    cardSurchargeEnabled: false,
    cardSurchargePercent: "",
    discountManualEnabled: true,
    cashierMode: false,
    internalChatEnabled: false,
    internalChatPhotosEnabled: true,
    inventoryEnabled: true,
    fiadosEnabled: false,
    importsEnabled: false,
    customOrdersEnabled: true,
    customLogo: "",
    customLogoBg: "black",
    mobileNavPendingDotsEnabled: true,
    catalogEnabled: false,
    notificationOrdersEnabled: true,
    notificationFiadosSameDay: true,
    notificationFiadosTwoDaysBefore: false,
    receiptPaperSize: "80mm",
    receiptMarginMm: 3,
    receiptShowLogo: true,
    receiptAutoPrintEnabled: false,
  });
});

// The old switch counts only as long as the new one is absent. A stored notificationStockEnabled
// of false switches the inventory notices off, yet a notificationInventoryEnabled of true beside
// it wins.
test("one switch of an older record stands for the two that there are now", () => {
  expect(read({ notificationStockEnabled: false, notificationSupportEnabled: false })).toMatchObject({
    notificationInventoryEnabled: false,
    notificationChatEnabled: false,
  });
  expect(read({ notificationStockEnabled: false, notificationInventoryEnabled: true })).toMatchObject({
    notificationInventoryEnabled: true,
  });
});

// The older record keeps the warehouse as one object, shippingOrigin, and the form has separate
// fields for it. Once the record has those separate fields too, they win: Medellín is shown
// although the object still says Cali, and the object's code isn't put beside the new city.
test("an older store's warehouse is shown as carriers know it, unless its city has changed since", () => {
  const shippingOrigin = { address: "Calle 1", city: "Cali", department: "Valle del Cauca", code: "76001000" };
  const shown = { shippingOriginCity: "Cali", shippingOriginCode: "76001000", shippingOriginAddress: "Calle 1" };
  expect(read({ shippingOrigin })).toMatchObject(shown);
  const moved = { shippingOriginCity: "Medellín", shippingOriginCode: "" };
  expect(read({ shippingOrigin, ...moved })).toMatchObject(moved);
});

// Each case starts from `store`, lays `typed` over the form that was read from it, and lists in
// `kept` the fields to find in the result. With nothing typed, the case shows what a plain save
// does to an older record. Numbers are brought to the nearest bound: 7 decimal places become 6, a
// cashier's discount of 130 becomes 100, and a margin of 40 mm becomes 12. The card surcharge has
// no such upper bound at 100, so 150 stays. Phone numbers are compared in their full form, so +57
// 300 123 4567 and 3001234567 are one contact, and the first row stays.
test.each<{ what: string; store?: Partial<StoreRecord>; typed: Partial<StoreSettingsForm>; kept: object }>([
  {
    what: "numbers out of their bounds, and emptied ones",
    typed: { currencyDecimalPlaces: 7, discountStep: "", discountMaxVisible: "", cashierMaxDiscount: 130 },
    kept: { currencyDecimalPlaces: 6, discountStep: 1, discountMaxVisible: 0, cashierMaxDiscount: 100 },
  },
  {
    what: "a surcharge of any height, and the usual threshold instead of none",
    typed: { cardSurchargePercent: "150", stockAlertThreshold: 0, receiptMarginMm: 40 },
    kept: { cardSurchargePercent: 150, stockAlertThreshold: 20, receiptMarginMm: 12 },
  },
  {
    what: "what works on products as it was, for when the inventory comes back",
    store: { weightSalesEnabled: false },
    typed: { inventoryEnabled: false },
    kept: { suppliersEnabled: true, weightSalesEnabled: false, wholesaleSalesEnabled: true },
  },
  {
    what: "what an earlier version switched off with the inventory, which comes back with it",
    store: {
      inventoryEnabled: false,
      suppliersEnabled: false,
      weightSalesEnabled: false,
      wholesaleSalesEnabled: false,
    },
    typed: { inventoryEnabled: true },
    kept: { suppliersEnabled: true, weightSalesEnabled: true, wholesaleSalesEnabled: true },
  },
  {
    what: "a catalog that Quorvi blocked, as closed as it is",
    store: { catalogStatus: "blocked" },
    typed: { catalogEnabled: true },
    kept: { catalogEnabled: false },
  },
  {
    what: "a currency in capitals, and the usual one instead of none",
    typed: { currencyCode: " usd", currencySymbol: " " },
    kept: { currencyCode: "USD", currencySymbol: "$" },
  },
  {
    what: "the colour that buyers know, while its code is half typed",
    store: { catalogAccentColor: "#0f766e" },
    typed: { catalogAccentColor: "#0f76" },
    kept: { catalogAccentColor: "#0f766e" },
  },
  {
    what: "the address of a store without a catalog, made from its name",
    store: { name: "la esquina", publicSlug: "la-vieja" },
    typed: {},
    kept: { publicSlug: "la-esquina" },
  },
  {
    what: "a shop that becomes a restaurant",
    typed: { businessType: "restaurant", restaurant: { enabled: true, operatingModel: "cafe_bakery" } },
    kept: { businessType: "restaurant", restaurant: { enabled: true, operatingModel: "cafe_bakery" } },
  },
  {
    what: "a restaurant that becomes a shop, and keeps its tables",
    store: { businessType: "restaurant", restaurant: { enabled: true, diningRooms: ["Patio"] } },
    typed: { businessType: "grocery" },
    kept: {
      businessType: "grocery",
      restaurant: { enabled: false, diningRooms: ["Patio"], pilotVersion: "restaurant-orders-v1" },
    },
  },
  {
    what: "a restaurant from its older place",
    store: {
      businessType: "restaurant",
      restaurantSettings: { enabled: true, paymentSettings: { methods: ["cash"] } },
    },
    typed: {},
    kept: { restaurant: { enabled: true, paymentSettings: { methods: ["cash"] } } },
  },
  {
    what: "the steps of made-to-order work from their older place, without those of the delivery",
    store: {
      customOrderSettings: { kept: 1 },
      customOrderStatuses: [{ id: "cut", label: " Corte " }, { id: "delivered" }],
    },
    typed: {},
    kept: { customOrderSettings: { kept: 1, enabled: true, statuses: [{ id: "cut", label: "Corte", final: true }] } },
  },
  {
    what: "each number of a contact once, with the first one's chat",
    typed: {
      catalogContactPhones: [
        { id: "a", name: "Ventas", phone: "+57 300 123 4567", message: " Hola " },
        { id: "b", name: "Otra vez", phone: "3001234567", message: "" },
        { id: "c", name: "Taller", phone: "", message: "" },
      ],
    },
    kept: {
      catalogContactPhones: [{ id: "a", name: "Ventas", phone: "573001234567", message: "Hola" }],
      catalogWhatsapp: "https://wa.me/573001234567",
    },
  },
  {
    what: "the number that a contact had, where a closed catalog's was left half typed",
    store: { catalogContactPhones: [{ id: "a", name: "Ventas", phone: "573001234567" }] },
    typed: {
      catalogContactPhones: [
        { id: "a", name: "Pedidos", phone: "57300", message: "" },
        { id: "b", name: "Taller", phone: "57310", message: "" },
      ],
    },
    kept: { catalogContactPhones: [{ id: "a", name: "Pedidos", phone: "573001234567" }] },
  },
  {
    what: "no contact where the last one was taken out",
    store: { catalogWhatsapp: "https://wa.me/573001234567" },
    typed: { catalogContactPhones: [] },
    kept: { catalogContactPhones: [], catalogWhatsapp: "" },
  },
  {
    what: "a chat without a number, which no row shows",
    store: { catalogWhatsapp: "https://wa.me/message/K3XABC" },
    typed: {},
    kept: { catalogContactPhones: [], catalogWhatsapp: "https://wa.me/message/K3XABC" },
  },
  {
    what: "that nobody picks anything up",
    typed: { catalogPickupEnabled: false },
    kept: { catalogPickupEnabled: false },
  },
  {
    what: "nothing sold wholesale without a catalog, and the usual discount instead of none",
    store: { catalogWholesaleEnabled: true },
    typed: { catalogWholesaleDiscountPercent: "" },
    kept: { catalogWholesaleEnabled: false, catalogWholesaleDiscountPercent: 10 },
  },
  {
    what: "an online store that is shown from now on, as it was designed",
    store: { premiumStoreConfig: { builder: { pages: ["home"] } } },
    typed: { premiumStoreEnabled: true },
    kept: { premiumStoreConfig: { enabled: true, builder: { pages: ["home"] } } },
  },
])("saves $what", ({ store, typed, kept }) => {
  // `store` comes last, so a case can replace the name, as the one about the address does.
  const record = { id: "s1", name: "El Faro", ...store };
  // The record is needed twice: to fill the form, and to tell the save what was there before, such
  // as a blocked catalog or a contact's earlier number. Nested objects in `kept` may leave fields
  // out, but a list must have exactly the entries given.
  expect(writeStoreSettings({ ...read(record), ...typed }, record)).toMatchObject(kept);
});

// The address of a published catalog must not follow the name, because buyers already use it. Here
// the name would give another address than el-faro-viejo, whereas the store without a catalog
// above does get a new one.
test("a save leaves alone the store's name, what no group owns, and the address of a published catalog", () => {
  const record = {
    id: "s1",
    name: "el faro",
    catalogEnabled: true,
    catalogPublishedAt: "2026-03-01T08:00:00.000Z",
    publicSlug: "el-faro-viejo",
    promotionOffersTitle: "Hoy",
  };
  const written = writeStoreSettings(read(record), record);
  // The colour and the dark mode are in the form that is saved, but they come from the device. No
  // group reads them from the record, so writeStoreSettings never picks them up.
  for (const field of ["name", "publicSlug", "promotionOffersTitle", "primaryColor", "darkModeEnabled"]) {
    expect(written).not.toHaveProperty(field);
  }
});

/**
 * A photo that was just chosen is in the form as a data URL, unlike one already sent, which the
 * record knows by its path.
 */
const photo = "data:image/png;base64,AAAA";
/**
 * A complete set has a path for the front, the back and the selfie. The case with `back: {}` lacks
 * one of them and makes up for it with the photo typed into the form, which is enough for
 * pending_review.
 */
const sentPhotos = { front: { path: "a" }, back: { path: "b" }, selfie: { path: "c" } };
// The status follows from whether the catalog is blocked, which three different fields can say,
// and from the photos. A blocked catalog lacking photos asks for identity, and one with all three
// waits for review, unless they were already refused. Without a block, an approval stays and the
// absence of any status becomes not_required.
test.each([
  {
    catalog: "a blocked one without photos",
    store: { catalogStatus: "blocked", catalogVerificationStatus: "identity_required" },
    status: "identity_required",
  },
  { catalog: "one that an older field blocks", store: { status: "blocked" }, status: "identity_required" },
  {
    catalog: "a blocked one with all photos, sent or not",
    store: { catalogAccessBlocked: true, catalogVerificationAssets: { ...sentPhotos, back: {} } },
    typed: { catalogVerificationBack: photo },
    status: "pending_review",
  },
  {
    catalog: "a blocked one whose photos were refused",
    store: {
      catalogStatus: "blocked",
      catalogVerificationStatus: "rejected",
      catalogVerificationAssets: sentPhotos,
    },
    status: "rejected",
  },
  { catalog: "one that was approved", store: { catalogVerificationStatus: "approved" }, status: "approved" },
  { catalog: "one that nobody asked about", store: {}, status: "not_required" },
])("the review of $catalog stands at $status", ({ store, typed, status }) => {
  // The catalog is switched on in every case, so one that ends up closed was closed by the save
  // and not by its starting state.
  const record = { id: "s1", name: "El Faro", catalogEnabled: true, ...store };
  const written = writeStoreSettings({ ...read(record), ...typed }, record);
  // Three of the statuses go with a closed catalog; approved and not_required leave it open.
  const isBlocked = ["identity_required", "pending_review", "rejected"].includes(status);
  expect(written).toMatchObject({ catalogVerificationStatus: status, catalogAccessBlocked: isBlocked });
  // Looks at the record after the save instead of at the written fields, so it doesn't matter
  // whether an unchanged catalogEnabled is written again or left out.
  expect({ ...record, ...written }.catalogEnabled).toBe(!isBlocked);
});

test.each([
  { what: "others' change", changed: { a: 1, b: 1 }, onto: { a: 1, b: 5 }, answer: { a: 1, b: 5 } },
  { what: "my change", changed: { a: 2, b: 1 }, onto: { a: 1, b: 1 }, answer: { a: 2, b: 1 } },
  { what: "mine where both changed", changed: { a: 2, b: 1 }, onto: { a: 3, b: 5 }, answer: { a: 2, b: 5 } },
])("keeps $what", ({ changed, onto, answer }) => {
  const from = { a: 1, b: 1 };
  expect(layChanges(changed, from, onto)).toEqual(answer);
  // The same three states one level deeper. Were `restaurant` replaced as a whole, my change of a
  // would also put b back from 5 to 1.
  const wrap = (restaurant: object) => ({ restaurant });
  expect(layChanges(wrap(changed), wrap(from), wrap(onto))).toEqual(wrap(answer));
});

// The common start has no weeklyHours at all, so each side's object is new. They must still be
// merged day by day, or my monday would wipe out their sunday.
test("two people who both set something for the first time keep it", () => {
  const open = (day: string): object => ({ weeklyHours: { [day]: "09:00" } });
  const both = { weeklyHours: { monday: "09:00", sunday: "09:00" } };
  expect(layChanges(open("monday"), {}, open("sunday"))).toEqual(both);
});

test("keeps what both sides did to a list of texts, such as the sections of a designed page", () => {
  // The page has the same id in all three states, so the merge can match it and go on into its
  // list of sections.
  const list = (...sectionIds: string[]) => ({ pages: [{ id: "home", sectionIds }] });
  const from = list("header", "text", "faq", "footer");
  const mine = list("header", "hero", "text", "faq", "footer");
  expect(layChanges(mine, from, list("header", "faq", "map", "footer"))).toEqual(
    list("header", "hero", "faq", "map", "footer"),
  );
});

test("keeps what both sides did to a list of records", () => {
  // The first letter serves as the id, so "b2" is a changed "b" and "a3" a changed "a", while
  // "new" and "other" are new records with the ids n and o.
  const items = (...texts: string[]) => ({ list: texts.map((text) => ({ id: text[0], text })) });
  const from = items("a", "b", "c", "d");
  expect(layChanges(items("new", "b2", "a", "d"), from, items("a3", "b", "c", "other"))).toEqual(
    items("new", "b2", "a3", "other"),
  );
});
