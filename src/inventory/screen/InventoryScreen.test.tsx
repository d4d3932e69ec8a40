/*
 * Tests the whole inventory screen as a person meets it: a test renders it with some props
 * changed, presses buttons or keys, and reads titles and texts from the page. The props and a few
 * mocks are shared, and a hook resets storage and those mocks before each test. Windows are told
 * apart by their title, and those whose code loads on demand are awaited with `awaitTitle`.
 * Calling `show` again stands for new props that reach the screen, and a new `key` stands for a
 * new visit.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { normalizeCatalogWholesaleSettings } from "../../goods/model/wholesaleSettings";
import { click, find, findButton, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import type { InventoryScreenProps } from "./inventoryScreenProps";

const show = prepareTestPage();
/**
 * Vitest moves `vi.mock` above the imports, so the mock that its factory uses has to be hoisted as
 * well. As a plain constant it could be read before it exists.
 */
const playNotificationChime = vi.hoisted(() => vi.fn());
vi.mock("../../core/runtime/sounds", () => ({ playNotificationChime }));

/**
 * Its stock of 3 lies below the threshold of 20 in the props, so this product causes an alert
 * unless a test gives it more stock.
 */
const pan: InventoryProduct = { id: "pan", name: "Pan", stock: 3, price: 500 };
const showNotification = vi.fn();
/**
 * One mock serves all the callbacks that report a request as handled. An assertion on it therefore
 * shows that some request was consumed, but not which one.
 */
const consume = vi.fn();
/**
 * Describes a shop whose user may edit and whose empty inventory has fully arrived. Tests spread
 * these props and replace what matters to them.
 */
const props: InventoryScreenProps = {
  storeId: "s1",
  storeName: "La Esquina",
  profileId: "ana",
  selectedProfile: null,
  isMatrixAdmin: true,
  correctStock: vi.fn(),
  onLoadRecords: vi.fn(),
  loadStockHistory: vi.fn(),
  localPreferenceUid: "ana",
  inventory: [],
  storeSales: [],
  catalogCategories: [],
  variableTypes: [],
  saveVariableTypes: vi.fn(),
  suppliers: [],
  productsOnDevice: "whole",
  isInitialInventoryLoaded: true,
  canEdit: true,
  restaurantMode: false,
  stockAlertThreshold: 20,
  photoAspectRatio: "1:1",
  scannerModeSetting: "barcode",
  weightSalesEnabled: true,
  madeToOrderSalesEnabled: true,
  wholesaleSalesEnabled: true,
  wholesaleSettings: normalizeCatalogWholesaleSettings({}),
  showNotification,
  setConfirmDialog: vi.fn(),
  queueInventoryProductSync: vi.fn(),
  queueImportedProduct: vi.fn(),
  queueComponentStockIntake: vi.fn(),
  readAllProducts: vi.fn(),
  isOtherStore: () => false,
  isBeingDeleted: () => false,
  onProductsRestored: vi.fn(),
  onPrepareDrafts: vi.fn(),
  queueDelete: vi.fn(),
  deleteProduct: vi.fn(),
  onShareProduct: vi.fn(),
  saveWholesalePricing: vi.fn(),
  savePhotoAspectRatio: vi.fn(async () => {}),
  catalogWatermark: undefined,
  initialEditProductId: "",
  onInitialEditConsumed: consume,
  initialViewProductId: "",
  onInitialViewConsumed: consume,
  areUnmeasuredRequested: false,
  onUnmeasuredShown: consume,
  goodsToPrice: [],
  onUnpricedShown: consume,
  initialCreateBarcode: "",
  initialSupplierForCreate: null,
  onInitialCreateConsumed: consume,
  catalogImportDrafts: [],
  requestedImportDrafts: 0,
  onImportReviewStarted: vi.fn(),
  keepImportDraft: vi.fn(),
  forgetImportDraft: vi.fn(),
};

// Storage is emptied because the screen remembers things between visits, such as a greeting that
// was seen. The three named mocks are cleared as well, while those created inline in the props
// keep their calls from earlier tests. The stub for `matchMedia` answers that no media query
// matches.
beforeEach(() => {
  localStorage.clear();
  vi.stubGlobal("matchMedia", () => ({ matches: false, addEventListener() {}, removeEventListener() {} }));
  showNotification.mockClear();
  consume.mockClear();
  playNotificationChime.mockClear();
});

