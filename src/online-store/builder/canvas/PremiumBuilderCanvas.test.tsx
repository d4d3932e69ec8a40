/*
 * Draws the canvas with a sample design and checks what presses, double presses, redraws and the
 * preview do to it. `open` builds a catalog, shows the canvas, waits for the page inside its
 * iframe and returns helpers that look into that inner document, while `find` and `findButton`
 * serve for what lies outside it. `change` and `set` derive designs from the shared sample without
 * altering it. All tests share the spies in `handlers`, so `beforeEach` clears them, and it has to
 * prepare the inner window before `open` runs.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { toStorefrontCatalog } from "../../../catalog/snapshot/storefrontCatalog";
import { normalizePremiumBuilder, type PremiumBuilder } from "../../../store-design/builderDocument";
import { normalizePremiumBuilderSection } from "../../../store-design/builderSection";
import { premiumStorefrontStyles } from "../../../store-design/builderTheme";
import { designSampleStore } from "../../../store-design/testing/designStore";
import { click, find, findButton, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { BenefitsSection } from "../../storefront/builderSections/BenefitsSection";
import { PremiumBuilderCanvas } from "./PremiumBuilderCanvas";

const show = prepareTestPage();

// Wraps the real section in a spy: it still draws as usual, but its calls can be counted.
vi.mock(import("../../storefront/builderSections/BenefitsSection"), async (load) => {
  const { BenefitsSection: Section } = await load();
  return { BenefitsSection: vi.fn(Section) };
});

const handlers = {
  onSelect: vi.fn(),
  onImageEdit: vi.fn(),
  onSectionMove: vi.fn(),
  onSectionDuplicate: vi.fn(),
  onSectionRemove: vi.fn(),
  onPreviewNavigate: vi.fn(),
};

/**
 * Only the first product has a picture, so the lists are drawn both with and without one.
 */
const products = ["Ruana", "Mochila"].map((name, place) => ({
  id: name,
  name,
  price: 90_000,
  stock: 4,
  categoryId: "lana",
  image: place === 0 ? "https://fotos.example/ruana.webp" : "",
}));
const categories = [{ id: "lana", name: "Lana" }];

interface Shown {
  builder?: PremiumBuilder;
  goods?: { products: object[]; categories: object[] };
  selectedId?: string;
  previewMode?: boolean;
  store?: object;
  settings?: object;
}

const config = designSampleStore();
const sample = config.builder as PremiumBuilder;

/**
 * The patch replaces whole properties of the section, so a patch with `settings` would drop the
 * other settings. `set` merges them first for that reason.
 */
const change = (id: string, patch: object): PremiumBuilder => {
  const section = normalizePremiumBuilderSection({ ...sample.sections[id], ...patch });
  return normalizePremiumBuilder({ ...sample, sections: { ...sample.sections, [id]: section } });
};
/**
 * Starts from the sample each time, so the changes of two calls don't add up.
 */
const set = (id: string, settings: object) =>
  change(id, { settings: { ...sample.sections[id]?.settings, ...settings } });

/** Opens the page and waits until it is drawn in its own window. */
async function open({ builder = sample, selectedId = "", previewMode, ...more }: Shown = {}) {
  // `goods` is replaced as a whole, so a test that passes it must give both products and
  // categories.
  const { goods = { products, categories }, store, settings = {} } = more;
  const snapshot = { catalogId: "lana", store: { name: "Lana", ...store }, settings, ...goods };
  const catalog = toStorefrontCatalog(snapshot as Parameters<typeof toStorefrontCatalog>[0]);
  // Later draws reuse the same catalog, handlers and config, so the design is the only thing that
  // differs between them.
  const draw = (shown: PremiumBuilder) =>
    show(
      <PremiumBuilderCanvas
        {...handlers}
        catalog={catalog}
        selectedId={selectedId}
        previewMode={previewMode}
        builder={shown}
        premiumConfig={config}
      />,
    );
  draw(builder);
  const frame = find<HTMLIFrameElement>("iframe");
  // The page appears in the frame only after a while. Each attempt first lets React finish its
  // pending work, then looks for `main`.
  await vi.waitFor(async () => {
    await act(async () => {});
    expect(frame.contentDocument?.querySelector("main")).not.toBeNull();
  });
  // Searches the frame anew at each call, so it finds elements that a redraw has brought. A
  // missing one fails with its selector instead of a null error later.
  const pick = (selector: string) => {
    const found = frame.contentDocument?.querySelector<HTMLElement>(selector);
    if (!found) throw new Error(`Nothing on the canvas is ${selector}`);
    return found;
  };
  return { pick, draw, page: pick("[data-premium-builder-page-surface]") };
}

