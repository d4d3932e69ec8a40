import { expect, test, vi } from "vitest";
import { prepareTestPage } from "../../../ui/controls/testing/testPage";
import { resolveCatalogModes } from "../../catalogModes";
import { resolveOrderingModes } from "../../orderingModes";
import { toStorefrontCatalog } from "../../snapshot/storefrontCatalog";
import OrderWindows from "./OrderWindows";
import type { OrderWindowsProps } from "./orderWindowsProps";

const show = prepareTestPage();

test("a payment of which only the address is left, as after a reload, makes way for what lies beneath", () => {
  const catalog = toStorefrontCatalog({ settings: { catalogPaymentsEnabled: true } as never });
  const returnTo = vi.fn();
  const view = { formOpen: true };
  const order = {
    catalog,
    modes: resolveCatalogModes(catalog, false),
    ordering: resolveOrderingModes(catalog, null, null),
    cart: { lines: [], gone: [], delivery: null, promotionCode: "", endedCampaigns: [] },
    ...{ view, checkout: { returnedSessionId: "" }, now: 0, navigation: { returnTo } },
  };
  show(<OrderWindows {...(order as unknown as OrderWindowsProps)} />);
  expect(returnTo).toHaveBeenCalledWith(view);
  expect(document.querySelector("[role=dialog]")).toBeNull();
});