/**
 * Loaded here, so the page is prepared and the sounds are mocked before the screen's own code
 * runs.
 */
const { InventoryScreen } = await import("./InventoryScreen");
const readTitle = () => find('[role="dialog"] h2').textContent;
/**
 * Waits for the title of a window whose code is loaded when it opens. It answers keys once React has finished with it.
 */
const awaitTitle = async (title: string) => {
  // While the code is loading, the old title may still be there or no dialog at all. `waitFor`
  // catches the failed attempt and tries again.
  await vi.waitFor(() => expect(readTitle()).toBe(title));
  await act(async () => {});
};

test("the first product waits for the form of its photos, also when the sale asks for it", async () => {
  show(<InventoryScreen {...props} initialCreateBarcode="770" />);
  // The request is reported as handled before the photo format is chosen. The barcode "770" then
  // has to survive that question, which is why the test ends by looking for it among the inputs of
  // the form.
  expect(consume).toHaveBeenCalled();
  expect(readTitle()).toBe("Formato de fotos");
  await act(async () => find('[role="dialog"] .grid button').click());
  expect(props.savePhotoAspectRatio).toHaveBeenCalledWith("1:1");
  expect(readTitle()).toBe("Nuevo Producto");
  expect([...document.querySelectorAll("input")].map(({ value }) => value)).toContain("770");
});

test("a restaurant creates what it buys from a supplier as what it cooks with, and no dish", () => {
  const initialSupplierForCreate = { id: "rosa", name: "Frutas Rosa" };
  // The title is read right after rendering, so here no question about the photo format may come
  // before the form.
  show(
    <InventoryScreen
      {...props}
      {...{ restaurantMode: true, initialCreateBarcode: "__new__", initialSupplierForCreate }}
    />,
  );
  expect(readTitle()).toBe("Nueva preparación o grupo de insumos");
});

test("a product that another screen wants to edit opens, or is missed", () => {
  show(<InventoryScreen {...props} inventory={[pan]} initialEditProductId="pan" />);
  expect(readTitle()).toBe("Editar Producto");
  // Renders the same screen with another id, so it also covers a request that arrives while the
  // screen is already open. No product is called "gone", which leads to the notice.
  show(<InventoryScreen {...props} inventory={[pan]} initialEditProductId="gone" />);
  expect(showNotification).toHaveBeenCalledWith("El producto ya no existe en Inventario.", "error");
});

test("of an invoice's goods, those are listed that still earn nothing, also where older units were cheaper", async () => {
  // The test page has no real layout, so these sizes would read 0. The fixed 2,000 gives room to
  // code that measures elements before it draws rows. The spies sit on the shared prototype and
  // are restored at the end, so later tests don't inherit them.
  const sides = (["clientWidth", "clientHeight"] as const).map((side) =>
    vi.spyOn(HTMLElement.prototype, side, "get").mockReturnValue(2_000),
  );
  // The cost of 900.5 is displayed as 901. A price of 901 is thus above the exact cost, but equal
  // to the cost that people see, and is expected to count as earning nothing.
  const bring = (id: string, price: number) => ({ ...pan, id, name: id, cost: 900.5, price });
  // The shirt costs 1,500 but its size "L" is sold at 1,200. The invoice's cost of 1,300 for that
  // size leaves no profit, which would go unnoticed if the shirt's own price were compared.
  const sizes = [{ id: "l", name: "L", price: 1_200, hasDifferentCost: true }];
  const shirt = { ...bring("Camisa", 1_500), variants: sizes };
  const inventory = [bring("Té", 901), bring("Azúcar", 1_500), bring("Sal", 901), bring("Pan", 1_500), shirt];
  // "Té" is listed for its price of 901. "Azúcar" earns enough at 1,500, and "Sal" is just as
  // cheap as "Té" but isn't on the invoice. "Pan" is sold at 1,500, above its recorded cost of
  // 900.5, yet the invoice's 1,600 puts it on the list.
  const goodsToPrice = [
    { productId: "Té" },
    { productId: "Azúcar" },
    { productId: "Pan", cost: 1_600 },
    { productId: "Camisa", variantId: "l", cost: 1_300 },
  ];
  show(<InventoryScreen {...props} inventory={inventory} goodsToPrice={goodsToPrice} />);
  await awaitTitle("Ponle precio de venta");
  const names = [...document.querySelectorAll('[role="dialog"] li')].map(({ textContent }) => textContent);
  // The character between the sign and the amount is a non-breaking space, so an ordinary space
  // would make the comparison fail.
  expect(names).toEqual(["Técostó $\u00a0901", "Pancostó $\u00a01.600", "Camisacostó $\u00a01.300"]);
  click(find('[role="dialog"] li button'));
  expect(document.body.textContent).toContain("Editar Producto");
  for (const side of sides) side.mockRestore();
});

