/*
 * Runs the backup actions against a test shop: a fake IndexedDB stands for the device, a test
 * cloud for the account, and a mocked file picker catches what is exported. A test usually exports
 * or builds a file, hands it to the preview and merges it, then judges the result by the notice,
 * the device's records, the cloud and the backup panel. State, database and cloud are shared by
 * the tests, so the setup before each one puts the known starting point back.
 */
import "fake-indexeddb/auto";
import { signInAnonymously } from "firebase/auth";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { letDeviceIn } from "../../../backend/testing/letDeviceIn";
import { openTestShop } from "../../local-first/testing/openTestShop";
import { readRestaurantOrder } from "../../restaurant/orders/restaurantOrder";

/**
 * Vitest moves the mock below above the imports, so the function that it hands out has to be
 * hoisted too, or it wouldn't exist yet.
 */
const saveFile = vi.hoisted(() => vi.fn());
vi.mock("../../core/native/nativeFileDownloads", () => ({ saveTextFileWithNativePicker: saveFile }));

/**
 * The shop is opened before the dynamic imports below, so the modules that they load find it
 * ready. Static imports would run ahead of it.
 */
const { session, cloud, backend } = await openTestShop();
const { backendAuth } = await import("../../core/backend/backendAuth");
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { createDebtBook } = await import("../../finance/debts/sync/createDebtBook");
const { listLocalDbRecords, putLocalDbRecord } = await import("../../local-first/localDatabase");
const { purgeCachedStoreScopedRecords } = await import("../../local-first/recordCache");
const { showDeviceList } = await import("../loading/deviceLists");
const { useNotices } = await import("../services/notices");
const { useBackups } = await import("../state/backups");
const { useCollections } = await import("../state/collections");
const { useImportChanges } = await import("../state/importChanges");
const { resetAccount } = await import("../state/resetAccount");
const { useRestaurantOperations } = await import("../state/restaurant");
const { useSession } = await import("../state/session");
const backups = await import("./backups");

const uid = session.ownerUid;
/**
 * The value of pinHash is a marker: the test of the complete copy searches the exported text for
 * it.
 */
const ana = { id: "ana", storeId: "s1", name: "Ana", role: "master", isOwner: true, pinHash: "hash" } as const;
const store = { id: "s1", name: "La Esquina" };

beforeEach(async () => {
  resetAccount();
  saveFile.mockReset().mockResolvedValue({ saved: true });
  // The browser's flag and the session's isOnline are separate switches. Some tests turn off only
  // one of them, so both have to start as online.
  Object.assign(navigator, { onLine: true });
  Object.assign(window, { matchMedia: () => ({ matches: false }) });
  setAccountDataOwner(uid);
  useCollections.setState({ stores: [store], profiles: [ana] });
  useSession.setState({
    authUser: { uid, email: null, displayName: null, isAnonymous: false },
    currentUserData: { id: uid, uid, role: "master", storeId: "s1", name: "Ana" },
    activeStoreId: "s1",
    selectedProfile: ana,
    isOnline: true,
  });
  // Clears what the previous test left for s1, since the tests compare whole lists. Rosa is then
  // put on the device alone, as a change still pending, while v1 exists in the cloud alone.
  await purgeCachedStoreScopedRecords("s1");
  await putLocalDbRecord("customers", { id: "rosa", storeId: "s1", localFirst: { status: "pending" } });
  await cloud((account) => {
    account.set("stores", "s1", store);
    account.set("profiles", "ana", ana);
    account.set("sales", "v1", { id: "v1", storeId: "s1", total: 5 });
    // A sale of another store in the same account, which a copy of s1 has to leave out.
    account.set("sales", "far", { id: "far", storeId: "s2" });
  });
});

const getNotice = () => useNotices.getState().notification;
/**
 * Parses the content handed to the picker last. It throws if nothing was exported, so a missing
 * file can't pass as an empty one.
 */
const readSavedFile = () => JSON.parse(saveFile.mock.lastCall?.[0].content);
const listKept = () => listLocalDbRecords("local_backups");

