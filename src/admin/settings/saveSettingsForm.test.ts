/*
 * Checks the saving of settings from end to end: the real saveSettingsForm runs against a test
 * shop with its own backend, while inventory reading, publication and messages are mocks in
 * `services`. A test usually puts a record in the cloud, saves a form that was opened on an older
 * state, then compares the cloud record and the recorded calls. What changed in the cloud after
 * the form was opened must survive. The tests share one shop and one set of mocks. The setup
 * before each test restores the store record and clears the calls, but leaves products and the
 * directory entry.
 */
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { PlainDocuments } from "../../../backend/plainDocuments";
import { buildCatalogAboutBlocks, getAboutBlocksImageUrls } from "../../catalog/about/aboutBlocks";
import type { ProductShelf } from "../../catalog/settings/sellAllWholesale";
import { setAccountDataOwner } from "../../core/backend/accountDataOwner";
import { compareCloudTime } from "../../core/backend/cloudTime";
import { toText } from "../../core/rules/text";
import { normalizeCatalogWatermark } from "../../inventory/media/watermark/watermarkSettings";
import { markRestored } from "../../local-first/recordStamps";
import { openTestShop } from "../../local-first/testing/openTestShop";
import type { RepublishCatalog } from "./publicChanges";
import { readStoreSettings, type StoreSettingsForm } from "./storeSettingsForm";

const { backend, session, cloud } = await openTestShop();
/**
 * Imported dynamically because static imports are evaluated before the body of this module, and so
 * before the shop above is open.
 */
const { saveSettingsForm } = await import("./saveSettingsForm");
setAccountDataOwner(session.ownerUid);

/**
 * An old, sparse record: its category is a plain text, which the form reads as an object with a
 * name and an id. The fields that are absent here get their defaults in readStoreSettings.
 */
const store = { id: "s1", name: "El Faro", cashierMaxDiscount: 10, catalogCategories: ["Pan"] };
const device = { primaryColor: "#0f766e", darkModeEnabled: false, textScale: 1 };
const baseline = readStoreSettings(store, device);
/**
 * The mocks succeed by default, with an empty inventory and a publication that works. Tests
 * replace single answers with the "Once" variants, so the defaults return afterwards. The second
 * store exists for the check of duplicate names.
 */
const services = {
  stores: [store, { id: "s2", name: "La Esquina" }],
  onStoreSaved: vi.fn(),
  onDevicePreferencesChange: vi.fn(),
  readProducts: vi.fn<ProductShelf["readProducts"]>(async () => []),
  onProductsWritten: vi.fn(),
  republishCatalog: vi.fn<RepublishCatalog>(async () => ({ published: true })),
  offerColorForCatalog: vi.fn(),
  showNotification: vi.fn(),
  showSettingsSection: vi.fn(),
};
const readCloud = () => cloud((documents) => documents.get("stores", "s1"));
/**
 * Reads the owner's entry straight from the backend's database instead of through `cloud`, as the
 * staff's directory lies outside the account's own documents.
 */
const readDirectoryEntry = () =>
  backend.database.change((draft) => new PlainDocuments(draft, "").get("developer_clients", session.ownerUid));
/**
 * The baseline is always the one read from `store` above. When a test changes the cloud record
 * first, this form is therefore out of date, as if it had been open for a while.
 */
const save = (changes: Partial<StoreSettingsForm>) =>
  saveSettingsForm({ storeId: "s1", baseline, form: { ...baseline, ...changes } }, services);

beforeEach(async () => {
  // Clears the recorded calls but keeps the default answers of the mocks.
  vi.clearAllMocks();
  await cloud((documents) => documents.set("stores", "s1", store));
});

test("two devices that save at once both keep what they changed, and what others changed since", async () => {
  // Neither form touches these two fields. Both still hold a discount of 10 and one category, so
  // writing a whole form would turn 15 back into 10 and drop "Café".
  await cloud((documents) =>
    documents.set("stores", "s1", { ...store, cashierMaxDiscount: 15, catalogCategories: ["Pan", "Café"] }),
  );
  // Both saves start before either is awaited, so their transactions compete for the same record.
  // Without a transaction, the later write could be based on a record that lacks the earlier one.
  const both = [save({ cardSurchargeEnabled: true, cardSurchargePercent: 5 }), save({ fiadosEnabled: true })];
  expect(await Promise.all(both)).toEqual([true, true]);
  expect(await readCloud()).toMatchObject({
    cardSurchargeEnabled: true,
    cardSurchargePercent: 5,
    fiadosEnabled: true,
    cashierMaxDiscount: 15,
    catalogCategories: [{ name: "Pan" }, { name: "Café" }],
  });
  expect(services.showNotification).toHaveBeenCalledWith("Tienda actualizada");
});

