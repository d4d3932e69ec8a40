/*
 * Tests the dialogs and pickers for a product's parts the way a person uses them: by finding
 * fields and buttons through their visible text, typing, clicking, and checking the form or
 * callback that results. Sections that edit a form are drawn inside a small holder, which plays
 * the part of the product editor and exposes the current form to the test. The pickers and the
 * supplies dialog get mocked callbacks instead. One store object serves the tests that need a
 * store, and each test begins with empty local storage.
 */
import { act, type ReactNode, useLayoutEffect, useState } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import type { InventoryProduct, ProductAddon } from "../../../goods/model/productRecord";
import { normalizeCatalogWholesaleSettings } from "../../../goods/model/wholesaleSettings";
import { click, find, findButton, insert, prepareTestPage } from "../../../ui/controls/testing/testPage";
import type { SectionProps } from "../editorState";
import type { FormStore } from "../form/formStore";
import { TaskChecklist } from "../form/TaskChecklist";
import { blankProductForm, type ProductForm, type SupplyGroup } from "../productForm";
import { AddonImportPicker } from "./AddonImportPicker";
import { PhotoImportPicker } from "./PhotoImportPicker";
import RestaurantIngredientQuickCreateModal from "./RestaurantIngredientQuickCreateModal";
import { VariantListDialog } from "./VariantListDialog";

const show = prepareTestPage();
beforeEach(() => {
  // Types that wait to be saved are kept here, and would otherwise reach the next test.
  localStorage.clear();
  // Answers no to every media query, so the layout doesn't depend on the test environment.
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
  // Long lists only render what there is room for.
  vi.spyOn(HTMLElement.prototype, "clientWidth", "get").mockReturnValue(360);
  // High enough for the rows of these tests to count as visible.
  vi.spyOn(HTMLElement.prototype, "clientHeight", "get").mockReturnValue(2_000);
});

/**
 * One object for the whole file. Its type "Aroma" is the one that new types are added to below.
 */
const store: FormStore = {
  storeId: "s1",
  canEdit: true,
  restaurantMode: false,
  scannerModeSetting: "barcode",
  photoAspectRatio: "1:1",
  inventory: [],
  catalogCategories: [],
  variableTypes: ["Aroma"],
  saveVariableTypes: vi.fn(async () => true),
  suppliers: [],
  weightSalesEnabled: true,
  madeToOrderSalesEnabled: true,
  wholesaleSalesEnabled: true,
  wholesaleSettings: normalizeCatalogWholesaleSettings({}),
  saveWholesalePricing: async () => {},
  showNotification: vi.fn(),
};

type Draw = (section: SectionProps) => ReactNode;

/** Renders something that changes a product's form, and returns an object that always has the current form. */
function openWith(initial: Partial<ProductForm>, draw: Draw) {
  // An object around the form, because the test needs a reference that stays the same while the
  // form is replaced.
  const opened = { form: { ...blankProductForm, ...initial } };
  show(<Holder opened={opened} draw={draw} />);
  return opened;
}

function Holder({ opened, draw }: { opened: { form: ProductForm }; draw: Draw }) {
  const [form, setForm] = useState(opened.form);
  // Layout effects run in the same commit as the render, so the test sees the new form as soon as
  // an action has been processed. Without dependencies, the effect runs after each render.
  useLayoutEffect(() => {
    opened.form = form;
  });
  // Merges into the latest form, so that several changes within one action add up.
  return draw({ form, change: (fields) => setForm((before) => ({ ...before, ...fields })) });
}

function findField(label: string): HTMLInputElement {
  const fields = [...document.querySelectorAll("input")];
  // Compares only the beginning, because a label can hold more than its name, such as a price or a
  // note. The first match in the document wins.
  const field = fields.find((input) => input.labels?.[0]?.textContent.startsWith(label));
  // Fails the test with the name that was looked for. As expect.fail never returns, the result is
  // always an input.
  return field ?? expect.fail(`No field is called ${label}`);
}

function openSource(name: string): void {
  const sources = [...document.querySelectorAll("button")];
  // The button of a source holds more text than the product's name, so the beginning has to be
  // enough here too.
  click(sources.find(({ textContent }) => textContent?.startsWith(name)) ?? expect.fail(`No source is called ${name}`));
}

