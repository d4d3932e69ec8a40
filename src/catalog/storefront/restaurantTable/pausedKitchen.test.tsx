/*
 * Tests the public catalog page in two states in which a restaurant takes no order: before it has
 * answered, and while its kitchen pauses. The catalog and the menu come from mocked hooks, so each
 * test sets both before it shows the page. The cart, the order windows and the rules that resolve
 * the menu are the real ones, which lets the tests click through from the page to the window.
 */
import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { restaurantPilotVersion } from "../../../core/rules/restaurantMode";
import { resolveRestaurantMenuContext, restaurantCapabilityVersion } from "../../../restaurant/guest/menuContext";
import { click, find, findButton, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { toStorefrontCatalog } from "../../snapshot/storefrontCatalog";
import { PublicCatalogPage } from "../PublicCatalogPage";

const { useCatalog, useRestaurantMenu } = vi.hoisted(() => ({ useCatalog: vi.fn(), useRestaurantMenu: vi.fn() }));
vi.mock("../useCatalog", () => ({ useCatalog }));
vi.mock("../restaurantMenu", () => ({ useRestaurantMenu, KitchenStatus: () => null }));
vi.mock("../services/CatalogPageServices", () => ({ default: () => null }));
const show = prepareTestPage();

// The tests share one document, so an address with a table would otherwise carry over into the
// next test.
afterEach(() => history.replaceState(null, "", "/"));

/**
 * Prepares the address and the catalog that the page will find, so it has to run before the page
 * is shown. The catalog is returned for a test that resolves its menu from it.
 */
function openMenu(address: string, products: readonly object[] = []) {
  history.replaceState(null, "", address);
  const store = { name: "El Fogón", businessType: "restaurant" };
  const restaurant = { enabled: true, selfOrderingEnabled: true, deliveryOrderingEnabled: true };
  const catalog = toStorefrontCatalog({ catalogId: "el-fogon", store, settings: { restaurant }, products } as never);
  useCatalog.mockReturnValue({ catalog, isCurrent: true, isLoading: false, failure: "", retry: vi.fn() });
  return catalog;
}

/**
 * Both windows come by dynamic import. Loading them here, inside act, keeps that time out of the
 * limited wait that follows.
 */
const loadWindows = () =>
  act(async () => void (await Promise.all([import("../cart/OrderWindows"), import("./TableOrderWindow")])));

test("a guest with a weak line keeps what they chose, and reads that the restaurant is being asked", async () => {
  openMenu("/catalogo/el-fogon", [{ id: "soup", name: "Sancocho", price: 18_000, madeToOrder: true }]);
  // This is what the hook returns until the cloud has answered, however long that takes.
  useRestaurantMenu.mockReturnValue(undefined);
  show(<PublicCatalogPage />);
  click(findButton("Agregar al pedido"));
  // The text of the button ends with the number of chosen dishes, so finding it also shows that
  // the soup is in the cart.
  click(findButton("Pedido1"));
  await loadWindows();
  await vi.waitFor(async () => {
    await act(async () => {});
    expect(find("[role=dialog]").textContent).toMatch(/Sancocho.*Consultando al restaurante…$/);
  });
});

test("while the kitchen takes no orders, guests at a table still ask for their bill", async () => {
  const address = "/catalogo/el-fogon?servicio=mesa&mesa=9";
  const catalog = openMenu(address);
  // The fields above the last one speak for ordering, so it is the pause that holds the orders
  // back.
  const capabilities = {
    verified: true,
    capabilityVersion: restaurantCapabilityVersion,
    pilotVersion: restaurantPilotVersion,
    transactionalOrdering: true,
    onlineOrdering: { status: "paused" },
  };
  const session = { tableSessionId: "visit", roundId: "round" };
  const requestService = vi.fn(async () => ({}));
  // Holds just the members this test needs: a guest who has not left and has no check yet. The
  // session is one object, so the call can be compared with it below.
  const visit = { getSession: () => session, hasLeft: () => false, getCheck: () => undefined, requestService };
  // The real rules make a table menu from the address, the key and the paused answer. Only the
  // visit is added by hand.
  const menu = resolveRestaurantMenuContext(catalog, { address, tableAccessKey: "key", capabilities });
  useRestaurantMenu.mockReturnValue({ ...menu, visit });

  show(<PublicCatalogPage />);
  // Nothing has been chosen, so the bill has to be within reach of an empty cart too.
  click(findButton("Pedido0"));
  await loadWindows();
  await vi.waitFor(async () => {
    await act(async () => {});
    findButton("Solicitar cuenta");
  });
  await act(async () => findButton("Solicitar cuenta").click());
  // One click has to make one request, which carries the session of the visit and the kind of
  // service.
  expect(requestService).toHaveBeenCalledExactlyOnceWith(session, "check");
});