test("what the cloud's functions said of a restaurant's dishes since the form was opened stays", async () => {
  const describe = (dish: object) => ({
    ...store,
    businessType: "restaurant",
    restaurant: { enabled: true, productGastronomyProfiles: [{ productId: "soup", ...dish }] },
  });
  // The form is opened without the preparation time, and the cloud gets it only afterwards.
  const opened = readStoreSettings(describe({}), device);
  await cloud((documents) => documents.set("stores", "s1", describe({ prepMinutes: 25 })));
  // The time zone and the dishes lie in the same `restaurant` field. Comparing that field only as
  // a whole would count it as changed by the person and overwrite the 25 minutes, so the changes
  // must be laid on at a deeper level.
  const form = { ...opened, restaurant: { ...opened.restaurant, timeZone: "America/Lima" } };
  expect(await saveSettingsForm({ storeId: "s1", baseline: opened, form }, services)).toBe(true);
  const productGastronomyProfiles = [{ productId: "soup", prepMinutes: 25 }];
  expect((await readCloud())?.restaurant).toMatchObject({ timeZone: "America/Lima", productGastronomyProfiles });
});

/**
 * The content is plain text instead of a real image, so that a downloaded picture can be
 * recognised by its words.
 */
const picture = (text: string) => `data:image/png;base64,${btoa(text)}`;
const download = async (address: unknown) => (await fetch(toText(address))).text();

test("every picture goes to the cloud before the record, which then names it by its address", async () => {
  const [bread] = baseline.catalogCategories;
  if (!bread) throw new Error("The store has no category.");
  const mark = { enabled: true, layers: [{ type: "text" }, { type: "image", imageUrl: picture("mark") }] };
  // "Café" was added after the form was opened. The form's list has only "Pan", with a new cover,
  // and the saved list must have both.
  await cloud((documents) => documents.set("stores", "s1", { ...store, catalogCategories: ["Pan", "Café"] }));
  expect(
    await save({
      customLogo: picture("logo"),
      catalogCategories: [{ ...bread, imageUrl: picture("cover") }],
      catalogAboutBlocks: buildCatalogAboutBlocks({ catalogAboutPhotos: [picture("us"), picture("shop")] }),
      catalogWatermark: normalizeCatalogWatermark(mark),
    }),
  ).toBe(true);
  // Read back through the form's own reader, so the test also covers that stored pictures are
  // found again when the settings are opened.
  const saved = readStoreSettings({ id: "s1", ...(await readCloud()) }, device);
  expect(saved.catalogCategories).toMatchObject([{ name: "Pan", imageAsset: { ownerId: bread.id } }, { name: "Café" }]);
  expect(saved.catalogAboutPhotoAssets.map(({ ownerId }) => ownerId)).toEqual(["about-0", "about-1"]);
  // The order matters: it has to match the texts expected below. The mark's picture is its second
  // layer, hence index 1, because the first layer is a text.
  const addresses = [
    ...[saved.customLogo, saved.catalogCategories[0]?.imageUrl],
    ...[...getAboutBlocksImageUrls(saved.catalogAboutBlocks), saved.catalogWatermark.layers[1]?.imageUrl],
  ];
  expect(await Promise.all(addresses.map(download))).toEqual(["logo", "cover", "us", "shop", "mark"]);
});

test("photos that prove who the owner is get no address, and the catalog waits for its review", async () => {
  expect(await save({ catalogVerificationFront: picture("front"), catalogStatus: "blocked" })).toBe(true);
  // The asset records that the photo was sent, while both places for an address stay empty. The
  // catalog is off because the identity is still to be reviewed.
  expect(await readCloud()).toMatchObject({
    catalogVerificationFront: "",
    catalogVerificationStatus: "identity_required",
    catalogEnabled: false,
    catalogVerificationAssets: { front: { url: "", visibility: "verification" } },
  });
  // Quorvi's staff find the store's current state in their directory.
  const storesSummary = [{ storeId: "s1", catalogVerificationStatus: "identity_required", catalogEnabled: false }];
  // The entry is updated in the same transaction as the store, so it must show the same state
  // without another step.
  expect(await readDirectoryEntry()).toMatchObject({ storesSummary, storesCount: 1 });
});