const SECTION = (id: string) => `#builder-section-${id}`;

beforeEach(() => {
  // Clearing forgets the recorded calls but keeps the implementations, so the spied section goes
  // on drawing.
  vi.clearAllMocks();
  Object.assign(HTMLImageElement.prototype, { decode: async () => {} });
  // Load events don't bubble, so the document can only notice the frame's while capturing. That
  // also puts this listener ahead of those on the frame itself, which then find the window
  // prepared.
  document.addEventListener(
    "load",
    ({ target }) => prepareWindow((target as HTMLIFrameElement).contentWindow as Window),
    {
      capture: true,
      once: true,
    },
  );
});

/**
 * Adds the media queries that the test environment lacks, and drops the abort signals of listeners, which its inner
 * window doesn't accept from the outer one.
 */
function prepareWindow(inner: Window) {
  // The original is kept before it is replaced below; otherwise the replacement would call itself
  // without end.
  const listen = inner.addEventListener.bind(inner);
  Object.assign(inner, {
    matchMedia: () => ({ matches: true, addEventListener() {}, removeEventListener() {} }),
    // Of the options only `capture` is passed on, so `once` and `passive` have no effect in the
    // inner window either.
    addEventListener: (type: string, listener: EventListener, { capture = false } = {}) =>
      listen(type, listener, { capture }),
  });
}

test.each(premiumStorefrontStyles)("in %s what is pressed is chosen, and nothing else happens", async (style) => {
  const { pick } = await open({ builder: { ...sample, theme: { ...sample.theme, storefrontStyle: style } } });
  const link = pick(`${SECTION("hero")} a`);
  // It must be cancelable, or `defaultPrevented` would stay false whatever the canvas does.
  const press = new MouseEvent("click", { bubbles: true, cancelable: true });
  act(() => void link.dispatchEvent(press));
  expect(press.defaultPrevented).toBe(true);
  expect(handlers.onSelect).toHaveBeenLastCalledWith("hero", "content");

  click(pick(`${SECTION("featuredProducts")} img`));
  expect(handlers.onSelect).toHaveBeenLastCalledWith("featuredProducts", "media");
  click(pick(`${SECTION("header")} a`));
  expect(handlers.onSelect).toHaveBeenLastCalledWith("header", "content");
  // A press beside the page chooses nothing, which is reported as an empty id.
  click(find("[data-premium-builder-canvas]"));
  expect(handlers.onSelect).toHaveBeenLastCalledWith("", "content");
});

test("a letter typed into one section draws that section alone", async () => {
  const { draw } = await open();
  // Opening already draws the section, so the count starts from here and not from zero.
  const drawn = vi.mocked(BenefitsSection).mock.calls.length;
  draw(set("textImage", { title: "Otra historia" }));
  // This draw also takes back the title of `textImage`, since `set` starts from the sample. In
  // both draws the benefits are those of the sample, so their count must stand still.
  draw(set("hero", { title: "Otra portada" }));
  expect(BenefitsSection).toHaveBeenCalledTimes(drawn);
  draw(set("benefits", { title: "Otras razones" }));
  expect(vi.mocked(BenefitsSection).mock.calls.length).toBeGreaterThan(drawn);
});

