/*
 * Runs the review of imported products through the real editor hook, from the opening of a shop
 * with waiting drafts to what each import is told. openShop builds the inputs with mocked store
 * calls and renders Screen, which holds the drafts in state and writes the latest editor into the
 * shared shop object. The tests then call that editor inside act, press buttons of the leave
 * dialog, and read notices, outcomes and saved ids back from the mocks. The last test calls
 * mergeProductImages directly, without the editor.
 */
import { act, useLayoutEffect, useState } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { normalizeCatalogWholesaleSettings } from "../../../goods/model/wholesaleSettings";
import { click, findButton, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { mergeProductImages } from "../mergeProductImages";
import type { ProductEditor, ProductEditorInputs } from "../productEditor";
import { useProductEditor } from "../useProductEditor";
import type { ImportedProductDraft, WaitingDraft } from "./importDraft";
import { LeaveReviewDialog } from "./LeaveReviewDialog";

const show = prepareTestPage();
// One test expects localStorage to be empty, which would fail if a form kept by an earlier test
// were still there.
beforeEach(() => localStorage.clear());

const photo = "data:image/png;base64,AAAA";
/**
 * The barcode collides with that of an imported chair below, and the single photo takes one of the
 * places that mergeProductImages can fill.
 */
const bread = { id: "bread", storeId: "s1", name: "Pan", barcode: "7700", images: [photo] };

/** Opens a shop to which these products were handed over. */
function openShop(given: ImportedProductDraft[], { restaurantMode = false } = {}) {
  // One object serves as the editor's inputs and as the test's view of them: the helpers at its
  // end read what the mocks were called with.
  const shop = {
    storeId: "s1",
    localPreferenceUid: "ana",
    canEdit: true,
    selectedProfile: null,
    restaurantMode,
    madeToOrderSalesEnabled: true,
    wholesaleSalesEnabled: true,
    suppliers: [],
    inventory: [bread],
    wholesaleSettings: normalizeCatalogWholesaleSettings({}),
    catalogCategories: [{ id: "drinks", name: "Bebidas" }],
    showNotification: vi.fn<ProductEditorInputs["showNotification"]>(),
    setConfirmDialog: vi.fn(),
    queueInventoryProductSync: vi.fn<ProductEditorInputs["queueInventoryProductSync"]>(async () => ({ queued: true })),
    queueImportedProduct: vi.fn<ProductEditorInputs["queueImportedProduct"]>(async () => ({ queued: true })),
    createCategory: vi.fn(async (name: string) => ({ id: `new-${name}`, name })),
    deleteProduct: vi.fn(async () => true),
    requestedImportDrafts: given.length,
    onImportReviewStarted: vi.fn(),
    onCatalogImportDraftProcessed: vi.fn<NonNullable<ProductEditorInputs["onCatalogImportDraftProcessed"]>>(
      async () => {},
    ),
    now: {} as ProductEditor,
    /** Returns the last notice. */
    said: () => shop.showNotification.mock.lastCall?.[0],
    /** Returns what the imports have learned about their products. */
    outcomes: () =>
      shop.onCatalogImportDraftProcessed.mock.calls.flatMap(([{ context, outcome, product, otherItemIds = [] }]) =>
        [context.importItemId, ...otherItemIds].map((id) => [id, outcome, product?.name].filter(Boolean).join(" ")),
      ),
    saved: () => shop.queueImportedProduct.mock.calls.map(([, { importItemId }]) => importItemId),
    name: () => shop.now.editor.isOpen && shop.now.editor.form.name,
  };
  show(<Screen shop={shop} given={given} />);
  return shop;
}

/**
 * Screen supplies these three inputs from its own state, so a shop can't bring them.
 */
type Shop = Omit<ProductEditorInputs, "catalogImportDrafts" | "keepImportDraft" | "forgetImportDraft">;

function Screen({ shop, given }: { shop: Shop & { now: ProductEditor }; given: ImportedProductDraft[] }) {
  // Keys are never empty ("k0", "k1"), because the review takes an empty importDraftKey to mean
  // that the open product isn't an import.
  const [drafts, setDrafts] = useState(() =>
    given.map((draft, place): WaitingDraft => ({ key: `k${place}`, storeId: "s1", receivedAt: 1, place, draft })),
  );
  // Made once in a state initializer, so both functions stay the same between renders. They update
  // through the known list and therefore never work on an old one.
  const [{ keepImportDraft, forgetImportDraft }] = useState(() => ({
    // Replaces only the draft. Key and place stay, so a postponed product keeps its turn.
    keepImportDraft: (key: string, draft: ImportedProductDraft) =>
      setDrafts((known) => known.map((other) => (other.key === key ? { ...other, draft } : other))),
    forgetImportDraft: (key: string) => setDrafts((known) => known.filter((other) => other.key !== key)),
  }));
  const editor = useProductEditor({ ...shop, catalogImportDrafts: drafts, keepImportDraft, forgetImportDraft });
  // Without a dependency list this runs after every render of Screen. Tests must read shop.now
  // afresh for each call, since an editor taken earlier still sees the old form and queue.
  useLayoutEffect(() => {
    shop.now = editor;
  });
  const { leaving } = editor.importReview;
  return leaving && <LeaveReviewDialog {...leaving} restaurantMode={shop.restaurantMode} />;
}

/**
 * All drafts made here share import "may" and receipt "r1", so cancelling reports them as one
 * group. The item id is the lowercase name: "Silla" becomes "silla".
 */
const ofImport = (name: string): ImportedProductDraft => ({
  name,
  __importReceiptContext: {
    importId: "may",
    importCode: "IMP-1",
    importItemId: name.toLowerCase(),
    receiptId: "r1",
    quantity: 10,
    queueIndex: 0,
    queueSize: 3,
  },
});
/**
 * The async act lets the promises that a button starts settle before the test goes on.
 */
const press = (name: string) => act(async () => click(findButton(name)));

test("imported products are saved or left out one by one, and each import learns what became of its own", async () => {
  const shop = openShop([ofImport("Lámpara"), ofImport("Silla"), ofImport("Mesa")]);
  await act(() => shop.now.importReview.start(3));
  expect([shop.name(), shop.said()]).toEqual(["Lámpara", "Revisa y guarda los 3 productos importados uno por uno."]);
  act(() => shop.now.change({ price: "90000" }));
  await act(() => shop.now.save());
  // The empty price shows that what was typed for the lamp doesn't carry over into the next form.
  expect([shop.name(), shop.now.editor.form.price]).toEqual(["Silla", ""]);

  // Since a product is still waiting, close only raises the question. The count leaves out the
  // open product: three, less the saved lamp and the open chair, gives 1.
  act(() => shop.now.close());
  expect(document.body.textContent).toContain(
    "Aún quedan 1 producto en la cola. Puedes omitir solo el producto actual",
  );
  await press("Seguir revisando");
  expect(shop.name()).toBe("Silla");
  act(() => shop.now.close());
  await press("Omitir solo este producto");
  expect([shop.name(), shop.said()]).toEqual(["Mesa", "1 producto importado pendiente de revisar."]);
  await act(() => shop.now.save());
  expect([shop.name(), shop.now.importReview.pendingText]).toEqual([false, ""]);
  // Saved products don't appear here, because their import is reached through queueImportedProduct
  // instead.
  expect(shop.outcomes()).toEqual(["silla skipped"]);
  expect(shop.saved()).toEqual(["lámpara", "mesa"]);

  // The notice of the last save offers to undo it.
  const [, , action] = shop.showNotification.mock.lastCall ?? [];
  // Undo reports "reverted" only after deleteProduct has resolved to true, as the mock does.
  await act(async () => action?.onClick());
  expect(shop.deleteProduct).toHaveBeenCalledWith(expect.objectContaining({ name: "Mesa" }));
  expect(shop.outcomes().at(-1)).toBe("mesa reverted Mesa");
});

test("a review can be put off with what was typed, or called off, the open product first", async () => {
  // The table has no receipt context, so there is no import to tell about it.
  const shop = openShop([ofImport("Lámpara"), ofImport("Silla"), { name: "Mesa" }]);
  await act(() => shop.now.importReview.start());
  act(() => shop.now.change({ name: "Lámpara de pie" }));
  act(() => shop.now.close());
  await press("Dejar para después");
  expect([shop.name(), shop.now.importReview.pendingText]).toEqual([
    false,
    "3 productos importados pendientes de revisar.",
  ]);
  // The typed name went back into the waiting draft, not into the storage for unsaved forms.
  expect(localStorage).toHaveLength(0);

  await act(() => shop.now.importReview.start());
  expect(shop.name()).toBe("Lámpara de pie");
  act(() => shop.now.close());
  await press("Cancelar toda la importacion");
  expect(shop.outcomes()).toEqual(["lámpara skipped", "silla skipped"]);
  // The lamp and the chair share a receipt, so one call names the first and carries "silla" in
  // otherItemIds. The table forms a group of its own, which is dropped for lack of an import.
  expect(shop.onCatalogImportDraftProcessed).toHaveBeenCalledOnce();
  expect([shop.name(), shop.now.importReview.pendingText]).toEqual([false, ""]);
});

test("a restaurant reads of its dishes and drinks", async () => {
  const shop = openShop([{ name: "Sopa" }, { name: "Jugo" }, { name: "Flan" }], { restaurantMode: true });
  await act(() => shop.now.importReview.start(3));
  expect(shop.said()).toBe("Revisa y guarda los 3 elementos importados uno por uno.");
  act(() => shop.now.close());
  expect(document.body.textContent).toContain(
    "Aún quedan 2 platos o bebidas en la cola. Puedes omitir solo el elemento actual del menú y continuar",
  );
  await press("Omitir solo este elemento");
  expect(shop.said()).toBe("2 elementos del menú pendientes de revisar.");
});

test("the last product closes without a question, and its import still learns when it is saved after all", async () => {
  const shop = openShop([ofImport("Lámpara")]);
  await act(() => shop.now.importReview.start(1));
  expect(shop.said()).toBe("Revisa y guarda el producto importado uno por uno.");
  // With nothing else waiting, close reports without being awaited, so the async act gives that
  // report time to finish.
  await act(async () => shop.now.close());
  expect([shop.name(), shop.outcomes()]).toEqual([false, ["lámpara skipped"]]);
  act(() => shop.now.openNew());
  // Closing kept the form together with its receipt context, which is how the later save still
  // finds the item "lámpara".
  act(() => shop.now.recovery?.recover());
  await act(() => shop.now.save());
  expect(shop.saved()).toEqual(["lámpara"]);
});

test("an imported product waits while its components are made into a group, or another product has its code", async () => {
  const shop = openShop([{ name: "Lámpara" }, { name: "Silla", barcode: "7700" }]);
  await act(() => shop.now.importReview.start());
  // The group takes over the editor while the lamp waits. Saving it brings the lamp back with the
  // new group already linked.
  act(() => shop.now.createComponentGroup());
  act(() => shop.now.change({ name: "Bombillos", componentItems: [{ id: "b", name: "Bombillo", stock: 4 }] }));
  await act(() => shop.now.save());
  expect([shop.name(), shop.now.editor.form.componentGroupIds.length]).toEqual(["Lámpara", 1]);
  act(() => shop.now.change({ componentStockEnabled: false, componentGroupIds: [] }));
  await act(() => shop.now.save());
  expect(shop.name()).toBe("Silla");
  // Bread already has the code 7700, so saving opens that product instead, and the chair stays in
  // the queue.
  await act(() => shop.now.save());
  expect(shop.now.editor.opened).toBe(bread);
  act(() => shop.now.close());
  expect(shop.now.importReview.pendingText).toBe("1 producto importado pendiente de revisar.");
});

test("a product opens with its photos and in its category, which is made where there is none", async () => {
  const address = "https://fotos.co/te.png";
  // The file is keyed by the photo's address, so one file serves both the product and its variant.
  const photoFiles = new Map([[address, new Blob(["té"], { type: "image/png" })]]);
  const variants = [{ name: "Grande", images: [address] }];
  const shop = openShop([
    { name: "Té", categoryId: "gone", categoryName: "bebidas", price: 9_000, images: [address], variants, photoFiles },
    { name: "Sopa", categoryName: "Entradas", description: "Con queso\nCafé &amp; pan" },
    { name: "Pastel", categoryName: "Postres" },
  ]);
  await act(() => shop.now.importReview.start());
  const image = expect.stringMatching(/^data:image\/png;base64,./);
  // The id "gone" matches no category, so the name decides, and "bebidas" finds "Bebidas" despite
  // the capital letter.
  expect(shop.now.editor.form).toMatchObject({ price: "9000", categoryId: "drinks", images: [image] });
  expect(shop.now.editor.form.variants).toMatchObject([{ image, images: [image] }]);
  expect(shop.createCategory).not.toHaveBeenCalled();

  await act(() => shop.now.save());
  expect(shop.now.editor.form.categoryId).toBe("new-Entradas");
  // A dot doesn't match a line break, so this also requires that the break in the text was turned
  // into something else. The ampersand must be escaped once, not twice.
  expect(shop.now.editor.form.description).toMatch(/Con queso.*Café &amp; pan/);

  shop.createCategory.mockRejectedValue(new Error("full"));
  vi.spyOn(console, "error").mockReturnValue();
  act(() => shop.now.close());
  await press("Omitir solo este producto");
  expect([shop.name(), shop.now.editor.form.categoryId]).toEqual(["Pastel", ""]);
  // The failure must remain the last notice: skipping leaves out its usual pending text when the
  // category couldn't be created.
  expect(shop.said()).toBe("No se pudo crear la categoría detectada: Postres. Puedes seleccionarla en el producto.");
});

test("photos join those of a product that the store has, each once and as many as fit", async () => {
  const shop = openShop([]);
  const inputs = { ...shop, catalogImportDrafts: [], keepImportDraft: vi.fn(), forgetImportDraft: vi.fn() };
  const found = Array.from({ length: 26 }, (_, index) => `data:image/png;base64,${index}`);
  // Adds an address that isn't a data URL and a repeated photo. Neither is counted, so 26 photos
  // remain.
  const images = [...found, "https://fotos.co/a.png", found[0] ?? ""];
  // Bread's own photo leaves 24 of 25 places, so 24 of the 26 are added and 2 are skipped.
  expect(await mergeProductImages({ productId: "bread", images }, inputs)).toEqual({ addedCount: 24, skippedCount: 2 });
  const [change] = shop.queueInventoryProductSync.mock.lastCall ?? [];
  expect(change).toMatchObject({ mode: "edit", patch: { image: photo, images: { length: 25 } } });
  // A photo that the product already has counts as skipped, and nothing is queued for it.
  const known = { productId: "bread", images: [photo] };
  expect(await mergeProductImages(known, inputs)).toEqual({ addedCount: 0, skippedCount: 1 });
  await expect(mergeProductImages({ productId: "gone", images }, inputs)).rejects.toThrow("ya no está disponible");
});