test("an empty inventory greets once", () => {
  // While products are still arriving, an empty list doesn't prove that the inventory is empty, so
  // no greeting may appear.
  show(<InventoryScreen {...props} productsOnDevice="arriving" isInitialInventoryLoaded={false} />);
  expect(document.querySelector('[role="dialog"]')).toBe(null);
  show(<InventoryScreen {...props} />);
  expect(readTitle()).toBe("Bienvenido al inventario");
  click(findButton("Entendido"));
  // The new key makes React mount the screen again and drop its state. The greeting stays away
  // only if it was remembered outside the component.
  show(<InventoryScreen {...props} key="next visit" />);
  expect(document.querySelector('[role="dialog"]')).toBe(null);
});

test("an empty list leads to the first product whoever may make one, and from a search without a result to all", async () => {
  show(<InventoryScreen {...props} canEdit={false} />);
  // `findButton` throws when there is no such button, so a plain call, as two lines further down,
  // is already an assertion that it exists.
  expect(() => findButton("Crear el primero")).toThrow();
  show(<InventoryScreen {...props} />);
  findButton("Crear el primero");

  show(<InventoryScreen {...props} inventory={[pan]} />);
  const search = find<HTMLInputElement>('[name="quorvi-inventory-search"]');
  // The asynchronous `act` waits until the updates that follow the typing have been rendered,
  // before the text of the page is read.
  await act(async () => insert(search, "queso"));
  expect(document.body.textContent).toContain('Nada coincide con "queso".');
  await act(async () => click(findButton("Ver todo")));
  expect(search.value).toBe("");
});

test("the device chimes once for the same shortage, and again for another", () => {
  const visit = (inventory: InventoryProduct[]) => show(<InventoryScreen {...props} inventory={inventory} />);
  // With a threshold of 20, a stock of 4 is a shortage and 30 is none. The return to 4 is the same
  // shortage as before and stays silent, so one chime is expected for the three visits. The stock
  // of 2 below differs from it and chimes again.
  for (const stock of [4, 30, 4]) visit([{ ...pan, stock }]);
  expect(playNotificationChime).toHaveBeenCalledTimes(1);
  visit([{ ...pan, stock: 2 }]);
  expect(playNotificationChime).toHaveBeenCalledTimes(2);
});

test("the order can be chosen where all is shown, and a category closes the choice", () => {
  const countMenus = () => document.querySelectorAll('[role="menu"]').length;
  show(<InventoryScreen {...props} inventory={[pan]} catalogCategories={["Bebidas"]} />);
  // All products are shown at first, so this press already opens the menu for the order.
  click(findButton("Todos"));
  expect(countMenus()).toBe(1);
  click(findButton("Bebidas"));
  expect(countMenus()).toBe(0);
  // The category is still active here, so the press just returns to all products. It would take
  // another one to open the menu.
  click(findButton("Todos"));
  expect(countMenus()).toBe(0);
});

test("what runs out is listed, and a tap leads to where there can be more of it", async () => {
  // The bread and the wheel are at 0 and are expected in the list, while the tea with 50 lies
  // above the threshold of 20. The wheel exists only inside the group, so its row has to name the
  // group.
  const wheel = { id: "wheel", name: "Rueda", stock: 0 };
  const parts: InventoryProduct = { id: "parts", name: "Partes", componentGroup: true, componentItems: [wheel] };
  const inventory = [{ ...pan, stock: 0 }, { id: "tea", name: "Té", stock: 50, price: 900 }, parts];
  show(<InventoryScreen {...props} inventory={inventory} />);
  await act(async () => click(find('[aria-label^="Alertas de inventario pendientes"]')));
  await awaitTitle("Alertas de inventario");
  const rows = [...document.querySelectorAll('[role="dialog"] li')].map(({ textContent }) => textContent);
  // The text of a row runs together without spaces: the name, the description and the stock.
  expect(rows).toEqual(["PanSin stock0", "RuedaComponente escaso · Partes0"]);
  // The last row is the wheel, and pressing it has to open the editor of the group that contains
  // it.
  click(find('[role="dialog"] li:last-child button'));
  expect(readTitle()).toBe("Editar componentes");
});

