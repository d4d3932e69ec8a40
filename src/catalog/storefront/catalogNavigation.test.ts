// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { addOverlayEntry } from "../../ui/backLayer/overlayEntries";
import { followBackPresses } from "./catalogBackPresses";
import { type CatalogNavigation, createCatalogNavigation } from "./catalogNavigation";

const HOME = "/catalogo/la-esquina";
/**
 * Ends the open page. openPage replaces it, and tests that load the page again call it first to
 * stand for the unloading.
 */
let stop = () => {};

beforeEach(() => {
  // Puts an entry from outside beneath the catalog, so that reaching /elsewhere proves that a
  // press has left it.
  history.pushState(null, "", "/elsewhere");
});

afterEach(() => {
  stop();
  vi.useRealTimers();
});

/**
 * With an address, the page opens in a new entry without state, as from a link, so start puts the
 * home beneath it. Without one, the present entry keeps its state, as in a reload.
 */
function openPage(address?: string): CatalogNavigation {
  if (address) history.pushState(null, "", address);
  const navigation = createCatalogNavigation("la-esquina");
  const ends = [navigation.start(), followBackPresses(navigation)];
  stop = () => {
    for (const end of ends) end();
  };
  return navigation;
}

const readPath = () => location.pathname + location.search;
const pressBrowserBack = () => history.back();
/**
 * Sends the same event as offerPress, but without the fallback to history.back. Listeners run
 * before dispatchEvent returns, so the returned detail already tells whether the page took the
 * press.
 */
const pressPhoneBack = () => {
  const detail = { handled: false };
  window.dispatchEvent(new CustomEvent("velmork:back", { detail }));
  return detail;
};

test.each([
  ["the browser's button", pressBrowserBack],
  ["the phone's button", pressPhoneBack],
  ["the page's own buttons", (navigation: CatalogNavigation) => navigation.closeLayer()],
])("with %s a buyer goes back step by step", async (_, press) => {
  const navigation = openPage(HOME);
  const entries = history.length;
  navigation.open({ categoriesOpen: true });
  navigation.open({ categoriesOpen: true, categoryId: "bebidas" });
  navigation.openProduct("cafe");
  // Opening the home only replaced its entry, so the length grows by one for each of the three
  // steps.
  expect(history.length).toBe(entries + 3);
  const passed = [readPath()];
  for (let step = 0; step < 3; step++) {
    press(navigation);
    await expect.poll(readPath).not.toBe(passed.at(-1));
    passed.push(readPath());
  }
  expect(passed).toEqual([
    `${HOME}/producto/cafe?categoria=bebidas&categorias=1`,
    `${HOME}?categoria=bebidas&categorias=1`,
    `${HOME}?categorias=1`,
    HOME,
  ]);
  expect(pressPhoneBack().handled).toBe(false);
  history.back();
  await expect.poll(readPath).toBe("/elsewhere");
});

test("the shared link of a filtered list stays as it is", () => {
  openPage(`${HOME}?productos_q=polo`);
  expect(readPath()).toBe(`${HOME}?productos_q=polo`);
});

test("behind a shared product lies its catalog, also after the page was loaded again", async () => {
  // One entry becomes two: the pushed one turns into the home, and the product goes above it with
  // its address untouched. The second start finds the catalog's id in the state and adds nothing.
  openPage("/la-esquina/cafe?utm_source=chat");
  const entries = history.length;
  stop();
  const navigation = openPage();
  expect([history.length, navigation.getView().productId, readPath()]).toEqual([
    entries,
    "cafe",
    "/la-esquina/cafe?utm_source=chat",
  ]);
  history.back();
  await expect.poll(readPath).toBe(HOME);
  expect(navigation.getView().productId).toBe("");
  history.back();
  await expect.poll(readPath).toBe("/elsewhere");
});

test("closing the second of two products leads past the first, and a step taken meanwhile isn't lost", async () => {
  const navigation = openPage(HOME);
  navigation.openProduct("cafe");
  navigation.openProduct("te");
  // Two addresses lie beneath: the home at 0 and the first product at 1. The home is the match, so
  // the step goes back 2 - 0 = 2 entries at once.
  navigation.closeLayer();
  // Comes while the browser is still on its way back. The new entry must land on the home, not on
  // the second product.
  navigation.open({ aboutOpen: true });
  await expect.poll(readPath).toBe(`${HOME}/sobre-nosotros`);
  history.back();
  await expect.poll(readPath).toBe(HOME);
  history.back();
  await expect.poll(readPath).toBe("/elsewhere");
});

test("from a product of the cart, from the form and from the payment a buyer comes back to the cart", async () => {
  const navigation = openPage(HOME);
  navigation.open({ cartOpen: true });
  const selection = { variantId: "m", addonIds: ["azucar"] };
  navigation.openProduct("cafe", selection);
  expect(navigation.getDetails().selection).toEqual(selection);
  // The nearest other address beneath the product is the cart's, so findViewBeneath returns the
  // cart.
  navigation.closeLayer();
  await expect.poll(readPath).toBe(`${HOME}/carrito`);
  expect(navigation.getDetails().selection).toBeUndefined();

  // The closed product's entry still lies ahead and counts in this length. The form takes its
  // place, so only the payment makes the history longer: two steps, but entries + 1.
  const entries = history.length;
  navigation.open({ formOpen: true });
  navigation.openCheckout();
  await navigation.settle();
  expect([readPath(), history.length, navigation.getDetails().checkout]).toEqual([
    `${HOME}/formulario`,
    entries + 1,
    { returnedSessionId: "" },
  ]);
  navigation.closeLayer();
  await navigation.settle();
  expect([readPath(), navigation.getDetails().checkout]).toEqual([`${HOME}/formulario`, undefined]);
  navigation.closeLayer();
  await expect.poll(readPath).toBe(`${HOME}/carrito`);
  navigation.closeLayer();
  await expect.poll(readPath).toBe(HOME);
});

