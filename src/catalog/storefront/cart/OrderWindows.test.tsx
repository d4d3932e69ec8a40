import { expect, test, vi } from "vitest";
import { prepareTestPage } from "../../../ui/controls/testing/testPage";
import { resolveCatalogModes } from "../../catalogModes";
import { resolveOrderingModes } from "../../orderingModes";
import { toStorefrontCatalog } from "../../snapshot/storefrontCatalog";
import OrderWindows from "./OrderWindows";
import type { OrderWindowsProps } from "./orderWindowsProps";

const show = prepareTestPage();
const { paid } = vi.hoisted(() => ({ paid: vi.fn((_props: { shownSubtotal: number }) => null) }));
vi.mock("./CheckoutWindow", () => ({ CheckoutWindow: paid }));

const catalog = toStorefrontCatalog({ settings: { catalogPaymentsEnabled: true } as never });
const page = {
  catalog,
  modes: resolveCatalogModes(catalog, false),
  ordering: resolveOrderingModes(catalog, null, null),
};
const cart = { lines: [], gone: [], delivery: null, promotionCode: "", endedCampaigns: [] };

test("a payment of which only the address is left, as after a reload, makes way for what lies beneath", () => {
  const returnTo = vi.fn();
  const view = { formOpen: true };
  const order = { ...page, cart, view, checkout: { returnedSessionId: "" }, now: 0, navigation: { returnTo } };
  show(<OrderWindows {...(order as unknown as OrderWindowsProps)} />);
  expect(returnTo).toHaveBeenCalledWith(view);
  expect(document.querySelector("[role=dialog]")).toBeNull();
});

test.each([
  { openPaymentId: "", looks: 1 },
  // The goods of an open payment are held for this buyer. They may be the last ones, and so look sold out.
  { openPaymentId: "s1", looks: 0 },
])("whoever comes back to the form reads in the cart what is sold: %j", ({ openPaymentId, looks }) => {
  const returnToCart = vi.fn();
  const sold = { ...cart, gone: [{ cartKey: "lampara", name: "Lámpara" }], openPaymentId };
  const order = { ...page, cart: sold, view: { formOpen: true }, steps: { returnToCart }, now: 0 };
  show(<OrderWindows {...({ ...order, BuyerFormWindow: () => null } as unknown as OrderWindowsProps)} />);
  expect(new Set(returnToCart.mock.calls.map(String)).size).toBe(looks);
});

test("the payment is compared with what the buyer saw in the cart, and not with what it costs since a reload", () => {
  const lines = [{ id: "lampara", price: 95_000, quantity: 1, addonIds: [] }];
  const seen = { ...cart, lines, shownSubtotal: 80_000 };
  const order = { ...page, cart: seen, view: {}, checkout: { returnedSessionId: "s1" }, steps: {}, now: 0 };
  show(<OrderWindows {...(order as unknown as OrderWindowsProps)} />);
  expect(paid.mock.lastCall?.[0].shownSubtotal).toBe(80_000);
});

test.each([
  { serviceChannel: "delivery", isFetched: false, isBrought: true },
  { serviceChannel: "delivery", isFetched: true, isBrought: false },
  { serviceChannel: "counter", isFetched: false, isBrought: false },
])("the form knows whether a restaurant brings the order: %j", ({ serviceChannel, isFetched, isBrought }) => {
  const BuyerFormWindow = vi.fn((_props: { isBrought: boolean }) => null);
  const menu = { modes: { ...page.modes, isRestaurant: true }, ordering: { ...page.ordering, serviceChannel } };
  const order = { ...page, ...menu, cart: { ...cart, isFetched }, view: { formOpen: true }, now: 0, BuyerFormWindow };
  show(<OrderWindows {...(order as unknown as OrderWindowsProps)} />);
  expect(BuyerFormWindow.mock.lastCall?.[0].isBrought).toBe(isBrought);
});