test("a variant is the product's once it is applied, and its new type the store's", async () => {
  const opened = openWith({ variants: [{ id: "s", name: "S", type: "Aroma", stock: 2 }] }, (section) => (
    <VariantListDialog {...section} opened={null} store={store} onClose={() => {}} />
  ));
  click(findButton("Agregar variable"));
  // Nothing has been typed yet, so the draft is refused and the editor stays open.
  click(findButton("Aplicar al producto"));
  expect(store.showNotification).toHaveBeenLastCalledWith("Completa el nombre de la variable", "error");
  insert(findField("Nombre de variable"), "vainilla");
  click(findButton("Cancelar"));
  // Cancelling threw the typed name away: the form still has only the variant it began with.
  expect(opened.form.variants).toHaveLength(1);

  click(findButton("Agregar variable"));
  click(findButton("Tipo de variable: Aroma"));
  click(findButton("Crear"));
  insert(findField("Nombre del tipo"), "otro");
  await act(async () => findButton("Guardar").click());
  // "otro" is refused before anything is sent to the store.
  expect(store.saveVariableTypes).not.toHaveBeenCalled();
  // The field is still there after the refusal. Selecting its text lets the next insert replace
  // "otro" instead of adding to it.
  findField("Nombre del tipo").select();
  // Without a network, the type waits until the next variant of this type is saved.
  vi.mocked(store.saveVariableTypes).mockRejectedValueOnce(new Error("offline"));
  insert(findField("Nombre del tipo"), "acabado");
  await act(async () => findButton("Guardar").click());
  insert(findField("Nombre de variable"), "mate");
  insert(findField("Stock"), "3");
  click(findButton("Aplicar al producto"));
  // The type and the name were typed in small letters and come back capitalized, and the stock
  // typed as "3" has become a number.
  expect(opened.form.variants).toMatchObject([{ id: "s" }, { type: "Acabado", name: "Mate", stock: 3 }]);
  // The first call is the one that failed when the type was created, the second comes from
  // applying the variant. Both carry the complete list, with "Acabado" before the existing
  // "Aroma".
  expect(vi.mocked(store.saveVariableTypes).mock.calls).toEqual([[["Acabado", "Aroma"]], [["Acabado", "Aroma"]]]);
  expect(localStorage.getItem("quorvi-variable-types:s1")).toBe('["Acabado","Aroma"]');

  click(findButton("Eliminar variable S"));
  expect(opened.form.variants).toMatchObject([{ name: "Mate" }]);
});

test("a list of variants loads the small copies of their photos", () => {
  // The variant below knows only the full address. The small copy can be found only through the
  // product's stored references.
  const ref = { url: "https://files.test/red", thumbUrl: "https://files.test/small" };
  const variants = [{ id: "r", name: "Rojo", images: [ref.url] }];
  const shirt = { id: "shirt", name: "Camisa", inventoryMediaStorage: { refs: [ref] } } as InventoryProduct;
  openWith({ variants }, (section) => (
    <VariantListDialog {...section} opened={shirt} store={store} onClose={() => {}} />
  ));
  expect(find<HTMLImageElement>("img").src).toBe(ref.thumbUrl);
  // The row's photo stays in the page behind the dialog, which is why the next check looks inside
  // the tile's button.
  click(findButton("Fotos de la variable Rojo"));
  expect(find<HTMLImageElement>("[title='Ajustar foto'] img").src).toBe(ref.thumbUrl);
});

test("extras are marked across products, each once, and taken over in the products' order", () => {
  // The two cheeses differ only in their id and in the capital letter, so they show whether extras
  // count as the same by name.
  const [cheese, otherCheese, sauce]: ProductAddon[] = [
    { id: "1", name: "Queso", price: 2_000 },
    { id: "2", name: "queso", price: 2_000 },
    { id: "3", name: "Salsa", price: 500 },
  ];
  const products = [
    { id: "soup", name: "Sopa", addons: [otherCheese, sauce] },
    { id: "arepa", name: "Arepa", addons: [cheese] },
  ] as InventoryProduct[];
  const onImport = vi.fn();
  show(
    <AddonImportPicker
      products={products}
      currentProductId={undefined}
      existingAddons={[]}
      restaurantMode
      onImport={onImport}
      onClose={() => {}}
    />,
  );
  openSource("Sopa");
  // The label runs straight on from the name to the price, which has a non-breaking space after
  // the currency sign.
  click(findField("Salsa$\u00a0500"));
  openSource("Arepa");
  click(findField("Queso$\u00a02.000"));
  openSource("Sopa");
  // Sopa's own cheese can't be marked any more, because the one from Arepa already is.
  expect(findField("quesoYa está seleccionado desde otro plato").disabled).toBe(true);
  click(findButton("Añadir 2"));
  // The sauce was marked first and Sopa comes first in the products passed in, yet the cheese of
  // Arepa leads. The result follows the picker's order of products, not the order of the clicks.
  expect(onImport).toHaveBeenCalledExactlyOnceWith([cheese, sauce]);
});