test("a picture opens its editor, and what may be done with a section stands at its corner", async () => {
  // The actions are drawn for the selected section alone, here the catalog.
  const { pick } = await open({ selectedId: "catalog" });
  // Sends the double click without the two clicks that a mouse would send before it, so `onSelect`
  // stays uncalled for the check further down.
  const press = (selector: string) =>
    act(() => void pick(selector).dispatchEvent(new MouseEvent("dblclick", { bubbles: true })));
  // Neither of these may open the editor: a heading counts as content, and a product list has no
  // picture of its own, even though its products do.
  press(`${SECTION("textImage")} h2`);
  press(`${SECTION("featuredProducts")} img`);
  expect(handlers.onImageEdit).not.toHaveBeenCalled();
  press(`${SECTION("textImage")} [data-premium-builder-image-viewport]`);
  expect(handlers.onImageEdit).toHaveBeenCalledExactlyOnceWith("textImage");

  const actions = [...pick("[data-premium-builder-canvas-actions]").children];
  // The last two are disabled although their labels are not those of a locked section: a section
  // may be impossible to remove without being locked.
  expect(actions.map((button) => [button.getAttribute("aria-label"), button.ariaDisabled])).toEqual([
    ["Mover arriba", "false"],
    ["Mover abajo", "false"],
    ["Duplicar seccion", "false"],
    ["Ocultar seccion", "true"],
    ["Eliminar seccion", "true"],
  ]);
  // A disabled button still receives the press, since it only has `aria-disabled`. It must swallow
  // it, neither removing the section nor selecting it.
  click(pick("[data-premium-builder-canvas-action=delete]"));
  click(pick("[data-premium-builder-canvas-action=move-up]"));
  expect(handlers.onSectionMove).toHaveBeenCalledExactlyOnceWith("catalog", -1);
  expect([handlers.onSectionRemove, handlers.onSelect].map(({ mock }) => mock.calls)).toEqual([[], []]);

  // Imitates one press with its `pointerdown` and a click whose `detail` is 1, as for a first
  // click.
  const tap = (selector: string) => {
    for (const kind of ["pointerdown", "click"]) {
      act(() => void pick(selector).dispatchEvent(new MouseEvent(kind, { bubbles: true, detail: 1 })));
    }
  };
  tap(`${SECTION("catalog")} h2`);
  // The bar appears where the section was pressed, so a press that follows at once may be the rest
  // of a double click. It must do nothing: the one recorded move is still that of the earlier
  // click.
  tap("[data-premium-builder-canvas-action=move-up]");
  expect(handlers.onSelect).toHaveBeenCalledOnce();
  expect(handlers.onSectionMove).toHaveBeenCalledOnce();
});

test("a store without goods, pictures and words sees where they will be", async () => {
  const list = { nodeType: "element", id: "list", kind: "productCollection", props: {} };
  const container = { nodeType: "container", id: "box", mode: "flex", children: [list] };
  const layoutTree = { sections: [{ nodeType: "section", id: "free", children: [container] }] };
  const own = { ...sample.sections, values: { type: "layout", settings: { layoutTree } } };
  // If this code ran, it would change the title. The canvas is expected to show only a summary
  // with the height, 500 as "Alto: 500px", and no frame in the section.
  const widget = { type: "programmableWidget", settings: { code: "document.title = 'ran'", height: 500 } };
  const hero = { type: "hero", settings: { title: "", imageUrl: "" } };
  const blank = { type: "text", settings: { title: "", text: "" } };
  // The extra sections are listed on the home page as well as added to the design.
  const pages = [
    { id: "home", type: "home", sectionIds: [...(sample.pages[0]?.sectionIds ?? []), "values", "widget", "blank"] },
  ];
  const builder = normalizePremiumBuilder({ ...sample, pages, sections: { ...own, widget, hero, blank } });
  const { pick } = await open({ builder, goods: { products: [], categories: [] } });

  // Drops non-breaking spaces, so that the expected texts don't depend on how an amount is spaced
  // after its sign.
  const read = (id: string, part = "") => pick(`${SECTION(id)} ${part}`).textContent?.replace(/\u00A0/g, "");
  expect(read("featuredProducts", "article")).toBe("Producto premium$0");
  expect(read("catalog", "article")).toBe("Producto premium$0");
  expect(read("values", "article")).toBe("Producto$0");
  expect(read("categories")).toContain("Categoria0 productos");
  expect(pick(`${SECTION("hero")} img`).getAttribute("src")).toMatch(/png/);
  expect(read("widget")).toContain("Alto: 500px");
  expect(read("contact", "h2")).toBe("Hablemos");
  expect(read("blank", "h2")).toBe("Texto libre");
  expect(pick(SECTION("widget")).querySelector("iframe")).toBeNull();
});