test("what was saved on a phone whose clock is ahead hides no later change from the makers", async () => {
  const AHEAD_MS = 10 * 60_000;
  // Imitates a sign-in from which the clock's deviation is worked out: the token's `exp` is the
  // cloud's time in seconds, and `expirationTime` is the same moment by the device's clock in
  // milliseconds. Both are cut to whole seconds, so that they differ by `aheadMs` and not by a
  // fraction of a second as well.
  const noteClock = (aheadMs: number) => {
    const accessToken = `.${btoa(JSON.stringify({ exp: Math.floor(Date.now() / 1000) }))}.`;
    const expirationTime = Math.floor(Date.now() / 1000) * 1000 + aheadMs;
    compareCloudTime({ toJSON: () => ({ stsTokenManager: { accessToken, expirationTime } }) });
  };
  noteClock(AHEAD_MS);
  // Only Date is replaced. Faked timers would stand still, and asynchronous work that waits for
  // them would never finish.
  vi.useFakeTimers({ now: Date.now() + AHEAD_MS, toFake: ["Date"] });
  expect(await save({ fiadosEnabled: true })).toBe(true);
  vi.useRealTimers();
  // The second save comes from a device with the right time. Had the first one been stamped with
  // its own clock, its time would lie ten minutes ahead and this change would look older than it.
  noteClock(0);
  expect(await save({ catalogEnabled: true })).toBe(true);
  expect(await readDirectoryEntry()).toMatchObject({ storesSummary: [{ catalogEnabled: true }] });
});

test("a picture that can't be sent keeps everything else from being saved", async () => {
  // One byte more than 7 MiB: 7 × 1,048,576 + 1 = 7,340,033 bytes before the base64 encoding.
  const tooHeavy = picture("x".repeat(7 * 1_048_576 + 1));
  expect(await save({ catalogVerificationBack: tooHeavy, fiadosEnabled: true })).toBe(false);
  expect(services.showNotification).toHaveBeenCalledWith(expect.stringContaining("demasiado pesada"), "error");
  // The harmless change in the same form is missing too, because pictures are sent before the
  // record is written.
  expect(await readCloud()).toEqual(store);
});

test("how this device shows the store stays on it", async () => {
  expect(await save({ darkModeEnabled: true, textScale: 1.1 })).toBe(true);
  expect(services.onDevicePreferencesChange).toHaveBeenCalledWith({ ...device, darkModeEnabled: true, textScale: 1.1 });
  expect(services.showNotification).toHaveBeenCalledWith("Preferencias locales guardadas");
  // Equality with the original record also shows that no `updatedAt` was written: a form that
  // differs only in device preferences starts no transaction.
  expect(await readCloud()).toEqual(store);
});

test("a colour that is only half typed leaves the one that the device has", async () => {
  // Five digits aren't a colour, so the baseline's "#0f766e" is used. The text size is still
  // saved, and as the colour ends up unchanged, none is offered for the catalog.
  expect(await save({ primaryColor: "#7c2d1", textScale: 1.1 })).toBe(true);
  expect(services.onDevicePreferencesChange).toHaveBeenCalledWith({ ...device, textScale: 1.1 });
  expect(services.offerColorForCatalog).not.toHaveBeenCalled();
});

const wholesale: Partial<StoreSettingsForm> = {
  catalogEnabled: true,
  catalogWholesaleEnabled: true,
  catalogWholesalePricingMode: "global_discount",
};