/**
 * Opens the window with the alerts and presses its first or last row. With the table and its legs
 * below, the first is the product and the last is the component.
 */
const openAlert = async (row: "first" | "last") => {
  await act(async () => click(find('[aria-label^="Alertas de inventario pendientes"]')));
  await awaitTitle("Alertas de inventario");
  click(find(`[role="dialog"] li:${row}-child button`));
};

// Each case is a different way to a product or component, together with the title of the window
// that a reader should end up in. A case without `requestedId` passes an empty id, which asks for
// nothing.
test.each([
  { way: "an alert", open: () => openAlert("first"), title: "Mesa" },
  { way: "an alert of a component", open: () => openAlert("last"), title: "Grupos de componentes creados" },
  {
    way: "the stock of a listed product",
    open: () => click(find('[aria-label^="Ver stock de Mesa: "]')),
    title: "Mesa",
  },
  { way: "another page's request to edit", requestedId: "table", open: () => {}, title: "Mesa" },
])("$way leads whoever can't edit to neither the editor nor a cost", async ({ open, requestedId = "", title }) => {
  const sides = (["clientWidth", "clientHeight"] as const).map((side) =>
    vi.spyOn(HTMLElement.prototype, side, "get").mockReturnValue(2_000),
  );
  const legs = {
    id: "legs",
    name: "Patas",
    componentGroup: true,
    componentItems: [{ id: "leg", name: "Pata", stock: 3 }],
  };
  // A table needs 4 legs and the group has 3, so not a single table can be made. The table
  // therefore counts 0 and comes before the leg with its 3 in the alerts.
  const table: InventoryProduct = {
    id: "table",
    name: "Mesa",
    price: 900,
    cost: 650,
    componentStockEnabled: true,
    componentGroupIds: ["legs"],
    componentRequirements: [{ groupId: "legs", componentId: "leg", quantity: 4 }],
  };
  show(<InventoryScreen {...props} canEdit={false} inventory={[table, legs]} initialEditProductId={requestedId} />);
  await open();
  await awaitTitle(title);
  // Looks for the labels of cost and profit, for the figure 650 itself and for a button to edit,
  // so a cost shown without its label would be found too.
  expect(find('[role="dialog"]').textContent).not.toMatch(/Costo|Ganancia|650|Editar/);
  for (const side of sides) side.mockRestore();
});

test("whoever can't edit sees a product without what it cost, and its photos one after the other", async () => {
  const images = ["https://photos.test/1.webp", "https://photos.test/2.webp"];
  // The size has 2 units under the code "77", which is expected as "Grande: 2 · 77:2". The
  // description of `bread` consists of markup around a non-breaking space and has to count as
  // empty.
  const variants = [{ id: "l", name: "Grande", stock: 2, barcodes: [{ code: "77", quantity: 2 }] }];
  const bread = { ...pan, cost: 200, images, variants, description: "<p>&nbsp;</p>" };
  show(<InventoryScreen {...props} canEdit={false} inventory={[bread]} initialViewProductId="pan" />);
  await awaitTitle("Pan");
  expect(find('[role="dialog"]').textContent).toContain("Sin descripción");
  expect(find('[role="dialog"]').textContent).toContain("Grande: 2 · 77:2");
  expect(find('[role="dialog"]').textContent).not.toContain("Costo");
  const readPhoto = () => find('[aria-pressed="true"]').getAttribute("aria-label");
  // There are two photos and the first one is open. Going left from it wraps round to photo 2,
  // going right wraps back to 1, and going right again reaches 2.
  for (const [key, photo] of [
    ["ArrowLeft", 2],
    ["ArrowRight", 1],
    ["ArrowRight", 2],
  ]) {
    act(() => void window.dispatchEvent(new KeyboardEvent("keydown", { key: String(key), cancelable: true })));
    expect(readPhoto()).toBe(`Ver foto ${photo}`);
  }
  // A notice leads to another product while this one is open.
  const cake = { ...bread, id: "cake", name: "Torta" };
  show(<InventoryScreen {...props} canEdit={false} inventory={[bread, cake]} initialViewProductId="cake" />);
  await awaitTitle("Torta");
  // Photo 2 of the bread was open just before, and the cake has the same photos. Reading 1 here
  // shows that the position starts again with another product.
  expect(readPhoto()).toBe("Ver foto 1");
});