test("a restaurant's owner sees what its guests read below the cover, and what each screen shows otherwise", async () => {
  const restaurant = { enabled: true, location: { address: "Carrera 10 # 20-30" } };
  const builder = change("benefits", { responsive: { mobile: { columns: 2, maxWidth: 340 } } });
  const { pick } = await open({ builder, store: { businessType: "restaurant" }, settings: { restaurant } });
  // The restaurant's details may come later than the page itself, hence the second wait. They
  // stand in an inert part, which can't be pressed.
  await vi.waitFor(() => expect(pick("main > [inert]").textContent).toContain("Carrera 10 # 20-30"));
  const { classList, style } = pick(SECTION("benefits"));
  expect([...classList]).toContain("premium-mobile-columns");
  // The settings for phones arrive as custom properties: the columns as a bare number, the width
  // of 340 with its unit.
  expect(["columns", "width"].map((name) => style.getPropertyValue(`--premium-mobile-${name}`))).toEqual([
    "2",
    "340px",
  ]);
});

test("in the preview its owner goes from page to page, and changes nothing", async () => {
  // Hiding the page leaves its link in the menu, but the link now leads nowhere and is marked
  // "invalid".
  const pages = sample.pages.map((page) => (page.id === "about" ? { ...page, visible: false } : page));
  const { pick, page } = await open({ builder: { ...sample, pages }, previewMode: true, selectedId: "hero" });
  const [home, products, about] = page.querySelectorAll<HTMLElement>("nav [data-premium-builder-preview-nav-target]");
  expect([home, products, about].map((link) => link?.dataset.premiumBuilderPreviewNavTarget)).toEqual([
    "home",
    "products",
    "invalid",
  ]);
  // None of these three leads anywhere in the preview: a disabled link, a link outside the menu
  // and the empty canvas.
  click(about as HTMLElement);
  click(pick(`${SECTION("hero")} a`));
  click(find("[data-premium-builder-canvas]"));
  expect(handlers.onPreviewNavigate).not.toHaveBeenCalled();
  click(products as HTMLElement);
  expect(handlers.onPreviewNavigate).toHaveBeenLastCalledWith(
    expect.objectContaining({ ok: true, pageId: "products" }),
  );
  // This button belongs to the bar above the page, which reports a page with an empty section id.
  click(findButton("Contacto"));
  const contact = { ok: true, pageId: "contact-page", sectionId: "", path: "/contacto" };
  expect(handlers.onPreviewNavigate).toHaveBeenLastCalledWith(contact);
  expect(handlers.onSelect).not.toHaveBeenCalled();
  // The hero was passed as selected, yet the preview doesn't show it so.
  expect(pick(SECTION("hero")).dataset.premiumBuilderSelected).toBe("false");
});

test("of two footers, which older designs may have, the canvas shows the one that buyers see", async () => {
  const second = normalizePremiumBuilderSection({ id: "footer-2", type: "footer" });
  // `footer-2` comes first here, so the order on the page can't be what makes `footer` the one
  // shown.
  const pages = sample.pages.map((page) => ({ ...page, sectionIds: ["header", "footer-2", "footer"] }));
  const { page } = await open({ builder: { ...sample, pages, sections: { ...sample.sections, "footer-2": second } } });
  expect([SECTION("footer"), SECTION("footer-2")].map((footer) => page.querySelector(footer) !== null)).toEqual([
    true,
    false,
  ]);
});
