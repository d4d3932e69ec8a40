import { act } from "react";
import { expect, test, vi } from "vitest";
import { restaurantPilotVersion } from "../../../core/rules/restaurantMode";
import { resolveRestaurantMenuContext, restaurantCapabilityVersion } from "../../../restaurant/guest/menuContext";
import { click, findButton, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { toStorefrontCatalog } from "../../snapshot/storefrontCatalog";
import { PublicCatalogPage } from "../PublicCatalogPage";

const { useCatalog, useRestaurantMenu } = vi.hoisted(() => ({ useCatalog: vi.fn(), useRestaurantMenu: vi.fn() }));
vi.mock("../useCatalog", () => ({ useCatalog }));
vi.mock("../restaurantMenu", () => ({ useRestaurantMenu, KitchenStatus: () => null }));
vi.mock("../services/CatalogPageServices", () => ({ default: () => null }));
const show = prepareTestPage();

test("while the kitchen takes no orders, guests at a table still ask for their bill", async () => {
  const address = "/catalogo/el-fogon?servicio=mesa&mesa=9";
  history.replaceState(null, "", address);
  const store = { name: "El Fogón", businessType: "restaurant" };
  const restaurant = { enabled: true, selfOrderingEnabled: true };
  const catalog = toStorefrontCatalog({ catalogId: "el-fogon", store, settings: { restaurant } } as never);
  useCatalog.mockReturnValue({ catalog, isCurrent: true, isLoading: false, failure: "", retry: vi.fn() });
  const capabilities = {
    verified: true,
    capabilityVersion: restaurantCapabilityVersion,
    pilotVersion: restaurantPilotVersion,
    transactionalOrdering: true,
    onlineOrdering: { status: "paused" },
  };
  const session = { tableSessionId: "visit", roundId: "round" };
  const requestService = vi.fn(async () => ({}));
  const visit = { getSession: () => session, hasLeft: () => false, getCheck: () => undefined, requestService };
  const menu = resolveRestaurantMenuContext(catalog, { address, tableAccessKey: "key", capabilities });
  useRestaurantMenu.mockReturnValue({ ...menu, visit });

  show(<PublicCatalogPage />);
  click(findButton("Pedido0"));
  await act(async () => void (await Promise.all([import("../cart/OrderWindows"), import("./TableOrderWindow")])));
  await vi.waitFor(async () => {
    await act(async () => {});
    findButton("Solicitar cuenta");
  });
  await act(async () => findButton("Solicitar cuenta").click());
  expect(requestService).toHaveBeenCalledExactlyOnceWith(session, "check");
  history.replaceState(null, "", "/");
});
