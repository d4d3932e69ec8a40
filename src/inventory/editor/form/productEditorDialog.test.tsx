import { act, type ComponentProps, useLayoutEffect, useReducer } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { generateShortId } from "../../../core/rules/codes";
import { normalizeCatalogWholesaleSettings } from "../../../goods/model/wholesaleSettings";
import { click, find, findButton, insert, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { blankComponentItemDraft, type ComponentItemDraft } from "../componentDraft";
import { closedEditor, reduceEditor } from "../editorState";
import { blankProductForm, type ProductForm } from "../productForm";
import type { FormStore } from "./formStore";
import { ProductEditorDialog } from "./ProductEditorDialog";

const show = prepareTestPage();
beforeEach(() => {
  localStorage.clear();
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
});

/** Opens the form, and returns its current state and the calls that it made. */
function openForm(
  initial: Partial<ProductForm> = {},
  settings: Partial<FormStore> = {},
  draft: ComponentItemDraft | null = null,
) {
  const opened = { form: blankProductForm, save: vi.fn(async () => {}), createCategory: vi.fn(async () => false) };
  const showNotification = vi.fn<FormStore["showNotification"]>();
  const store: FormStore = {
    storeId: "s1",
    scannerModeSetting: "barcode",
    canEdit: true,
    restaurantMode: false,
    variableTypes: [],
    saveVariableTypes: vi.fn(async () => true),
    photoAspectRatio: "1:1",
    inventory: [],
    catalogCategories: [
      { id: "cafe", name: "Café" },
      { id: "pan", name: "Pan" },
    ],
    suppliers: [{ id: "finca", name: "Finca" }],
    weightSalesEnabled: true,
    madeToOrderSalesEnabled: true,
    wholesaleSalesEnabled: true,
    wholesaleSettings: normalizeCatalogWholesaleSettings({}),
    saveWholesalePricing: async () => {},
    showNotification,
    ...settings,
  };
  show(<Editor key={generateShortId()} initial={initial} draft={draft} opened={opened} store={store} />);
  return Object.assign(opened, { showNotification });
}

interface EditorProps {
  initial: Partial<ProductForm>;
  draft: ComponentItemDraft | null;
  opened: Pick<ComponentProps<typeof ProductEditorDialog>, "save" | "createCategory"> & { form: ProductForm };
  store: FormStore;
}

function Editor({ initial, draft, opened, store }: EditorProps) {
  const form = { ...blankProductForm, ...initial };
  const [editor, dispatch] = useReducer(reduceEditor, {
    ...closedEditor,
    isOpen: true,
    form,
    componentItemDraft: draft,
  });
  useLayoutEffect(() => {
    opened.form = editor.form;
  });
  return (
    <ProductEditorDialog
      {...opened}
      editor={editor}
      change={(fields) => dispatch({ type: "change", fields })}
      typeComponent={(fields) => dispatch({ type: "typeComponent", fields })}
      close={() => {}}
      openProduct={() => {}}
      askToOpen={() => {}}
      showRecipe={(isRecipeOpen) => dispatch({ type: "showRecipe", isRecipeOpen })}
      createComponentGroup={() => dispatch({ type: "beginComponentGroup" })}
      createSupplyGroup={async () => {}}
      createFromGroup={() => {}}
      store={store}
    />
  );
}

const readPage = () => document.body.textContent ?? "";

function findField(label: string): HTMLInputElement {
  const labels = [...document.querySelectorAll("label")];
  const field = labels.find(({ textContent }) => textContent?.startsWith(label))?.querySelector("input");
  if (!field) throw new Error(`No field is called ${label}`);
  return field;
}

test("a restaurant's form asks nothing that only shops need", () => {
  const shopOnly = ["Código producto", "Proveedor", "por peso", "mayorista", "por encargo", "medidas"];
  const product: Partial<ProductForm> = { madeToOrder: true, weightPricingEnabled: false };
  openForm(product);
  expect(shopOnly.filter((text) => !readPage().includes(text))).toEqual([]);
  openForm(product, { restaurantMode: true });
  expect(shopOnly.filter((text) => readPage().includes(text))).toEqual([]);
  expect(readPage()).toContain("Porciones o cantidad disponible (opcional)");
});

test.each([
  {
    held: "by variants",
    form: { variants: [{ name: "S", stock: 4 }] },
    stock: "4 en 1 variable(s)",
    isRequired: false,
  },
  {
    held: "by components",
    form: {
      componentStockEnabled: true,
      componentGroupIds: ["empaques", "borrado"],
      componentRequirements: [{ groupId: "empaques", componentId: "bolsa", quantity: 1 }],
    },
    stock: "1 grupo(s) seleccionado(s) · 1 componente(s) configurado(s).",
    isRequired: true,
  },
  { held: "under codes", form: { barcodes: [{ code: "77", quantity: 3 }] }, stock: "por códigos: 3", isRequired: true },
  { held: "by the product", form: {}, stock: "Stock Inicial", isRequired: true },
])("stock is typed only where it is not held elsewhere: $held", ({ form, stock, isRequired }) => {
  openForm(form, { inventory: [{ id: "empaques", name: "Empaques", inventoryItemType: "component_group" }] });
  expect(readPage()).toContain(stock);
  expect(document.querySelector('[aria-label="Stock del producto"]') !== null).toBe(stock === "Stock Inicial");
  expect(findField("Costo").required).toBe(isRequired);
});

test("an average cost keeps its decimals, and a price is typed in whole pesos", () => {
  const opened = openForm({ cost: "1533.333", price: "2000" });
  expect(findField("Costo").value).toBe("1.533,333");
  const price = findField("Venta");
  price.select();
  insert(price, "2.500");
  expect(opened.form).toMatchObject({ cost: "1533.333", price: "2500" });
  expect(readPage()).toContain("Utilidad: $\u00a0967");
});

test.each([
  { typed: "13.000", price: "13000" },
  { typed: "1.250.000", price: "1250000" },
  { typed: "12,5", price: "12.5" },
])("a kilogram for $typed is sold for $price", ({ typed, price }) => {
  const opened = openForm({ weightPricingEnabled: true, price: "12000" });
  const field = findField("Venta por kg");
  act(() => field.focus());
  field.select();
  for (const key of typed) insert(field, key);
  expect(opened.form.price).toBe(price);
});

test("whoever switches to a price by weight reads there what a kilogram costs now", () => {
  openForm({ price: "150000" });
  expect(readPage()).not.toContain("por kg");
  click(findField("Precio por peso"));
  expect(readPage()).toContain("Se vende a $\u00a0150.000 por kg.");
});

test("another category takes the subcategory away, the same one doesn't", () => {
  const opened = openForm({ categoryId: "cafe", subcategoryName: "Molido" });
  const choose = (name: string) => {
    click(find('[aria-label^="Categoria"]'));
    click(findButton(name));
  };
  choose("Café");
  expect(opened.form).toMatchObject({ categoryId: "cafe", subcategoryName: "Molido" });
  choose("Sin categoria");
  expect(opened.form).toMatchObject({ categoryId: "", subcategoryName: "" });
});

test.each([false, true])("a store without categories reads where they are made, restaurant: %s", (restaurantMode) => {
  openForm({}, { catalogCategories: [], restaurantMode });
  const [, field, button] = readPage().match(/Abre (\S+) y pulsa "([^"]+)"/) ?? expect.fail("There is no hint");
  click(find(`[aria-label^="${field}"]`));
  click(findButton(button ?? ""));
  expect(findField("Nombre de la categoria")).toBeTruthy();
});