test("a complete copy has what the cloud holds and what only this device knows, and no PIN", async () => {
  await backups.exportCompleteStoreBackup();
  expect(getNotice()?.msg).toBe("Copia integral de la tienda exportada y lista para migrar a GRELIX.");
  const { migration, userInfo } = readSavedFile();
  expect(migration.manifest).toMatchObject({ status: "complete", failedRequiredSources: [] });
  // Arrays have to match in length here, so the single sale also proves that the one of s2 stayed
  // out, and the single customer that a pending change of the device got in.
  expect(migration.data.collections).toMatchObject({
    sales: [{ id: "v1" }],
    customers: [{ id: "rosa" }],
    stores: [store],
    profiles: [{ id: "ana" }],
  });
  expect(userInfo).toMatchObject({ uid, profileRole: "administrador" });
  // Searching the whole text finds the value at any depth. The quotes limit the match to a string
  // that is exactly this value.
  expect(JSON.stringify(migration)).not.toContain('"hash"');
  expect(await listKept()).toHaveLength(1);
  expect(useBackups.getState()).toMatchObject({ localBackupBusy: false, localBackupStatus: { backupCount: 1 } });
});

test("a restaurant's complete copy has its evening as this device shows it", async () => {
  const restaurant = { ...store, businessType: "restaurant", restaurant: { enabled: true } };
  useCollections.setState({ stores: [restaurant] });
  const order = readRestaurantOrder({ id: "o1", restaurantStatus: "preparing" });
  // The order is put into the state only, neither into the cloud nor into the device's database,
  // so finding it in the file shows that the running evening is taken from the state.
  useRestaurantOperations.setState({ orders: [order] });
  await backups.exportCompleteStoreBackup();
  expect(readSavedFile().migration.data.runtime.restaurant).toMatchObject({
    orders: [order],
    operationsMetadata: { tables: [] },
    shift: null,
    analyticsSummary: null,
  });
});

test("without a network there is no complete copy, and none that looks like one; a part of it can be had", async () => {
  Object.assign(navigator, { onLine: false });
  // A choice with only a blank name counts as no choice, so this is handled as a request for the
  // complete copy and refused without a network.
  await backups.exportPartialStoreBackup({ stores: [" "] });
  expect(getNotice()).toMatchObject({
    msg: expect.stringMatching(/^No se exporto una copia incompleta/),
    type: "error",
  });
  expect([saveFile.mock.calls.length, (await listKept()).length]).toEqual([0, 0]);

  // A named list can be had offline because it is read from the device, and the file says that it
  // is partial.
  await backups.exportPartialStoreBackup({ label: "Clientes", stores: ["customers"] });
  expect(getNotice()?.msg).toBe("Clientes exportado sin borrar datos locales.");
  expect(readSavedFile()).toMatchObject({ localData: { customers: [{ id: "rosa" }] }, metadata: { scope: "partial" } });
});

test("a device without room for another copy still gives the file", async () => {
  // Makes each write to the device's database fail as if it were full. The file goes through the
  // mocked picker and doesn't depend on such a write.
  const full = vi.spyOn(IDBObjectStore.prototype, "put").mockImplementation(() => {
    throw new DOMException("No room", "QuotaExceededError");
  });
  await backups.exportPartialStoreBackup({ label: "Clientes", stores: ["customers"] });
  full.mockRestore();
  expect(getNotice()?.msg).toBe("Clientes exportado sin borrar datos locales.");
  expect(readSavedFile()).toMatchObject({ localData: { customers: [{ id: "rosa" }] } });
  expect(await listKept()).toHaveLength(0);
});

test("who closes the window for saving is told so; who may not export reads nothing", async () => {
  saveFile.mockRejectedValue(new Error("file_save_cancelled"));
  await backups.exportPartialStoreBackup({ stores: ["customers"] });
  expect(getNotice()).toMatchObject({ msg: "Guardado cancelado.", type: "info" });
  // Closing the window loses only the file: the copy kept on the device is there already.
  expect(await listKept()).toHaveLength(1);

  useSession.setState({ selectedProfile: { id: "luis", storeId: "s1", name: "Luis", role: "seller" } });
  await backups.exportCompleteStoreBackup();
  expect(getNotice()?.msg).toBe("Tu perfil no tiene permiso para exportar respaldos.");
  // No file was loaded, yet the notice is about permission, so the profile is checked before the
  // preview.
  await backups.mergeRestoreLocalBackup();
  expect(getNotice()?.msg).toBe("Tu perfil no tiene permiso para restaurar respaldos.");
});

