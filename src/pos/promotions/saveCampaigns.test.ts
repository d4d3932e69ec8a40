/*
 * Runs the campaign saver against a test cloud, with a shell of mocks in place of the application.
 * Each save merges what was chosen here, what this device knew before and what the cloud holds by
 * then. The outcome is checked in the cloud's record, in the device's own `store` and in the calls
 * the shell received. The tests share one saver, so the setup before each test puts the records
 * and the mocks' calls back.
 */
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { openTestShop } from "../../local-first/testing/openTestShop";
import { normalizePromotionCampaigns, readStorePromotions } from "./promotionCampaigns";

/**
 * The modules below are imported dynamically because static imports would be evaluated before the
 * shop is open.
 */
const { session, cloud } = await openTestShop();
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { createCampaignSaver } = await import("./saveCampaigns");

/** As this device knows it. */
let store: StoreRecord;
/**
 * `onCampaignsSaved` writes the result back into `store`, so the next save starts from what the
 * last one left, as on a real device.
 */
const shell = {
  getStore: () => store,
  onCampaignsSaved: vi.fn((_storeId: string, promotions: object) => (store = { ...store, ...promotions })),
  announceChange: vi.fn(),
  publishCampaigns: vi.fn<() => Promise<boolean>>(),
  keepFromBuyers: vi.fn(async () => {}),
  showNotification: vi.fn(),
};
const saveCampaigns = createCampaignSaver(shell);

const readCloud = () => cloud((account) => account.get("stores", "s1"));

beforeEach(async () => {
  vi.clearAllMocks();
  setAccountDataOwner(session.ownerUid);
  store = { id: "s1", catalogEnabled: true };
  await cloud((account) => account.set("stores", "s1", { name: "La Esquina" }));
});

// Every save here replaces the whole list that this device knows, so a name left out counts as
// deleted.
test("of two people who change the campaigns at once both keep theirs, and buyers see them when somebody wants that", async () => {
  const save = (names: string[], publishCatalog = false) => {
    const campaigns = normalizePromotionCampaigns(names.map((name) => ({ id: name, name })));
    return saveCampaigns(campaigns, { publishCatalog, offersTitle: "" });
  };
  const readNames = async () =>
    readStorePromotions((await readCloud()) ?? {}).promotionCampaigns.map(({ name }) => name);
  // Both saves start from a device without campaigns, so each one only adds its own. Which
  // transaction comes first isn't fixed, hence the sorting.
  await Promise.all([save(["Junio"]), save(["Julio"])]);
  expect((await readNames()).sort()).toEqual(["Julio", "Junio"]);
  expect(shell.showNotification).toHaveBeenLastCalledWith("Campañas guardadas.");

  // This device's record is what the cloud has by then.
  await save(["Julio"]);
  expect(await readNames()).toEqual(["Julio"]);
  const { promotionCampaigns } = store;
  expect(shell.keepFromBuyers).toHaveBeenLastCalledWith(expect.objectContaining({ id: "s1", promotionCampaigns }));
  expect(shell.publishCampaigns).not.toHaveBeenCalled();

  // The two answers are used up in order: the catalog follows for Agosto and stays behind for
  // Mayo.
  shell.publishCampaigns.mockResolvedValueOnce(true).mockResolvedValueOnce(false);
  await save(["Agosto"], true);
  const published = "Campañas guardadas y catálogo actualizado.";
  // Saving resolves without waiting for the catalog, so the notification has to be polled for.
  await expect.poll(() => shell.showNotification).toHaveBeenLastCalledWith(published);
  await save(["Mayo"], true);
  const pending = "Campañas guardadas. La actualización del catálogo quedó pendiente.";
  await expect.poll(() => shell.showNotification).toHaveBeenLastCalledWith(pending, "error");

  const network = vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  await expect(save([])).rejects.toThrow("Sin conexión a internet.");
  network.mockRestore();
  // The failed save would have emptied the list; Mayo is still there because `store` changes only
  // after the cloud has answered.
  expect(store.promotionCampaigns).toHaveLength(1);
});

// In the first two rows `known` is empty, so this device hasn't heard of the others' campaigns. In
// the last it knows "mine", which the cloud no longer has: a change to a deleted campaign must not
// bring it back.
test.each([
  { what: "another campaign with its code", theirs: [{ id: "theirs", requiresCode: true, code: "VERANO" }] },
  { what: "the last place", theirs: Array.from({ length: 10 }, (_, place) => ({ id: `theirs-${place}` })) },
  { what: "its end", theirs: [], known: [{ id: "mine" }] },
])("a campaign that met $what on another device isn't told to be saved", async ({ theirs, known = [] }) => {
  const promotionCampaigns = normalizePromotionCampaigns(theirs);
  await cloud((account) => account.set("stores", "s1", { name: "La Esquina", promotionCampaigns }));
  store = { id: "s1", promotionCampaigns: known };

  // The code is typed in small letters and still collides with "VERANO", since codes are compared
  // after normalizing.
  const mine = normalizePromotionCampaigns([{ id: "mine", name: "Junio", requiresCode: true, code: "verano" }]);
  const attempt = saveCampaigns(mine, { publishCatalog: false, offersTitle: "" });
  await expect(attempt).rejects.toThrow("Las campañas cambiaron en otro dispositivo.");
  expect(await readCloud()).toMatchObject({ promotionCampaigns });
  // Whoever tries again sees what they met.
  expect(store).toMatchObject({ promotionCampaigns });
});