test("a category that can't be made keeps its dialog, and the product isn't saved with it", async () => {
  const opened = openForm({ name: "Café", cost: "1", price: "2" });
  click(find('[aria-label^="Categoria"]'));
  click(findButton("Crear categoria"));
  await act(async () => findField("Nombre de la categoria").form?.requestSubmit());
  expect(opened.createCategory).toHaveBeenCalledExactlyOnceWith("");
  expect(findField("Nombre de la categoria")).toBeTruthy();
  expect(opened.save).not.toHaveBeenCalled();
});

test("attributes survive their switch, and are 24 at most", () => {
  const attributes = Array.from({ length: 24 }, (_, index) => ({ id: `${index}`, name: `Dato ${index}`, value: "1" }));
  const opened = openForm({ attributesEnabled: true, attributes });
  expect(readPage()).not.toContain("Agregar atributo");
  click(findButton("Eliminar atributo 24"));
  expect(readPage()).toContain("Agregar atributo");
  click(findField("Anadir atributos"));
  expect(opened.form).toMatchObject({ attributesEnabled: false, attributes: attributes.slice(0, 23) });

  const another = openForm();
  click(findField("Anadir atributos"));
  expect(another.form.attributes).toEqual([{ id: expect.any(String), name: "", value: "" }]);
});

test.each([
  { typed: "0", saved: 10 },
  { typed: "", saved: 10 },
  { typed: "200", saved: 95 },
])("the first wholesale product settles the store's discount: $typed is $saved", async ({ typed, saved }) => {
  const saveWholesalePricing = vi.fn(async () => {}).mockRejectedValueOnce(new Error("offline"));
  const opened = openForm({}, { saveWholesalePricing });
  click(findField("Ingresar precio de venta mayorista"));
  click(findButton("Porcentaje fijo para todosQuorvi descuenta el mismo porcentaje a los productos habilitados."));
  const percent = findField("Porcentaje de descuento");
  percent.select();
  insert(percent, typed);
  await act(async () => findButton("Continuar").click());
  expect(opened.showNotification).toHaveBeenCalledWith("No se pudo guardar la configuracion mayorista.", "error");
  expect(opened.form.wholesaleEnabled).toBe(false);

  await act(async () => findButton("Continuar").click());
  expect(saveWholesalePricing).toHaveBeenLastCalledWith({
    catalogWholesalePricingConfigured: true,
    catalogWholesalePricingMode: "global_discount",
    catalogWholesaleDiscountPercent: saved,
  });
  expect(opened.form.wholesaleEnabled).toBe(true);
  expect(readPage()).not.toContain("Configurar precios mayoristas");
});