// The last file has the right type and version and fails only at its checksum: "1" can't be a
// SHA-256 digest.
test.each([
  { what: "nothing", content: "", notice: "El archivo seleccionado esta vacio." },
  { what: "a picture", content: "\u0089PNG", notice: "El archivo no parece ser un backup valido de Quorvi." },
  {
    what: "another list",
    content: '{"reportType":"x"}',
    notice: "El archivo no parece ser un backup valido de Quorvi.",
  },
  {
    what: "a damaged one",
    content: '{"reportType":"quorvi_local_backup","schemaVersion":2,"metadata":{"localDataSha256":"1"},"localData":{}}',
    notice: "El archivo está dañado y no se restauró nada. Usa otra copia de seguridad.",
  },
])("a file with $what is no backup, and nothing can be merged", async ({ content, notice }) => {
  await backups.pickLocalBackupForPreview(new File([content], "copia.json"));
  expect(getNotice()).toMatchObject({ msg: notice, type: "error" });
  await backups.mergeRestoreLocalBackup();
  expect(getNotice()?.msg).toBe("Carga primero un backup valido y selecciona una tienda.");
});

// The copy holds v1, lost and deleted, and the device is emptied before the merge. Online, v1 is
// found in the cloud, which leaves 2 sales known from the copy alone. Offline there is only the
// empty device to compare with, so all 3 count.
test.each([
  { where: "with all that the cloud has", isOnline: true, text: "2 ventas del backup solo están en este dispositivo" },
  { where: "without a network", isOnline: false, text: "3 ventas del backup no estaban en este dispositivo" },
])("whoever merges a copy $where hears how many sales come from it alone", async ({ isOnline, text }) => {
  for (const id of ["v1", "lost", "deleted"]) await putLocalDbRecord("sales", { id, storeId: "s1", total: 5 });
  await backups.exportPartialStoreBackup({ stores: ["sales"] });
  await purgeCachedStoreScopedRecords("s1");
  useSession.setState({ isOnline });
  await backups.pickLocalBackupForPreview(new File([saveFile.mock.lastCall?.[0].content], "copia.json"));
  await backups.mergeRestoreLocalBackup();
  const note = `${text} y solo suben a la nube si se cambian.`;
  expect(getNotice()).toMatchObject({ msg: `Backup mezclado. ${note}`, type: "warning" });
  expect(useBackups.getState().panel.preview?.warnings[0]).toBe(note);
  // Merging writes to the device and uploads nothing by itself, just as the note tells the user.
  expect(await cloud((account) => account.get("sales", "lost"))).toBeUndefined();
});

test.each([
  ["", "s1", [{ id: "july" }, { id: "v1" }]],
  // The cloud's sales are only read for the open store.
  [", though another store is opened meanwhile", "s2", [{ id: "july" }]],
])(
  "an old copy doesn't bring back the year that was deleted since, and still brings its accounts%s",
  async (_, openedId, sales) => {
    // All records but july date from May, before the closing on June 30. The sale and the rent are
    // dropped for that, while the bank stays despite its date because it is an account and not a
    // movement.
    const lastMay = { storeId: "s1", createdAt: "2026-05-04T15:00:00.000Z" };
    await putLocalDbRecord("sales", { ...lastMay, id: "may" });
    await putLocalDbRecord("sales", { ...lastMay, id: "july", createdAt: "2026-07-01T15:00:00.000Z" });
    await putLocalDbRecord("finances", { ...lastMay, id: "rent", type: "profit", amount: 1_000 });
    await putLocalDbRecord("finances", { ...lastMay, id: "bank", type: "payment_wallet", walletName: "Nequi" });
    await backups.exportPartialStoreBackup({ stores: ["sales", "finances"] });
    await purgeCachedStoreScopedRecords("s1");

    // The closing date is set after the export, so the copy still contains what was deleted since.
    useCollections.setState({ stores: [{ ...store, financesClosedAt: "2026-06-30T00:00:00.000Z" }] });
    await backups.pickLocalBackupForPreview(new File([saveFile.mock.lastCall?.[0].content], "copia.json"));
    // Not awaited yet, so that the other store can be opened while the merge is under way.
    const merging = backups.mergeRestoreLocalBackup();
    useSession.setState({ activeStoreId: openedId });
    await merging;
    expect(getNotice()?.msg).toMatch(/^Backup mezclado/);
    expect(await listLocalDbRecords("sales")).toMatchObject(sales);
    expect(await listLocalDbRecords("finances")).toMatchObject([{ id: "bank" }]);
  },
);

/**
 * The debt carries no storeId and the import has its store within its key, so moving these records
 * to another store takes more than replacing one field.
 */
