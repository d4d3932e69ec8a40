/*
 * Tests the product list as a buyer uses it: searching, filtering, sorting and paging, and sending
 * the result as a link. Most tests put a query into the address, show a list whose parent holds
 * the search and the category, let the timers run, and then read names, chips and the address back
 * from the page. Others draw whole sections to check how several lists share one page. The mocks,
 * the timers and the address are shared by all tests, so they are reset before a test or when a
 * list is shown.
 */
import { act, useState } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { createProducts } from "../../../catalog/storefront/testing/products";
import { normalizeCatalogWatermark } from "../../../inventory/media/watermark/watermarkSettings";
import { normalizeProductCollectionSettings } from "../../../store-design/productCollection/collectionSettings";
import { readPremiumSectionSettings } from "../../../store-design/sectionSettings/sectionSettings";
import { normalizePremiumStoreConfig } from "../../../store-design/storeConfig";
import { click, find, findButton, insert, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { CatalogSection, FeaturedSection } from "../builderSections/SellingSections";
import type { ProductCollectionProps, SectionSurroundings, ShelfProps } from "../storefrontProps";
import { listPremiumStoreCategories } from "../viewData/shownProducts";
import { listPageNumbers } from "./PageNumbers";
import { PremiumProductCollection } from "./PremiumProductCollection";

// Simulates a phone's screen, before any module is loaded.
vi.hoisted(() =>
  Object.assign(window, { matchMedia: () => ({ matches: false, addEventListener() {}, removeEventListener() {} }) }),
);

const show = prepareTestPage();

/**
 * The shirts cost 40.000, 50.000 and 60.000; the first two are size M and the third is L. Many
 * expectations below rest on these values and on this order.
 */
const shirts = ["Azul", "Roja", "Verde"].map((colour, place) => ({
  name: `Camisa ${colour}`,
  price: 40_000 + place * 10_000,
  categoryId: "ropa",
  attributes: [{ id: "talla", name: "Talla", value: place === 2 ? "L" : "M" }],
}));
/**
 * The mug is the odd one out: cheapest, in another category, without a size and sold out.
 */
const items = createProducts(...shirts, { name: "Taza", price: 12_000, categoryId: "cocina", stock: 0 });
const categories = listPremiumStoreCategories(items, [
  { id: "ropa", name: "Ropa" },
  { id: "cocina", name: "Cocina" },
]);

const onOpenProduct = vi.fn();
const onAddProduct = vi.fn();
/** Records what the page is told about the buyer's search and category. */
const told = vi.fn();

interface ListProps extends Partial<ProductCollectionProps> {
  config?: object;
}

/** Shows a list whose page controls the search and the category, like the store's main list. */
function MainList({ config, ...props }: ListProps) {
  const [searchTerm, setSearchTerm] = useState("");
  const [selectedCategoryId, setCategoryId] = useState("");
  // Wraps a state setter so that each value is recorded before it is applied. The record shows how
  // often the list reports, which the state alone would hide.
  const tell = (take: (value: string) => void) => (value: string) => {
    told(value);
    take(value);
  };
  // The given props are spread last, so a test can replace anything here, even the search state.
  return (
    <PremiumProductCollection
      items={items}
      categories={categories}
      onOpenProduct={onOpenProduct}
      onAddProduct={onAddProduct}
      searchTerm={searchTerm}
      selectedCategoryId={selectedCategoryId}
      settings={normalizeProductCollectionSettings({ collectionConfig: { syncUrl: true, ...config } })}
      onSearchTermChange={tell(setSearchTerm)}
      onSelectCategory={tell(setCategoryId)}
      onClearCategory={() => tell(setCategoryId)("")}
      storefrontStyle="standard"
      restaurantMode={false}
      watermarkSettings={normalizeCatalogWatermark({})}
      getProductUrl={({ slug }) => `/tienda/sol?producto=${slug}`}
      urlStateNamespace="productos-catalog"
      {...props}
    />
  );
}

async function showList(query = "", props: ListProps = {}) {
  // The address has to be in place before the list is drawn, as the list takes its first state
  // from it. It also clears what an earlier test left there.
  history.replaceState(null, "", `/tienda/sol${query}`);
  show(<MainList {...props} />);
  await settle();
}

/** Waits for the photos, which are looked up on the device, and for the address, which is updated a moment later. */
const settle = () => act(() => vi.advanceTimersByTimeAsync(500));

const listNames = () => [...document.querySelectorAll("article a")].map(({ textContent }) => textContent);
const listChips = () => [...document.querySelectorAll("[title^=Quitar]")].map(({ textContent }) => textContent);

beforeEach(() => {
  vi.useFakeTimers();
  // The mocks live as long as the module, so calls from one test would otherwise count in the
  // next.
  vi.clearAllMocks();
  // Lets the decoding of any image succeed at once, without real picture data.
  Object.assign(HTMLImageElement.prototype, { decode: async () => {} });
});

test("a list that somebody sent is there at once, and its page hears once what it answers", async () => {
  await showList("?productos-catalog_q=camisa&productos-catalog_categoria=ropa&productos-catalog_orden=price-desc&v=1");
  expect(listNames()).toEqual(["Camisa Verde", "Camisa Roja", "Camisa Azul"]);
  expect(listChips()).toEqual(["Búsqueda: camisa", "Ropa"]);
  // Exactly one report for each value: a list that told its page again after every drawing would
  // fail here.
  expect(told.mock.calls).toEqual([["camisa"], ["ropa"]]);

  click(findButton("Limpiar todo"));
  await settle();
  expect(listNames()).toHaveLength(4);
  // Clearing removes the search and the category but keeps the order, which is no filter, and v,
  // which isn't the list's own.
  expect(location.search).toBe("?productos-catalog_orden=price-desc&v=1");
});

test("a list can also be sent in an order and a view that aren't its usual ones", async () => {
  // The usual order is by falling price, so "featured" is the exception here and must stay in the
  // address. The same goes for the grid, since the usual layout is a list.
  const config = { defaultSort: "price-desc", layout: "list", viewToggleEnabled: true };
  await showList("?productos-catalog_orden=featured", { config });
  expect(listNames()[0]).toBe("Camisa Azul");
  click(find("[aria-label='Vista en cuadrícula']"));
  await settle();
  expect(location.search).toBe("?productos-catalog_orden=featured&productos-catalog_vista=grid");
});

test("another category has other filters, and leaves the words that were searched", async () => {
  // The attribute filter is JSON in the address, {"talla":["m"]}, and its small m has to match the
  // size M. The green shirt drops out because it is an L, the mug because it has no size.
  await showList("?productos-catalog_q=a&productos-catalog_atributos={%22talla%22:[%22m%22]}");
  expect(listNames()).toEqual(["Camisa Azul", "Camisa Roja"]);
  expect(listChips()).toEqual(["Búsqueda: a", "Talla: M"]);

  click(findButton("Filtros (2)"));
  click(find("[title=Cocina]"));
  click(findButton("Ver resultados"));
  await settle();
  // The mug has no size, so it could not appear if the old size filter were still active. Its name
  // contains the searched "a", so that filter may stay.
  expect(listNames()).toEqual(["Taza"]);
  expect(listChips()).toEqual(["Búsqueda: a", "Cocina"]);
});

test("a list of some products says how many of them each of the store's categories has", async () => {
  // Both remaining products are clothes. "Ropa2" below is the name and its count run together by
  // textContent, and a category without products shows no number.
  await showList("", { items: items.slice(0, 2) });
  click(findButton("Filtros"));
  const listed = [...document.querySelectorAll("fieldset label")].map(({ textContent }) => textContent);
  expect(listed.slice(0, 3)).toEqual(["Todas", "Ropa2", "Cocina"]);
});

const shelf = {
  storefrontStyle: "standard",
  restaurantMode: false,
  watermarkSettings: normalizeCatalogWatermark({}),
  getProductUrl: ({ slug }) => `/tienda/sol?producto=${slug}`,
  onOpenProduct,
} satisfies ShelfProps;

test("links to the products lead to the first of a page's lists", () => {
  const config = normalizePremiumStoreConfig({});
  const store: Partial<SectionSurroundings> = { config, categories, selectedCategoryId: "" };
  const shop = {
    products: items,
    shelf,
    promotionOffersTitle: "",
    search: { searchTerm: "", onSearchTermChange() {} },
  };
  // The second catalog is the main one and is drawn first. It gets the plain id that links point
  // to, while the other adds its own id and so stays unique.
  const lists = ["catalog-2", "catalog"].map((id) => (
    <CatalogSection key={id} id={id} store={store as SectionSurroundings} mainListId="catalog-2" {...shop} />
  ));
  show(lists);
  const ids = [...document.querySelectorAll("[data-premium-product-collection]")].map(({ id }) => id);
  expect(ids).toEqual(["premium-products", "premium-products-catalog"]);
});

test("each of a page's shelves can be sent as it is filtered", async () => {
  const settings = readPremiumSectionSettings("featuredProducts", {
    collectionConfig: { searchEnabled: true, syncUrl: true },
  });
  const store = { config: normalizePremiumStoreConfig({}) } as SectionSurroundings;
  const page = ["featuredProducts", "featuredProducts-2"].map((id) => (
    <FeaturedSection key={id} id={id} settings={settings} store={store} shelf={shelf} products={items} />
  ));
  history.replaceState(null, "", "/tienda/sol");
  show(page);
  // Typed into the last shelf alone: the first keeps its 4 products and the second shows 1, which
  // makes 5.
  insert(find("section:last-child [type=search]"), "taza");
  await settle();
  expect(listNames()).toHaveLength(5);
  // Removes both shelves and draws them afresh, so the search can come back only from the address.
  // If they shared one key there, both would be filtered and 2 names would remain.
  show(null);
  show(page);
  await settle();
  expect(listNames()).toHaveLength(5);
});

/** Two lists of one page, which share what is searched. */
function TwoLists() {
  const [searchTerm, setSearchTerm] = useState("");
  // Replaces the search state that each MainList holds itself, so typing in one list filters both.
  // The address is left out of it.
  const search = { searchTerm, onSearchTermChange: setSearchTerm, config: { syncUrl: false } };
  return ["primera", "segunda"].map((name) => <MainList key={name} urlStateNamespace={name} {...search} />);
}

test("whoever types in a page's second list keeps the field in sight, and isn't taken to the first one", async () => {
  const scroll = vi.spyOn(Element.prototype, "scrollIntoView");
  show(<TwoLists />);
  const field = find("section:last-child [type=search]") as HTMLInputElement;
  field.focus();
  insert(field, "taza");
  await settle();
  expect(listNames()).toEqual(["Taza", "Taza"]);
  // The contexts are the elements that scrollIntoView was called on. One entry, the field, means
  // that neither list scrolled to its own top.
  expect(scroll.mock.contexts).toEqual([field]);
});

test("a price is typed as people write it, also into a link", async () => {
  await showList();
  click(findButton("Filtros"));
  // The point separates thousands. Read as a decimal it would mean 45, and all four products would
  // pass.
  insert(find("[placeholder='12.000']"), "45.000");
  await settle();
  expect(listNames()).toEqual(["Camisa Roja", "Camisa Verde"]);
  expect(listChips()).toEqual(["Desde $\u00a045.000"]);

  show(null);
  await showList("?productos-catalog_precio_min=45.000");
  expect(listNames()).toEqual(["Camisa Roja", "Camisa Verde"]);
  expect(listChips()).toEqual(["Desde $\u00a045.000"]);
});

test("a page that a list no longer has is its last one, and another order begins at the first", async () => {
  const many = createProducts(...Array.from({ length: 30 }, (_, place) => ({ name: `Vela ${place + 10}` })));
  await showList("?productos-catalog_pagina=9", { items: many, config: { paginationMode: "pages" } });
  // The names run from Vela 10 to Vela 39. With 24 to a page, the second and last page starts at
  // place 24, which is Vela 34.
  expect(listNames()[0]).toBe("Vela 34");
  expect(location.search).toBe("?productos-catalog_pagina=2");

  insert(find("[type=search]"), "vela");
  await settle();
  expect(listNames()[0]).toBe("Vela 10");
  // The first page isn't written to the address, so its parameter disappears once a search leads
  // back there.
  expect(location.search).toBe("?productos-catalog_q=vela");
});

test("more is offered as long as there is more to give", async () => {
  const many = createProducts(...Array.from({ length: 510 }, (_, place) => ({ name: `Vela ${place}` })));
  await showList("", { items: many, config: { paginationMode: "load-more", pageSize: 96 } });
  const countMore = () => document.querySelectorAll("section > div > div:last-child > div > button").length;
  // The button must be there at 96, 192, 288, 384 and 480 products, and be gone after the fifth
  // press.
  for (let shown = 96; shown < 500; shown += 96) {
    expect(countMore()).toBe(1);
    click(findButton("Mostrar más"));
  }
  expect(countMore()).toBe(0);
});

test.each([
  { columns: 3, drawn: 3 },
  { columns: 9, drawn: 6 },
])(
  "on a computer a list within a free section has $drawn columns where its owner wants $columns",
  async ({ columns, drawn }) => {
    await showList("", { columns });
    expect(find("ul:has(article)").style.gridTemplateColumns).toBe(`repeat(${drawn}, minmax(0, 1fr))`);
  },
);

test("a card adds what needs no choice, and opens the others", async () => {
  const shirt = createProducts({ name: "Camisa", variants: [{ id: "m", name: "M", price: 0, stock: 2 }] });
  // The filter drops undefined, which the type of an indexed element may include.
  await showList("", { items: [...shirt, items[0], items[3]].filter((item) => item !== undefined) });
  click(findButton("Agregar Camisa Azul"));
  click(findButton("Ver detalle de Camisa"));
  expect(onAddProduct.mock.lastCall).toEqual([items[0]]);
  // lastCall is the list of arguments, and shirt is a list with one product, so the two can be
  // compared directly.
  expect(onOpenProduct.mock.lastCall).toEqual(shirt);
  expect(findButton("Agregar Taza").disabled).toBe(true);
});

test("nothing found leads back to everything", async () => {
  await showList("?productos-catalog_q=nada");
  // textContent joins neighbouring elements without a space, so the count and the heading below it
  // run together here.
  expect(document.body.textContent).toContain('0 resultado(s) para "nada"Sin productos en esta vista');
  click(findButton("Ver todo"));
  await settle();
  expect(listNames()).toHaveLength(4);
});

// The first case leaves out 2, 8 and 9. The second has seven pages, the highest count at which
// every number is still listed.
test.each([
  { page: 5, pageCount: 10, numbers: [1, 3, 4, 5, 6, 7, 10] },
  { page: 1, pageCount: 7, numbers: [1, 2, 3, 4, 5, 6, 7] },
])("page $page of $pageCount lies among $numbers", ({ page, pageCount, numbers }) => {
  expect(listPageNumbers(page, pageCount)).toEqual(numbers);
});