test("photos are taken over in the order of the taps, as many as there is room for", () => {
  const products = [
    { id: "soup", name: "Sopa", images: ["soup", "shared"] },
    { id: "arepa", name: "Arepa", images: ["arepa", "more"] },
  ] as InventoryProduct[];
  const onImport = vi.fn();
  // The product already has 23 photos, "shared" and 22 of its own. Two more can be added, as the
  // checks below show.
  show(
    <PhotoImportPicker
      products={products}
      currentProductId={undefined}
      currentImages={["shared", ...Array.from({ length: 22 }, (_, index) => `own-${index}`)]}
      photoAspectRatio="1:1"
      restaurantMode
      onImport={onImport}
      onClose={() => {}}
    />,
  );
  const listTiles = () => [...document.querySelectorAll<HTMLInputElement>("label input[type=checkbox]")];
  const tap = (place: number) => click(listTiles()[place] ?? expect.fail(`No photo ${place}`));
  openSource("Sopa");
  // The second photo of Sopa is "shared", which the product already has.
  expect(listTiles().map(({ disabled }) => disabled)).toEqual([false, true]);
  tap(0);
  openSource("Arepa");
  tap(1);
  // With two photos chosen there is no room left, so the other photo of Arepa is locked. The
  // chosen one stays enabled, or it couldn't be taken back.
  expect(listTiles().map(({ disabled }) => disabled)).toEqual([true, false]);
  openSource("Sopa");
  // The first tap takes "soup" back and the second chooses it again, which puts it behind "more".
  tap(0);
  tap(0);
  click(findButton("Añadir 2"));
  expect(onImport).toHaveBeenCalledExactlyOnceWith(["more", "soup"]);
});

test("tasks keep their blanks while they are typed, and their order without gaps", () => {
  // Starts from a blank form, so the tasks come only from the typing below.
  const opened = openWith({}, ({ form, change }) => (
    <TaskChecklist
      listId="tasks"
      title="Tareas"
      note=""
      emptyNote=""
      tasks={form.madeToOrderChecklist}
      change={(madeToOrderChecklist) => change({ madeToOrderChecklist })}
    />
  ));
  const readTasks = () => opened.form.madeToOrderChecklist.map(({ text, order }) => `${order} ${text}`);
  for (const text of ["Cortar tela", "Coser", "Planchar"]) {
    click(findButton("Tarea"));
    const field = find<HTMLTextAreaElement>("li:last-child textarea");
    // Typed letter by letter, so that "Cortar " with a blank at its end exists for a moment. If
    // each change were trimmed, the result would be "Cortartela".
    for (const letter of text) insert(field, letter);
  }
  expect(readTasks()).toEqual(["0 Cortar tela", "1 Coser", "2 Planchar"]);
  click(findButton("Reordenar"));
  // Gives Cortar tela, Planchar, Coser. Removing the first then leaves Planchar and Coser, which
  // have to be numbered 0 and 1 again.
  click(findButton("Subir tarea 3"));
  click(findButton("Quitar tarea 1"));
  expect(readTasks()).toEqual(["0 Planchar", "1 Coser"]);
});

test("a restaurant's supplies stay typed while they can't be kept, and each attempt makes the same group", async () => {
  const onCreate = vi.fn<(group: SupplyGroup) => Promise<unknown>>();
  const onClose = vi.fn();
  show(<RestaurantIngredientQuickCreateModal onCreate={onCreate} onClose={onClose} />);
  // Waits inside act, so that the promise of the save and the renders after it are done before the
  // next check.
  const save = () => act(async () => findButton("Guardar y relacionar").click());
  insert(findField("Nombre"), " masas ");
  // Only blanks, which must count as no name at all.
  insert(findField("Insumo"), "  ");
  await save();
  expect(onCreate).not.toHaveBeenCalled();
  expect(find("form [role=alert]").textContent).toBe("Completa el nombre de la preparacion y de cada insumo.");

  insert(findField("Insumo"), "harina");
  // Two failures in a row: the first has a message the dialog knows and explains, the second gets
  // the general text.
  onCreate.mockRejectedValueOnce(new Error("inventory-duplicate-name")).mockRejectedValueOnce(new Error("full"));
  await save();
  expect(find("form [role=alert]").textContent).toBe("Ya existe un ingrediente o preparacion con ese nombre.");
  await save();
  expect(find("form [role=alert]").textContent).toBe(
    "No se pudo guardar el insumo. Revisa la conexion y vuelve a intentar.",
  );
  expect(onClose).not.toHaveBeenCalled();

  // Typed key by key, so the unfinished "2," has to survive in the field. The comma is the decimal
  // sign, and the stock becomes 2.5.
  for (const key of "2,5") insert(findField("Cantidad"), key);
  await save();
  expect(onClose).toHaveBeenCalledOnce();
  // Three attempts reached the callback: two that failed and one that succeeded. Only the first
  // and the last are compared.
  const [first, , last] = onCreate.mock.calls.map(([group]) => group);
  // The blanks around the name are gone, and a quantity that was never typed counts as 0.
  expect(first).toMatchObject({ name: "masas", componentItems: [{ stock: 0 }] });
  // The ids of the group and of its supply are those of the first attempt, so trying again doesn't
  // describe a second group.
  expect(last).toMatchObject({ id: first?.id, componentItems: [{ id: first?.componentItems[0]?.id, stock: 2.5 }] });
});
