import { act, useLayoutEffect } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { generateShortId } from "../../core/rules/codes";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { normalizeCatalogWholesaleSettings } from "../../goods/model/wholesaleSettings";
import { readStockAuditEntries } from "../../goods/stock/stockAudit";
import { raiseStockEditConflict } from "../../goods/stock/stockEditConflict";
import { click, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import type { ProductEditor, ProductEditorInputs } from "./productEditor";
import { RecoveryDialog } from "./RecoveryDialog";
import { useProductEditor } from "./useProductEditor";

const show = prepareTestPage();
beforeEach(() => localStorage.clear());

const DRAFT_KEY = "quorvi-product-draft:ana:s1";
const bread: InventoryProduct = { id: "bread", storeId: "s1", name: "Pan", barcode: "7700", price: 500 };
const bags: InventoryProduct = { id: "bags", name: "Bolsas", inventoryItemType: "component_group" };

/** Creates what the screen provides, and what somebody can currently do there. */
function openShop({ restaurantMode = false } = {}) {
  const shop = {
    storeId: "s1",
    localPreferenceUid: "ana",
    canEdit: true,
    selectedProfile: { name: "Ana Torres" },
    restaurantMode,
    madeToOrderSalesEnabled: true,
    wholesaleSalesEnabled: true,
    wholesaleSettings: normalizeCatalogWholesaleSettings({}),
    inventory: [bread, bags],
    catalogCategories: [],
    suppliers: [],
    showNotification: vi.fn<ProductEditorInputs["showNotification"]>(),
    setConfirmDialog: vi.fn<ProductEditorInputs["setConfirmDialog"]>(),
    queueInventoryProductSync: vi.fn<ProductEditorInputs["queueInventoryProductSync"]>(async () => ({ queued: true })),
    queueImportedProduct: vi.fn(),
    createCategory: vi.fn(async (name: string) => ({ id: "drinks", name })),
    createSupplier: vi.fn(async (name: string) => ({ id: "farm", name })),
    onExternalProductCreated: vi.fn(),
    deleteProduct: vi.fn(async () => true),
    catalogImportDrafts: [],
    requestedImportDrafts: 0,
    onImportReviewStarted: vi.fn(),
    keepImportDraft: vi.fn(),
    forgetImportDraft: vi.fn(),
    now: {} as ProductEditor,
  };
  show(<Screen key={generateShortId()} shop={shop} />);
  return shop;
}

function Screen({ shop }: { shop: ProductEditorInputs & { now: ProductEditor } }) {
  const editor = useProductEditor(shop);
  useLayoutEffect(() => {
    shop.now = editor;
  });
  return editor.recovery && <RecoveryDialog {...editor.recovery} restaurantMode={false} />;
}

test("what was typed of a new product is offered again after a reload, until it is saved", async () => {
  let shop = openShop();
  act(() => shop.now.openNew());
  act(() => shop.now.change({ price: "900" }));

  shop = openShop();
  act(() => shop.now.openNew());
  expect(document.body.textContent).toContain("Producto sin nombre");
  click(findButton("Recuperar"));
  expect(shop.now.editor).toMatchObject({ isOpen: true, opened: null, form: { price: "900" } });

  act(() => shop.now.change({ name: "Té" }));
  await act(() => shop.now.save());
  expect(shop.queueInventoryProductSync.mock.calls[0]?.[0]).toMatchObject({ mode: "create", product: { name: "Té" } });
  expect(shop.showNotification).toHaveBeenLastCalledWith("Producto guardado. Se sincronizará en segundo plano.");
  expect(shop.now.editor.isOpen).toBe(false);
  expect(localStorage.getItem(DRAFT_KEY)).toBeNull();
  const changes = [{ scope: "product", field: "price", before: 0, after: 900 }];
  expect(readStockAuditEntries("", "s1")).toMatchObject([{ actor: "Ana Torres", changes }]);
});

test("a component that is being typed is offered again with its group", async () => {
  let shop = openShop();
  act(() => shop.now.createComponentGroup());
  act(() => shop.now.typeComponent({}));
  act(() => shop.now.typeComponent({ name: "Tapa", stock: "120" }));

  shop = openShop();
  act(() => shop.now.openNew());
  expect(document.body.textContent).toContain("Producto sin nombre");
  click(findButton("Recuperar"));
  expect(shop.now.editor).toMatchObject({
    form: { inventoryItemType: "component_group" },
    componentItemDraft: { id: "", name: "Tapa", stock: "120" },
  });
  act(() => shop.now.typeComponent(null));
  act(() => shop.now.change({ name: "Empaques" }));
  window.dispatchEvent(new Event("pagehide"));
  expect(JSON.parse(localStorage.getItem(DRAFT_KEY) ?? "")).not.toHaveProperty("componentItemDraft");
});

test("a product that is thrown away isn't offered any more, and an unreadable one never", () => {
  localStorage.setItem(DRAFT_KEY, JSON.stringify({ name: "Té", price: 900 }));
  const shop = openShop();
  act(() => shop.now.openNew());
  click(findButton("Descartar"));
  expect(shop.now.editor).toMatchObject({ isOpen: true, form: { name: "", price: "" } });
  expect(localStorage.getItem(DRAFT_KEY)).toBeNull();

  localStorage.setItem(DRAFT_KEY, "{");
  act(() => shop.now.openNew());
  expect(shop.now.recovery).toBeNull();
  expect(localStorage.getItem(DRAFT_KEY)).toBeNull();
});

test("photos that are too much for the device's storage don't take the rest with them", () => {
  const setItem = Storage.prototype.setItem;
  vi.spyOn(Storage.prototype, "setItem").mockImplementation(function (this: Storage, key, text) {
    if (text.length > 2_000) throw new DOMException("full", "QuotaExceededError");
    setItem.call(this, key, text);
  });
  const shop = openShop();
  act(() => shop.now.openNew());
  act(() => shop.now.change({ name: "Té", images: ["x".repeat(2_000)] }));
  window.dispatchEvent(new Event("pagehide"));
  expect(JSON.parse(localStorage.getItem(DRAFT_KEY) ?? "")).toMatchObject({ name: "Té", images: [] });
});

test("a code begins a product for whoever asked for it", async () => {
  localStorage.setItem(DRAFT_KEY, JSON.stringify({ name: "Té" }));
  const shop = openShop();
  act(() => shop.now.openNew(" 123 "));
  expect(shop.now.editor).toMatchObject({ isOpen: true, form: { name: "", barcode: "123" } });
  act(() => shop.now.change({ name: "Café" }));
  await act(() => shop.now.save());
  expect(shop.onExternalProductCreated).toHaveBeenCalledWith(expect.objectContaining({ barcode: "123" }));
});

test("a product that can't be queued stays open, and is queued once", async () => {
  const shop = openShop();
  shop.queueInventoryProductSync.mockResolvedValue({ queued: false });
  vi.spyOn(console, "error").mockReturnValue();
  act(() => shop.now.openProduct(bread));
  act(() => shop.now.change({ price: "600" }));
  await act(() => Promise.all([shop.now.save(), shop.now.save()]));
  expect(shop.queueInventoryProductSync).toHaveBeenCalledTimes(1);
  expect(shop.showNotification).toHaveBeenCalledWith(
    "No se pudo dejar el producto en la cola de sincronización.",
    "error",
  );
  expect(shop.now.editor).toMatchObject({ isOpen: true, isSaving: false, form: { price: "600" } });
  expect(localStorage.getItem(DRAFT_KEY)).toBeNull();

  shop.queueInventoryProductSync.mockImplementation(async () => raiseStockEditConflict());
  await act(() => shop.now.save());
  expect(shop.showNotification).toHaveBeenLastCalledWith(
    expect.stringMatching(/^El stock .* Cierra y vuelve a abrir/),
    "error",
  );
});

test("a code of another product opens that one, and asks first when edits would be lost", async () => {
  const shop = openShop();
  act(() => shop.now.openNew());
  act(() => shop.now.change({ name: "Té", barcode: "7700" }));
  await act(() => shop.now.save());
  expect(shop.now.editor.opened).toBe(bread);
  expect(localStorage.getItem(DRAFT_KEY)).toContain("Té");

  const tea = { id: "tea", name: "Té verde" };
  act(() => shop.now.openProduct(tea));
  act(() => shop.now.change({ barcode: "7700" }));
  await act(() => shop.now.save());
  expect(shop.now.editor.opened).toBe(tea);
  act(() => void shop.setConfirmDialog.mock.calls[0]?.[0].action?.());
  expect(shop.now.editor.opened).toBe(bread);
  expect(shop.queueInventoryProductSync).not.toHaveBeenCalled();
});

test("a group that is made for a product leads back to it, chosen if it was saved", async () => {
  const shop = openShop();
  act(() => shop.now.openNew());
  act(() => shop.now.change({ name: "Té" }));
  act(() => shop.now.createComponentGroup());
  expect(shop.now.editor.form).toMatchObject({ inventoryItemType: "component_group", name: "" });
  act(() => shop.now.close());
  expect(shop.now.editor.form).toMatchObject({ name: "Té", componentStockEnabled: false });

  act(() => shop.now.createComponentGroup());
  act(() => shop.now.change({ name: "Tapas", componentItems: [{ name: "Tapa", stock: 3 }] }));
  await act(() => shop.now.save());
  const groupId = shop.queueInventoryProductSync.mock.calls[0]?.[0].product.id;
  expect(shop.now.editor.form).toMatchObject({ name: "Té", componentStockEnabled: true, componentGroupIds: [groupId] });
  expect(localStorage.getItem(DRAFT_KEY)).toContain("Té");
});

test("a restaurant makes its first supplies on the way to a dish, which is made of them", async () => {
  const shop = openShop({ restaurantMode: true });
  act(() => shop.now.openNew());
  const make = (name: string, stock = 4) =>
    act(() => shop.now.createSupplyGroup({ id: "doughs", name, componentItems: [{ id: "f", name: "harina", stock }] }));
  await expect(make("pan")).rejects.toThrow("inventory-duplicate-name");
  expect(shop.queueInventoryProductSync).not.toHaveBeenCalled();
  await make("masas");
  const group = shop.queueInventoryProductSync.mock.calls[0]?.[0].product as InventoryProduct;
  expect(group).toMatchObject({
    id: "doughs",
    name: "Masas",
    stock: 4,
    hiddenFromCatalog: true,
    componentItems: [{ name: "Harina" }],
  });
  expect(shop.now.editor).toMatchObject({ isRecipeOpen: true, form: { componentGroupIds: ["doughs"] } });

  // This is another attempt with the same form. The one before failed, though the device had saved the group.
  shop.inventory.push(group);
  act(() => shop.now.showRecipe(false));
  await make("Masas", 6);
  const retried = shop.queueInventoryProductSync.mock.calls[1]?.[0];
  expect(retried).toMatchObject({ mode: "edit", product: { id: "doughs", componentItems: [{ id: "f", stock: 6 }] } });
});

test("a product that begins with a group is made of it, also after an unsaved one was thrown away", () => {
  localStorage.setItem(DRAFT_KEY, JSON.stringify({ name: "Té" }));
  const shop = openShop();
  act(() => shop.now.openProduct(bags));
  act(() => shop.now.createFromGroup("bags"));
  click(findButton("Descartar"));
  expect(shop.now.editor.form).toMatchObject({ name: "", componentStockEnabled: true, componentGroupIds: ["bags"] });
});

test("a category or supplier that is made on the way is the product's at once", async () => {
  const shop = openShop();
  shop.createSupplier.mockRejectedValueOnce(new Error("full"));
  vi.spyOn(console, "error").mockReturnValue();
  act(() => shop.now.openProduct(bread));
  const supply = (name: string) => act(async () => shop.now.createSupplier?.(name));
  expect(await act(async () => shop.now.createCategory?.("Bebidas"))).toBe(true);
  expect([await supply(" "), await supply("Finca"), await supply("Finca")]).toEqual([false, false, true]);
  expect(shop.showNotification.mock.calls.map(([message]) => message)).toEqual([
    "Escribe el nombre del proveedor.",
    "No se pudo crear el proveedor.",
    "Proveedor creado y seleccionado.",
  ]);
  expect(shop.now.editor.form).toMatchObject({ categoryId: "drinks", primarySupplierId: "farm" });
});