test("whoever types a wholesale price reads that larger sizes are sold at it, too", () => {
  const variants = [{ name: "Mediana" }, { name: "Grande", hasDifferentCost: true, price: 120_000 }];
  const wholesaleSettings = normalizeCatalogWholesaleSettings({ catalogWholesalePricingMode: "per_product" });
  openForm({ price: "35000", wholesaleEnabled: true, wholesalePrice: "", variants }, { wholesaleSettings });
  expect(readPage()).not.toContain("También se venden a ese precio");
  insert(findField("Precio de venta mayorista"), "29000");
  expect(readPage()).toContain("También se venden a ese precio");
});

test("making to order is explained until the person has had enough of it", () => {
  const opened = openForm();
  const toggle = () => click(findField("Producto por encargo"));
  toggle();
  expect(opened.form).toMatchObject({ madeToOrder: true, allowSaleWithoutStock: true });
  toggle();
  expect(opened.form).toMatchObject({ madeToOrder: false, allowSaleWithoutStock: false });
  toggle();
  expect(opened.showNotification).toHaveBeenCalledTimes(2);
  opened.showNotification.mock.lastCall?.[2]?.onClick();
  toggle();
  toggle();
  expect(opened.showNotification).toHaveBeenCalledTimes(2);
});

test("a store that makes nothing to order any more can only switch it off", () => {
  const opened = openForm({ madeToOrder: true }, { madeToOrderSalesEnabled: false });
  click(findField("Producto por encargo"));
  expect(opened.form.madeToOrder).toBe(false);
  expect(readPage()).not.toContain("Producto por encargo");
});

test("names get their capitals where they are typed", () => {
  const opened = openForm({ name: "Café Huila" });
  const field = findField("Nombre *");
  field.focus();
  field.setSelectionRange(5, 5);
  insert(field, "de ");
  expect(opened.form.name).toBe("Café De Huila");
  expect(field.selectionStart).toBe(8);
});

test("an older description is read line by line, and kept as it is until somebody changes it", async () => {
  const description = "Tueste medio\n- Panela\n- Cacao";
  const opened = openForm({ description });
  click(findButton("Características / descripción"));
  await act(async () => void (await import("../../../ui/richText/RichTextEditor")));
  const text = find(".quorvi-rich-editor");
  expect([...text.querySelectorAll("p, li")].map((line) => line.textContent)).toEqual([
    "Tueste medio",
    "Panela",
    "Cacao",
  ]);
  const leave = () => act(() => text.dispatchEvent(new FocusEvent("focusout", { bubbles: true })));
  leave();
  expect(opened.form.description).toBe(description);
  text.append(" amargo");
  leave();
  expect(opened.form.description).toContain("<li>Cacao</li></ul> amargo");
});

test("a group's components are added, corrected and taken out", () => {
  const bag = { id: "bolsa", name: "Bolsa", stock: 120, image: "bolsa.jpg", images: ["bolsa.jpg"] };
  const opened = openForm({ inventoryItemType: "component_group", componentItems: [bag] });
  click(findButton("Nuevo componente"));
  click(findButton("Aplicar al grupo"));
  expect(readPage()).toContain("Escribe el nombre del componente.");
  insert(findField("Nombre del componente"), "cinta ancha");
  click(findButton("Aplicar al grupo"));
  const tape = { id: expect.any(String), name: "Cinta Ancha", stock: 0, image: "", images: [] };
  expect(opened.form.componentItems).toEqual([bag, tape]);

  click(findButton("Editar Bolsa"));
  const stock = findField("Stock del componente");
  stock.select();
  for (const key of "9,5") insert(stock, key);
  click(findButton("Aplicar al grupo"));
  click(findButton("Eliminar Cinta Ancha"));
  expect(opened.form.componentItems).toEqual([{ ...bag, stock: 9.5 }]);

  const older = openForm({
    inventoryItemType: "component_group",
    componentItems: [{ componentId: "tela", name: "Tela", quantity: 2.5 }],
  });
  click(findButton("Editar Tela"));
  expect(findField("Stock del componente").value).toBe("2,5");
  click(findButton("Aplicar al grupo"));
  expect(older.form.componentItems).toMatchObject([{ id: "tela", stock: 2.5 }]);
});

test("a component that is recovered with its group lies above it", () => {
  openForm({ inventoryItemType: "component_group" }, {}, { ...blankComponentItemDraft, name: "Tapa" });
  const titles = [...document.querySelectorAll('[role="dialog"] h2')].map(({ textContent }) => textContent);
  expect(titles).toEqual(["Componentes para armar productos", "Nuevo componente"]);
});
