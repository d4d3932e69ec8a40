import "fake-indexeddb/auto";
import { onSnapshot } from "firebase/firestore";
import { expect, test, vi } from "vitest";
import { ListenStream } from "../../../backend/firestore/listenStream";
import { openPublishingShop } from "./testing/openPublishingShop";

const { openStore, visit, getNotice } = await openPublishingShop();
const { accountDoc } = await import("../../core/backend/accountPaths");
const { updateNow } = await import("../../core/backend/writeNow");
const { useCollections } = await import("../state/collections");
const { publishStoreCatalog } = await import("./catalogPublication");
const { republishSavedStore } = await import("./republishSavedStore");
const { storeActions } = await import("../actions/stores");

test("a store that isn't open takes its catalog along to its new name, and buyers find it by the old one too", async () => {
  const lighthouse = await openStore("ana", { name: "El Faro" });
  await publishStoreCatalog();
  const { store: openedStore, catalogId } = await openStore("ana", { name: "La Loma" });
  useCollections.setState({ stores: [openedStore, lighthouse.store] });
  await lighthouse.setPrice(12_000);

  vi.stubGlobal("navigator", { ...navigator, onLine: false });
  expect(await storeActions.renameStore(lighthouse.store, "la cumbre")).toBe(false);
  expect(getNotice()).toBe("Sin conexión a internet.");
  vi.unstubAllGlobals();

  expect(await storeActions.renameStore(lighthouse.store, "la cumbre")).toBe(true);
  expect(getNotice()).toBe("Nombre actualizado. Catalogo, productos y formulario republicados.");
  for (const name of ["la-cumbre", "el-faro", lighthouse.catalogId]) {
    const { catalog, price } = await visit(name);
    expect({ name: catalog?.store.name, price }).toEqual({ name: "La Cumbre", price: 12_000 });
  }
  const renamed = { name: "La Cumbre", publicSlug: "la-cumbre" };
  expect(await lighthouse.read("stores", lighthouse.store.id)).toMatchObject(renamed);
  expect(useCollections.getState().stores).toMatchObject([openedStore, renamed]);
  expect((await visit(catalogId)).catalog).toBeUndefined();
});

test("buyers get the number that was just saved, before the listener to the store's record hears of it", async () => {
  const { store, catalogId } = await openStore("ana", { name: "El Muelle", catalogWhatsapp: "573001112233" });
  await publishStoreCatalog();
  const place = accountDoc("stores", store.id);
  await new Promise((resolve) => onSnapshot(place, resolve, () => {}));
  vi.spyOn(ListenStream.prototype, "showCommit").mockReturnValue();
  await updateNow(place, { catalogWhatsapp: "573004445566" });
  await republishSavedStore(store.id, {});
  expect((await visit(catalogId)).catalog?.store.contacts).toMatchObject([{ phone: "573004445566" }]);
});