test("all products are sold wholesale once the store is saved, however many there are", async () => {
  const products = Array.from({ length: 401 }, (_, place) => ({ id: `p${place}`, name: "Pan", storeId: "s1" }));
  await cloud((documents) => {
    for (const product of products) documents.set("inventory", product.id, product);
  });
  // One product was restored from a backup, so the cloud doesn't have it.
  const restored = markRestored({ id: "old", name: "Pan", storeId: "s1" });
  // 402 products are read, but the restored one must be left out: updating a document that the
  // cloud lacks would fail.
  services.readProducts.mockResolvedValueOnce([restored, ...products]);
  expect(await save({ ...wholesale, catalogWholesalePublishAllProducts: true })).toBe(true);
  // The 401 others are written in groups of at most 400. "p400" is the last of them, so finding it
  // marked below proves that the second group arrived.
  expect(services.onProductsWritten.mock.calls.map(([changes]) => changes.length)).toEqual([400, 1]);
  expect(await cloud((documents) => documents.get("inventory", "p400"))).toMatchObject({ wholesaleEnabled: true });
  // The tick is a one-time order to change products, not a setting, and mustn't remain in the
  // record.
  expect(await readCloud()).not.toHaveProperty("catalogWholesalePublishAllProducts");

  // The first save called onStoreSaved, which would spoil the check that the failed one doesn't.
  vi.clearAllMocks();
  // The inventory is read before anything is uploaded or written, so a failure here leaves the
  // settings unsaved.
  services.readProducts.mockRejectedValueOnce(new Error("Espera a que termine de cargar el inventario."));
  expect(await save({ ...wholesale, catalogWholesalePublishAllProducts: true })).toBe(false);
  expect(services.onStoreSaved).not.toHaveBeenCalled();
});

const contact = { id: "a", name: "Ventas", message: "" };

// The values lie just beyond what is accepted where there is a limit, such as 96 percent where 95
// is the most. `told` is only a part of the message. Except for the missing network, these cases
// are stopped by the checks before any upload.
test.each<{ trouble: string; changes: Partial<StoreSettingsForm>; isOnline?: boolean; told: string }>([
  { trouble: "a name that another store has", changes: { name: "la esquina" }, told: "Ya existe una tienda" },
  { trouble: "no name", changes: { name: " " }, told: "El nombre de la tienda es obligatorio" },
  {
    trouble: "policies that no catalog takes",
    changes: {
      catalogEnabled: true,
      catalogPolicies: { ...baseline.catalogPolicies, contentHtml: "a".repeat(30_001) },
    },
    told: "El texto de las políticas es demasiado largo",
  },
  {
    trouble: "a number without its country",
    changes: { catalogEnabled: true, catalogContactPhones: [{ ...contact, phone: "123 45 67" }] },
    told: "Revisa los números de WhatsApp",
  },
  {
    trouble: "a wholesale discount of everything",
    changes: { ...wholesale, catalogWholesaleDiscountPercent: 96 },
    told: "Ingresa un porcentaje mayorista entre 1 y 95.",
  },
  {
    trouble: "half a unit as the least that is paid online",
    changes: { ...wholesale, catalogWholesaleMinimumQuantity: "2.5" },
    told: "Ingresa una cantidad minima entre 1 y 9999.",
  },
  { trouble: "no network", changes: { fiadosEnabled: true }, isOnline: false, told: "Sin conexión a internet." },
])("with $trouble nothing is saved, and the person is told", async ({ changes, isOnline = true, told }) => {
  vi.stubGlobal("navigator", { ...navigator, onLine: isOnline });
  expect(await save(changes)).toBe(false);
  // The network is back before the cloud is read below.
  vi.unstubAllGlobals();
  expect(services.showNotification).toHaveBeenCalledWith(expect.stringContaining(told), "error");
  expect(services.onStoreSaved).not.toHaveBeenCalled();
  expect(await readCloud()).toEqual(store);
});

const catalogPublishedAt = "2026-03-01T08:00:00.000Z";
/**
 * The address matches the name "El Faro", so by itself this record gives no reason to publish.
 * Each case below adds its own.
 */
const published = { ...store, catalogEnabled: true, catalogPublishedAt, publicSlug: "el-faro" };
const marked = normalizeCatalogWatermark({ enabled: true, layers: [{ type: "text", text: "El Faro" }] });

