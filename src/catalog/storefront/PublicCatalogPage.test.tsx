/*
 * Runs the whole catalog page against small made-up stores and checks what buyers read, click and
 * are linked to. Only the loading of the catalog and the late page services are replaced; the
 * snapshot goes through the real conversion, and the address through the real routing. `openPage`
 * sets the address, supplies the catalog and returns the text drawn so far. Windows whose code
 * loads later need a further wait, through `see` or an awaited import. Tests in which the page
 * asks a server call `answerBuyers` first.
 */
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { QuorviLanguageProvider } from "../../core/preferences/QuorviLanguageProvider";
import { click, find, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import type { PublicCatalogSnapshot, SnapshotProduct } from "../snapshot/snapshotRecord";
import { toStorefrontCatalog } from "../snapshot/storefrontCatalog";
import { PublicCatalogPage } from "./PublicCatalogPage";
import { rememberCatalogOrderTrackingRef } from "./tracking/orderReferences";

/**
 * Vitest moves `vi.mock` above the imports, so its factory can use only what `vi.hoisted` has
 * created by then. A plain constant would not be initialized yet.
 */
const { useCatalog } = vi.hoisted(() => ({ useCatalog: vi.fn() }));
vi.mock("./useCatalog", () => ({ useCatalog }));
// These services load a while after the page, which on a busy machine would be in the middle of a test.
vi.mock("./services/CatalogPageServices", () => ({ default: () => null }));
const show = prepareTestPage();

beforeEach(() => history.replaceState(null, "", "/catalogo/la-esquina"));
// The address and the device storage outlive a test, so an order remembered in one could otherwise
// show up in the next.
afterEach(() => {
  history.replaceState(null, "", "/");
  localStorage.clear();
});

/**
 * Only the bread has wholesale fields. The wholesale test relies on this: it expects the bread at
 * 1.500 and no soup.
 */
const bread = { id: "p1", name: "Pan", price: 2_000, stock: 3, wholesaleEnabled: true, wholesalePrice: 1_500 };
const soup = { id: "p2", name: "Sopa", price: 9_000, stock: 3 };

interface Published {
  status?: "blocked";
  store?: object;
  settings?: object;
}

/**
 * The address is set before drawing, because the page reads the store's id from it only once, at
 * its first render.
 */
async function openPage({ status, store, settings }: Published, address = "/catalogo/la-esquina") {
  history.replaceState(null, "", address);
  const snapshot = {
    catalogId: "la-esquina-u_s",
    status,
    settings,
    store: { name: "La Esquina", ...store },
    products: [bread, soup] as SnapshotProduct[],
  };
  const catalog = toStorefrontCatalog(snapshot as unknown as Partial<PublicCatalogSnapshot>);
  // The mock hands out the same catalog object at each render, as the memos in the page need to
  // keep their results.
  useCatalog.mockReturnValue({ catalog, isCurrent: true, isLoading: false, failure: "", retry: vi.fn() });
  show(
    <QuorviLanguageProvider>
      <PublicCatalogPage />
    </QuorviLanguageProvider>,
  );
  // Photos appear a moment later.
  await act(async () => {});
  // This text is fixed at this moment. After a click or a late import, the tests read the document
  // again.
  return document.body.textContent ?? "";
}

test("a page without a catalog says so, and offers to try again where it may be there the next time", () => {
  const retry = vi.fn();
  // Each call names only what differs from a finished load without a catalog, which has no failure
  // either.
  const showState = (state: object) => {
    useCatalog.mockReturnValue({ catalog: null, isLoading: false, failure: "", retry, ...state });
    show(<PublicCatalogPage />);
    return document.body.textContent;
  };
  expect(showState({ isLoading: true })).toBe("Cargando catálogo");
  // `textContent` joins neighbouring elements without a space, hence "disponible.Revisa".
  expect(showState({ failure: "missing" })).toBe(
    "Catalogo no disponible.Revisa la dirección o pídele el enlace a la tienda.",
  );
  expect(showState({ failure: "unreachable" })).toBe("Catalogo no disponible.Reintentar");
  click(find("button"));
  expect(retry).toHaveBeenCalledOnce();
});

// The first store is both blocked and paused, which pins the order of the checks: the block is
// tested before `OpenCatalog` is reached. An undefined address takes the default of `openPage`.
test.each<[Published, address: string | undefined, shown: string]>([
  [{ status: "blocked", settings: { catalogPaused: true } }, undefined, "Catalogo no disponible por revision."],
  [{ settings: { catalogPaused: true } }, undefined, "Pronto lo volveremos a publicar."],
  [{}, "/catalogo/la-esquina/mayorista", "El catalogo mayorista no esta disponible en esta tienda."],
])("%j at %s shows nothing but why it is closed", async (published, address, shown) => {
  const text = await openPage(published, address);
  expect(text).toContain(shown);
  expect(text).not.toContain("Pan");
});

test("a link to an online store that is switched off leads on to the product in the catalog", async () => {
  expect(await openPage({}, "/tienda/la-esquina?producto=pan")).toContain("Tienda online no disponible.");
  const link = find<HTMLAnchorElement>("main a");
  // The host is left out of the comparison. The query must survive the change of path, or the
  // buyer would lose the product.
  const address = link.pathname + link.search;
  expect([link.textContent, address]).toEqual(["Ver el catálogo", "/catalogo/la-esquina?producto=pan"]);
});

/** Waits for a window, whose code is loaded when it opens. */
const see = (text: string) =>
  vi.waitFor(async () => {
    // Waiting inside `act` lets React draw what the import has delivered. `vi.waitFor` repeats
    // both steps until the text is there.
    await act(() => vi.dynamicImportSettled());
    expect(document.body.textContent).toContain(text);
  });

function answerBuyers(): void {
  const session = { id: "s1", orderId: "o1", status: "approved", total: 4_000 };
  const answers: Record<string, object> = { catalogCheckoutStatus: { session } };
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
  // The last part of the path picks the answer: an address ending in "catalogCheckoutStatus" gets
  // the approved session, and all others get an empty list of orders.
  vi.stubGlobal("fetch", async (address: string) =>
    Response.json({ result: answers[String(address).split("/").at(-1) ?? ""] ?? { orders: [] } }),
  );
}

test("whoever comes back from paying reads about it, though the online store was switched off meanwhile", async () => {
  answerBuyers();
  await openPage({}, "/tienda/la-esquina?payment_session=s1");
  await see("Pedido procesado");
  click(findButton("Aceptar"));
  // Accepting ends the checkout, so the message about the closed online store appears only now,
  // with its link to the catalog.
  await see("Ver el catálogo");
});

test("who has ordered here still finds the order once the store takes no payments any more", async () => {
  answerBuyers();
  const action = "Consulta el estado de tu pedido";
  expect(await openPage({})).not.toContain(action);
  // The reference is stored under the snapshot's `catalogId`, not under the name in the address.
  // It is the only difference between the two openings of the same store.
  rememberCatalogOrderTrackingRef("la-esquina-u_s", { sessionId: "s1", accessToken: "a".repeat(64) });
  expect(await openPage({})).toContain(action);
});

test("while the catalog is paused, buyers reach their orders, the chat and the payment to which they return", async () => {
  answerBuyers();
  const paused = { store: { whatsapp: "3001234567" }, settings: { catalogPaused: true, catalogPaymentsEnabled: true } };
  await openPage(paused, "/catalogo/la-esquina?payment_session=s1");
  await see("Pedido procesado");
  // The payment is closed first; then the paused screen's own chat link and order button are
  // tried.
  click(findButton("Aceptar"));
  expect(find<HTMLAnchorElement>("main a").href).toContain("wa.me/573001234567");
  click(findButton("Consulta el estado de tu pedido"));
  await see("Consulta tu compra");
  expect(document.body.textContent).not.toContain("Pan");
});

test("other businesses see what the store sells to them, at their prices", async () => {
  const settings = { catalogWholesaleEnabled: true, catalogWholesalePricingMode: "per_product" };
  // The query is a second way to name the wholesale catalog, beside the path ending in "mayorista"
  // used above.
  const text = await openPage({ settings }, "/catalogo/la-esquina?mayorista=1");
  expect(text).toContain("Precios mayoristas de La Esquina");
  // `\s` also matches a no-break space, which currency formatting may put after the sign.
  expect(text).toMatch(/\$\s1\.500/);
  expect(text).not.toContain("Sopa");
});

test("a restaurant has neither policies nor a page about itself, and buyers order nowhere yet", async () => {
  const catalogPolicies = { enabled: true, contentHtml: "<p>Cinco días</p>" };
  const store = { descriptionHtml: "<p>Desde 1998</p>", whatsapp: "3001234567" };
  // An ordinary shop with the same policies comes first. It proves that this address does show
  // them, so their absence in the restaurant means something.
  const shopText = await openPage({ store, settings: { catalogPolicies } }, "/catalogo/la-esquina/politicas");
  expect(shopText).toContain("Cinco días");
  const restaurant = { enabled: true };
  const menu = { store: { ...store, businessType: "restaurant" }, settings: { catalogPolicies, restaurant } };
  for (const address of ["/catalogo/la-esquina/politicas", "/catalogo/la-esquina/sobre-nosotros"]) {
    const text = await openPage(menu, address);
    expect(text).toContain("Explora nuestro menú");
    expect(text).not.toMatch(/Cinco días|Desde 1998|Políticas|Contactar por WhatsApp|Agregar/);
  }
});

test("a link to a product that is gone says so, and leads into the catalog", async () => {
  const findNotice = () => document.querySelector<HTMLElement>(".quorvi-top-banner");
  expect(await openPage({}, "/catalogo/la-esquina/producto/queso")).toContain("Pan");
  // The notice is loaded lazily, so its module has to arrive within `act` before it can be found.
  await act(async () => void (await import("./GoneProductNotice")));
  expect(findNotice()?.textContent).toBe("Este producto ya no está disponible.");
  click(findNotice() as HTMLElement);
  expect(findNotice()).toBeNull();
});

test("a link to a buyer's orders opens them in a store that sells online, and the catalog in any other", async () => {
  const address = "/catalogo/la-esquina?consultar_pedido=1";
  // Without payments and without a remembered order, the same address must leave the tracking
  // window closed.
  expect(await openPage({}, address)).not.toContain("Consulta tu compra");
  await openPage({ settings: { catalogPaymentsEnabled: true } }, address);
  await act(async () => void (await import("./tracking/OrderTrackingWindows")));
  expect(document.body.textContent).toContain("Consulta tu compra");
});

test("where several people answer, a buyer chooses whom to write to", async () => {
  const contacts = [
    { id: "a", name: "Ana", phone: "3001234567" },
    { id: "b", name: "Luis", phone: "3109876543", message: "Hola, Luis" },
  ];
  await openPage({ store: { contacts, contactMessage: "Buenas" } });
  const link = [...document.querySelectorAll("a")].find(({ textContent }) => textContent === "Contactar por WhatsApp");
  // The link leads to the first contact's chat, though a click on it opens the picker when there
  // are several contacts.
  expect(link?.href).toMatch(/^https:\/\/wa\.me\/573001234567\?text=Buenas$/);
  click(link as HTMLElement);
  await act(async () => void (await import("./ContactPicker")));
  const chats = [...find("[data-public-catalog-contact-picker]").querySelectorAll("a")].map(({ href }) => href);
  // Ana has no message of her own and gets "Buenas"; Luis keeps his, with the comma and the space
  // encoded as %2C and %20. Both numbers gain the prefix 57.
  expect(chats).toEqual(["https://wa.me/573001234567?text=Buenas", "https://wa.me/573109876543?text=Hola%2C%20Luis"]);
});
