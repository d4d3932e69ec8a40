import { act } from "react";
import { expect, test, vi } from "vitest";
import type { StoreSettingsForm } from "../../../../admin/settings/storeSettingsForm";
import type { TeamProfile } from "../../../../core/rules/profiles";
import type { InventoryProduct } from "../../../../goods/model/productRecord";
import { click, find, findButton, prepareTestPage } from "../../../../ui/controls/testing/testPage";
import { useNotices } from "../../../services/notices";
import { mergeRowsIntoState, useCollections } from "../../../state/collections";
import { useSession } from "../../../state/session";

vi.stubGlobal("matchMedia", () => Object.assign(new EventTarget(), { matches: false }));
vi.mock("../../../../core/backend/backendAuth", () => ({ backendAuth: {} }));
const getStatus = vi.hoisted(() => vi.fn(() => new Promise(() => {})));
vi.mock("../../../../core/backend/backendClients", async (importOriginal) => ({
  ...(await importOriginal<object>()),
  mercadoLibreClient: { getStatus },
}));
const flags = vi.hoisted(() => ({ isGoogleMerchantFeedEnabled: false, mercadoLibreChannelEnabled: true }));
vi.mock("../../../../core/settings/featureFlags", async (importOriginal) => ({
  ...(await importOriginal<object>()),
  ...flags,
}));
const products = vi.hoisted(() => ({ onDevice: "whole" }));
vi.mock("../../../loading/wholeLists", () => ({ useWholeList: () => products.onDevice }));
const { default: SalesChannelsWindow } = await import("./SalesChannelsWindow");

const show = prepareTestPage();
const readTitle = () => find("[role=dialog] h2").textContent;

function openChannel(channelId: string, { countryCode = "CO", products = 0 } = {}) {
  const ana: TeamProfile = { id: "ana", name: "Ana", role: "master", isOwner: true, storeId: "shop" };
  const inventory = Array.from({ length: products }, (_, place) => ({ id: `p${place}`, name: `Pan ${place}` }));
  act(() => {
    mergeRowsIntoState("stores", [{ id: "shop", countryCode }]);
    mergeRowsIntoState("profiles", [ana]);
    useCollections.setState({
      inventory: inventory.map((product): InventoryProduct => ({ ...product, storeId: "shop" })),
    });
    useSession.setState({ activeStoreId: "shop", selectedProfile: ana });
  });
  const onChannelChange = vi.fn();
  const settings = {} as StoreSettingsForm;
  const frame = { settings, restaurantMode: false, onClose: vi.fn() };
  show(<SalesChannelsWindow {...frame} channelId={channelId} onChannelChange={onChannelChange} />);
  return onChannelChange;
}

test("who is sent to Mercado Libre finds it in Colombia, and elsewhere the list of channels", () => {
  openChannel("mercadolibre", { countryCode: "MX" });
  expect(readTitle()).toBe("Canales de venta");
  expect(getStatus).not.toHaveBeenCalled();
  openChannel("mercadolibre");
  expect(readTitle()).toBe("Mercado Libre");
  expect(getStatus).toHaveBeenCalled();
});

test("a channel that is closed to everybody says why, and opens nothing", () => {
  const onChannelChange = openChannel("");
  click(findButton("Ver acceso necesario"));
  expect(onChannelChange).not.toHaveBeenCalled();
  expect(useNotices.getState().notification?.msg).toMatch(/^Google Merchant permanece cerrado/);
});

test("before the device has read all of the store's products, nobody downloads a list without the others", async () => {
  products.onDevice = "arriving";
  openChannel("meta", { products: 3 });
  await act(() => new Promise((resolve) => setTimeout(resolve)));
  expect(findButton("Ver omitidos (…)").disabled).toBe(true);
  expect(findButton("Descargar CSV").disabled).toBe(true);
  products.onDevice = "whole";
});

test("what a network doesn't get is listed eight by eight", async () => {
  openChannel("meta", { products: 9 });
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", false);
  const omitted = await vi.waitFor(() => findButton("Ver omitidos (9)"));
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  click(omitted);
  const listNames = () =>
    [...document.querySelectorAll("[role=dialog] li p:first-child")].map((name) => name.textContent);
  expect(listNames()).toHaveLength(8);
  expect(findButton("Anterior").disabled).toBe(true);
  click(findButton("Siguiente"));
  expect(listNames()).toEqual(["Pan 8"]);
  expect(document.body.textContent).toContain("Pagina 2 de 2");
  expect(findButton("Siguiente").disabled).toBe(true);
});