const centralFile = {
  reportType: "quorvi_local_backup",
  schemaVersion: 2,
  storeId: "s2",
  storeInfo: { name: "Café Central" },
  localData: {
    inventory: [{ id: "coffee", storeId: "s2" }],
    carts: [{ id: "parked", storeId: "s2" }],
    imports: [{ id: "container", key: "s2:container", storeId: "s2" }],
    finance_debts: [{ id: "rent", principal: 900 }],
  },
};

async function mergeCentralFile(): Promise<string | undefined> {
  await backups.pickLocalBackupForPreview(new File([JSON.stringify(centralFile)], "copia.json"));
  await backups.mergeRestoreLocalBackup();
  return getNotice()?.msg;
}

/**
 * The name differs from the one in the file, so a notice shows whether it was taken from the
 * account or from the file.
 */
const keepCentral = () => cloud((account) => account.set("stores", "s2", { name: "Café del Centro" }));
const connect = "Este archivo es de Café Central. Conéctate a internet para saber si se puede mezclar aquí.";

test.each([
  {
    what: "that the account still has",
    prepare: keepCentral,
    told: "Este archivo es de Café del Centro. Abre esa tienda para recuperarlo.",
  },
  {
    what: "that the device knows, without a network",
    prepare: () => {
      useCollections.setState({ stores: [store, { id: "s2", name: "Café del Centro" }] });
      Object.assign(navigator, { onLine: false });
    },
    told: "Este archivo es de Café del Centro. Abre esa tienda para recuperarlo.",
  },
  { what: "without a network", prepare: () => void Object.assign(navigator, { onLine: false }), told: connect },
])("the file of another store $what isn't merged", async ({ prepare, told }) => {
  await prepare();
  expect(await mergeCentralFile()).toBe(told);
  expect(useBackups.getState().panel).toMatchObject({ restoring: false, lastRestore: null });
  expect(await listLocalDbRecords("inventory")).toEqual([]);
});

test("what is left of a store that is gone comes into the open one, and its lists show it at once", async () => {
  // The setup doesn't touch s2, so a store left in the cloud by an earlier test would still block
  // the merge.
  await cloud((account) => account.delete("stores", "s2"));
  // The inventory has to be on show before the merge, to see that a list already loaded takes in
  // the new records.
  await showDeviceList("inventory", "s1");
  const hearImports = vi.fn();
  onTestFinished(useImportChanges.subscribe(hearImports));
  const debts = createDebtBook({ storeId: "s1", ownerUid: "", showNotification: vi.fn() });
  onTestFinished(debts.followOtherWindows());
  expect(await mergeCentralFile()).toMatch(/^Backup mezclado/);
  expect(hearImports).toHaveBeenCalled();
  expect(debts.state.getState().records).toMatchObject([{ id: "rent" }]);
  const { inventory, saved_carts } = useCollections.getState();
  expect([...inventory, ...saved_carts]).toMatchObject([
    { id: "coffee", storeId: "s1" },
    { id: "parked", storeId: "s1" },
  ]);
});

test("a device of the staff gets a copy without what only the owner may read, and none once it was put out", async () => {
  // This changes only who is signed in to the cloud. The state still has ana as its profile, so
  // the refusal comes from the missing access and not from her role.
  const { user } = await signInAnonymously(backendAuth);
  await backups.exportCompleteStoreBackup();
  expect(getNotice()?.msg).toMatch(/^No se exporto una copia incompleta/);
  expect(saveFile).not.toHaveBeenCalled();

  await letDeviceIn(backend, { ownerUid: uid, deviceUid: user.uid, storeId: "s1" });
  await backups.exportCompleteStoreBackup();
  expect(getNotice()).toMatchObject({ msg: expect.stringMatching(/^Copia guardada sin/), type: "warning" });
  const { metadata, migration } = readSavedFile();
  expect(metadata.notes).toContain("Sin account:profiles: este dispositivo no puede leerlo.");
  expect(migration.manifest).toMatchObject({
    status: "local-or-partial",
    failedRequiredSources: ["account:profiles"],
  });
  expect(migration.data.collections).toMatchObject({ sales: [{ id: "v1" }], customers: [{ id: "rosa" }] });

  // A store that it may not read is there.
  await keepCentral();
  // The file's name is used because this device can't read the store's current one. Being refused
  // is still told apart from being gone: after the deletion below, the same file is merged.
  expect(await mergeCentralFile()).toBe("Este archivo es de Café Central. Abre esa tienda para recuperarlo.");
  await cloud((account) => account.delete("stores", "s2"));
  expect(await mergeCentralFile()).toMatch(/^Backup mezclado/);
});