test.each([HOME, "/tienda/la-esquina"])(
  "who comes back from a gateway to %s finds the payment open, and behind it the page",
  async (home) => {
    const navigation = openPage(`${home}?payment_session=s1`);
    expect([readPath(), navigation.getDetails().checkout]).toEqual([home, { returnedSessionId: "s1" }]);
    expect(pressPhoneBack().handled).toBe(true);
    // Both entries have the same address, so the step shows in the details and not in the path.
    await expect.poll(() => navigation.getDetails().checkout).toBeUndefined();
    expect(readPath()).toBe(home);
    history.back();
    await expect.poll(readPath).toBe("/elsewhere");
  },
);

test("a product opens from whatever the link named", async () => {
  const navigation = openPage(`${HOME}/carrito?categoria=bebidas`);
  // Carries over just the category and whether the category list is open, so the cart leaves the
  // address.
  navigation.openProduct("cafe");
  expect(readPath()).toBe(`${HOME}/producto/cafe?categoria=bebidas`);
});

/** Opens a window that has no address of its own. */
function openWindow(name: string) {
  const closed = vi.fn(() => end());
  const end = addOverlayEntry(name, closed);
  return { closed, end, isShown: () => expect.poll(() => history.state[name]).toBe(true) };
}

test("back closes the windows over a product one by one, then the product", async () => {
  openPage(HOME).openProduct("cafe");
  const [sizes, photo] = [openWindow("sizes"), openWindow("photo")];
  await photo.isShown();
  history.back();
  await expect.poll(() => photo.closed.mock.calls.length).toBe(1);
  expect(sizes.closed).not.toHaveBeenCalled();
  history.back();
  await expect.poll(() => sizes.closed.mock.calls.length).toBe(1);
  expect(readPath()).toBe(`${HOME}/producto/cafe`);
  history.back();
  await expect.poll(readPath).toBe(HOME);
});

test.each([
  ["by its own button", async () => {}, HOME],
  [
    "by a step to another page",
    async (navigation: CatalogNavigation) => navigation.openProduct("te"),
    `${HOME}/producto/cafe`,
  ],
  ["with the product beneath it", async (navigation: CatalogNavigation) => navigation.closeLayer(), "/elsewhere"],
])("a window that was closed %s costs no press", async (_, leave, next) => {
  const navigation = openPage(HOME);
  navigation.openProduct("cafe");
  const menu = openWindow("menu");
  await menu.isShown();
  // Not awaited, so the window ends while the page's own step may still be under way.
  void leave(navigation);
  menu.end();
  await expect.poll(() => history.state.menu).toBeUndefined();
  await navigation.settle();
  history.back();
  await expect.poll(readPath).toBe(next);
  await navigation.settle();
  expect(history.state?.menu).toBeUndefined();
});

test("after the page was loaded again, one step back leaves the product whose photo was enlarged", async () => {
  openPage(HOME).openProduct("cafe");
  stop();
  // Rebuilds the entry that an enlarged photo leaves on top: the product's state plus the marks of
  // one window. After the reload no window stands behind it, so it must go without costing a
  // press.
  history.pushState({ ...history.state, quorviOverlay: 1, photo: true }, "");
  const navigation = openPage();
  await expect.poll(() => history.state.photo).toBeUndefined();
  expect(navigation.getView().productId).toBe("cafe");
  history.back();
  await expect.poll(readPath).toBe(HOME);
});

test("the tap that closed a product doesn't open it again, and opens another", async () => {
  const navigation = openPage(HOME);
  navigation.openProduct("cafe");
  navigation.closeLayer();
  // The view has already left this product, and show noted it as closed at that moment, so the
  // call returns without a step. Another product has another token and passes.
  navigation.openProduct("cafe");
  await expect.poll(readPath).toBe(HOME);
  navigation.openProduct("te");
  expect(readPath()).toBe(`${HOME}/producto/te`);
});

test("an entry that a dialog left behind shows what lies beneath it", async () => {
  const navigation = openPage(HOME);
  history.pushState({ quorviBackLayer: true }, "", `${HOME}/sobre-nosotros`);
  navigation.open({ policiesOpen: true });
  // Lands on the dialog's entry. followHistory sees its mark and rewrites that entry to the home,
  // instead of showing the page that its address names.
  history.back();
  await expect.poll(readPath).toBe(HOME);
  expect(navigation.getView().aboutOpen).toBe(false);
});

test("who goes back while the page is loaded again comes to what lies beneath", async () => {
  openPage(HOME).open({ cartOpen: true });
  stop();
  const navigation = createCatalogNavigation("la-esquina");
  // Nothing listens for popstate yet, so the view read at creation still has the cart open until
  // start reads it again.
  history.back();
  await expect.poll(readPath).toBe(HOME);
  stop = navigation.start();
  expect(navigation.getView().cartOpen).toBe(false);
});

test("a list that notes its filters in the address adds no step", async () => {
  const store = "/tienda/la-esquina";
  const navigation = openPage(store);
  navigation.open({ categoryId: "bebidas" });
  const filtered = `${store}?categoria=bebidas&productos_q=cafe`;
  // Changes the address but keeps the state, so beneath the product lies this filtered address.
  // Places are compared without such filters, so closing the product finds this entry one step
  // back.
  history.replaceState(history.state, "", filtered);
  navigation.openProduct("cafe");
  navigation.closeLayer();
  await expect.poll(readPath).toBe(filtered);
  navigation.returnTo({});
  await expect.poll(readPath).toBe(store);
  history.back();
  await expect.poll(readPath).toBe("/elsewhere");
});
