import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import { openPublishingShop } from "./testing/openPublishingShop";

const { openStore, visit, getNotice } = await openPublishingShop();
const { useCollections } = await import("../state/collections");
const { publishStoreCatalog } = await import("./catalogPublication");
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
