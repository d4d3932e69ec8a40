import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { setAccountDataOwner } from "../../core/backend/accountDataOwner";
import { normalizeCatalogCategories } from "../../inventory/model/catalogCategories";
import { openTestShop } from "../../local-first/testing/openTestShop";
import { readStoreSettings, type StoreSettingsForm } from "./storeSettingsForm";

const { session, cloud } = await openTestShop();
const { saveSettingsForm } = await import("./saveSettingsForm");
setAccountDataOwner(session.ownerUid);

const store = { id: "s1", name: "El Faro", cashierMaxDiscount: 10, catalogCategories: ["Pan"] };
const device = { primaryColor: "#0f766e", darkModeEnabled: false, textScale: 1 };
const baseline = readStoreSettings(store, device);
const services = {
  stores: [store, { id: "s2", name: "La Esquina" }],
  onStoreSaved: vi.fn(),
  onDevicePreferencesChange: vi.fn(),
  offerColorForCatalog: vi.fn(),
  showNotification: vi.fn(),
};
const readCloud = () => cloud((documents) => documents.get("stores", "s1"));
const save = (changes: Partial<StoreSettingsForm>) =>
  saveSettingsForm({ storeId: "s1", baseline, form: { ...baseline, ...changes } }, services);

beforeEach(async () => {
  vi.clearAllMocks();
  await cloud((documents) => documents.set("stores", "s1", store));
});

test("two devices that save at once both keep what they changed, and what others changed since", async () => {
  await cloud((documents) =>
    documents.set("stores", "s1", { ...store, cashierMaxDiscount: 15, catalogCategories: ["Pan", "Café"] }),
  );
  const both = [save({ cardSurchargeEnabled: true, cardSurchargePercent: 5 }), save({ fiadosEnabled: true })];
  expect(await Promise.all(both)).toEqual([true, true]);
  expect(await readCloud()).toMatchObject({
    ...{ cardSurchargeEnabled: true, cardSurchargePercent: 5, fiadosEnabled: true },
    ...{ cashierMaxDiscount: 15, catalogCategories: [{ name: "Pan" }, { name: "Café" }] },
  });
  expect(services.showNotification).toHaveBeenCalledWith("Tienda actualizada");
});

const picture = (text: string) => `data:image/png;base64,${btoa(text)}`;

test("pictures go to the cloud before the record, and those that prove who the owner is get no address", async () => {
  const [bread] = baseline.catalogCategories;
  if (!bread) throw new Error("The store has no category.");
  const changes = {
    catalogCategories: [{ ...bread, imageUrl: picture("cover") }],
    ...{ catalogVerificationFront: picture("front"), catalogStatus: "blocked" },
  };
  await cloud((documents) => documents.set("stores", "s1", { ...store, catalogCategories: ["Pan", "Café"] }));
  expect(await save(changes)).toBe(true);
  const saved = await readCloud();
  expect(saved).toMatchObject({
    catalogCategories: [{ name: "Pan", imageAsset: { kind: "category", ownerId: bread.id } }, { name: "Café" }],
    ...{ catalogVerificationFront: "", catalogVerificationStatus: "not_submitted", catalogEnabled: false },
    catalogVerificationAssets: { front: { url: "", visibility: "verification" } },
  });
  const [savedBread] = normalizeCatalogCategories(saved?.catalogCategories);
  expect(await (await fetch(savedBread?.imageUrl ?? "")).text()).toBe("cover");
});

test("a picture that can't be sent keeps everything else from being saved", async () => {
  const tooHeavy = picture("x".repeat(7 * 1_048_576 + 1));
  expect(await save({ catalogVerificationBack: tooHeavy, fiadosEnabled: true })).toBe(false);
  expect(services.showNotification).toHaveBeenCalledWith(expect.stringContaining("demasiado pesada"), "error");
  expect(await readCloud()).toEqual(store);
});

test("how this device shows the store stays on it", async () => {
  expect(await save({ darkModeEnabled: true, textScale: 1.1 })).toBe(true);
  expect(services.onDevicePreferencesChange).toHaveBeenCalledWith({ ...device, darkModeEnabled: true, textScale: 1.1 });
  expect(services.showNotification).toHaveBeenCalledWith("Preferencias locales guardadas");
  expect(await readCloud()).toEqual(store);
});

test.each<{ trouble: string; changes: Partial<StoreSettingsForm>; isOnline?: boolean; told: string }>([
  { trouble: "a name that another store has", changes: { name: "la esquina" }, told: "Ya existe una tienda" },
  { trouble: "no name", changes: { name: " " }, told: "El nombre de la tienda es obligatorio" },
  { trouble: "no network", changes: { fiadosEnabled: true }, isOnline: false, told: "Sin conexión a internet." },
])("with $trouble nothing is saved, and the person is told", async ({ changes, isOnline = true, told }) => {
  vi.stubGlobal("navigator", { ...navigator, onLine: isOnline });
  expect(await save(changes)).toBe(false);
  vi.unstubAllGlobals();
  expect(services.showNotification).toHaveBeenCalledWith(expect.stringContaining(told), "error");
  expect(services.onStoreSaved).not.toHaveBeenCalled();
  expect(await readCloud()).toEqual(store);
});