test("a dish that the restaurant's menu has a recipe for counts by that one, and its windows say so", async () => {
  const sides = (["clientWidth", "clientHeight"] as const).map((side) =>
    vi.spyOn(HTMLElement.prototype, side, "get").mockReturnValue(2_000),
  );
  const needs = { groupId: "pantry", componentId: "egg" };
  const variants = [{ id: "l", name: "Grande", stock: 25 }];
  // By the product's own requirement, one portion takes 1 egg, so the 12 eggs make 12 portions.
  // The recipe below takes 3 eggs and leaves 12 / 3 = 4. The stock of 25 on the size differs from
  // both, so it would stand out if it were used.
  const componentRequirements = [{ ...needs, quantity: 1 }];
  const flan = { ...pan, id: "flan", variants, componentStockEnabled: true, componentRequirements };
  const pantry = { id: "pantry", name: "Despensa", inventoryItemType: "component_group" } as const;
  const inventory = [flan, { ...pantry, componentItems: [{ id: "egg", name: "Huevos", stock: 12 }] }];
  // Three eggs at 400 each make the cost of 1,200 that is expected further down.
  const recipe = { enabled: true, ingredients: [{ ...needs, quantity: 3, unitCost: 400 }] };
  const restaurant = { productGastronomyProfiles: [{ productId: "flan", recipe }] };
  // The key is built from the menu and the id, so another combination mounts the screen anew
  // instead of updating it. Returns all the text of the page.
  const open = (menu: object, initialEditProductId = "flan") => {
    const screen = { ...props, inventory, restaurantMode: true, restaurant: menu, initialEditProductId };
    show(<InventoryScreen {...screen} key={JSON.stringify([menu, initialEditProductId])} />);
    return document.body.textContent;
  };
  expect(open({})).toMatch(/12 porciones disponibles.*1 componente\(s\) configurado/);
  expect(open(restaurant)).toMatch(/4 porciones disponibles.*Descuenta su receta de Administración/);

  // No product has a single space as its id, so no editor covers the list, and the new key mounts
  // it while the fixed rectangle is in place. The cost from the recipe then has to appear on the
  // page.
  const place = vi.spyOn(HTMLElement.prototype, "getBoundingClientRect").mockReturnValue(new DOMRect(0, 0, 2_000, 900));
  expect(open(restaurant, " ")).toMatch(/\$\s1\.200/);
  place.mockRestore();

  open(restaurant, "");
  click(find('[aria-label^="Actualizar porciones o disponibilidad"]'));
  await awaitTitle("Actualizar disponibilidad");
  expect(find('[role="dialog"]').textContent).toMatch(/Porciones disponibles: 4Descuenta su receta de Administración/);
  // The number of portions follows from the recipe, so the window has no field to type one in.
  expect(document.querySelector('[role="dialog"] input')).toBe(null);
  const screen = { ...props, inventory, restaurantMode: true, restaurant };
  show(<InventoryScreen {...screen} canEdit={false} key="read" initialViewProductId="flan" />);
  await awaitTitle(flan.name);
  // The pattern ends right after "Grande", so the test fails if the size's own stock of 25 is
  // shown behind its name.
  expect(find('[role="dialog"]').textContent).toMatch(/PresentacionesGrande$/);
  show(<InventoryScreen {...screen} key="earnings" initialViewProductId="flan" />);
  await awaitTitle(flan.name);
  expect(find('[role="dialog"]').textContent).toMatch(/Costo\$\s1\.200/);
  // One portion now takes 13 eggs and there are 12, so no whole portion is left and the dish has
  // to read as sold out.
  const eaten = {
    productGastronomyProfiles: [
      { productId: "flan", recipe: { enabled: true, ingredients: [{ ...needs, quantity: 13 }] } },
    ],
  };
  expect(open(eaten, "")).toMatch(/Agotado/);
  for (const side of sides) side.mockRestore();
});