// `stored` changes the record before the form is opened, and `changes` is what the person does. An
// empty `patch` means publishing without further changes to the record, while a missing one means
// that nothing is published.
test.each<{ what: string; stored?: object; changes?: Partial<StoreSettingsForm>; patch?: object }>([
  { what: "another mark on the photos", changes: { catalogWatermark: marked }, patch: {} },
  {
    what: "the number without which nobody could order",
    changes: { catalogContactPhones: [{ ...contact, phone: "573001234567" }] },
    patch: {},
  },
  {
    what: "another number in place of the one that buyers write to",
    stored: { catalogContactPhones: [{ ...contact, phone: "573001234567" }] },
    changes: { catalogContactPhones: [{ ...contact, phone: "573109998877" }] },
    patch: {},
  },
  { what: "an address that isn't the name's", stored: { publicSlug: "faro" }, patch: { publicSlug: "el-faro" } },
  {
    what: "a published catalog switched off",
    changes: { catalogEnabled: false },
    patch: { catalogEnabled: false },
  },
  {
    what: "it switched on again",
    stored: { catalogEnabled: false },
    changes: { catalogEnabled: true },
    patch: { catalogEnabled: true },
  },
  { what: "nothing that buyers wait for" },
  {
    what: "another mark, before buyers have seen anything",
    stored: { catalogPublishedAt: "" },
    changes: { catalogWatermark: marked },
  },
  { what: "another mark, without a catalog", stored: { catalogEnabled: false }, changes: { catalogWatermark: marked } },
])("with $what the catalog is published anew: $patch", async ({ stored, changes, patch }) => {
  const before = { ...published, ...stored };
  await cloud((documents) => documents.set("stores", "s1", before));
  const opened = readStoreSettings(before, device);
  // One ordinary setting always changes. Otherwise the cases without `changes` would count as
  // saved for the device only, and the catalog wouldn't be considered at all.
  const form = { ...opened, fiadosEnabled: true, ...changes };
  expect(await saveSettingsForm({ storeId: "s1", baseline: opened, form }, services)).toBe(true);
  expect(services.republishCatalog.mock.calls).toEqual(patch ? [["s1", patch, expect.any(Function)]] : []);
  const told = patch ? "Tienda actualizada. Catálogo público actualizado." : "Tienda actualizada";
  expect(services.showNotification).toHaveBeenLastCalledWith(told);
  // The catalog's address changes only when the catalog is published.
  if (before.catalogEnabled) expect(await readCloud()).toMatchObject({ publicSlug: before.publicSlug });
});

test("a catalog that was switched on opens for buyers, though not all products could be marked for wholesale", async () => {
  const before = { ...published, catalogEnabled: false };
  await cloud((documents) => documents.set("stores", "s1", before));
  const opened = readStoreSettings(before, device);
  // The cloud doesn't have this product and it isn't marked as restored, so marking it fails after
  // the settings are already written.
  services.readProducts.mockResolvedValueOnce([{ id: "deleted-elsewhere", name: "Pan", storeId: "s1" }]);
  const form = { ...opened, ...wholesale, catalogWholesalePublishAllProducts: true };
  expect(await saveSettingsForm({ storeId: "s1", baseline: opened, form }, services)).toBe(false);
  // The catalog has to be published despite the failure, since a second attempt would find the
  // switch already saved and no reason to publish.
  expect(services.republishCatalog).toHaveBeenCalledWith("s1", { catalogEnabled: true }, expect.any(Function));
  expect(services.showNotification).toHaveBeenLastCalledWith("No se pudo guardar la tienda", "error");
});

test.each<{ trouble: string; answer: () => ReturnType<RepublishCatalog>; told: string }>([
  {
    trouble: "can't be published",
    // Created inside the function, so that the rejection exists only once someone awaits it.
    answer: () => Promise.reject(new Error("Sin respuesta.")),
    told: "Tienda actualizada. Sin respuesta.",
  },
  {
    trouble: "waits for the inventory",
    answer: async () => ({ reason: "inventory_loading" }),
    told: "Nombre guardado, pero espera a que cargue el inventario para republicar los links publicos.",
  },
])("settings are saved though the catalog $trouble, and the person hears both", async ({ answer, told }) => {
  // The stored address differs from the one that the name gives, which makes any save require a
  // publication.
  await cloud((documents) => documents.set("stores", "s1", { ...published, publicSlug: "faro" }));
  services.republishCatalog.mockImplementationOnce(answer);
  expect(await save({ fiadosEnabled: true })).toBe(true);
  expect(services.showNotification).toHaveBeenLastCalledWith(told, "error");
  // The new address is saved only by a successful publication, so the old one stays.
  expect(await readCloud()).toMatchObject({ fiadosEnabled: true, publicSlug: "faro" });
});
