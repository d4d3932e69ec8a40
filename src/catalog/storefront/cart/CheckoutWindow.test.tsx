import { expect, test, vi } from "vitest";
import { prepareTestPage } from "../../../ui/controls/testing/testPage";
import { resolveCatalogModes } from "../../catalogModes";
import { resolveOrderingModes } from "../../orderingModes";
import { toStorefrontCatalog } from "../../snapshot/storefrontCatalog";
import { CheckoutWindow } from "./CheckoutWindow";

const show = prepareTestPage();
const { sheet } = vi.hoisted(() => ({ sheet: vi.fn((_props: object) => null) }));
vi.mock("../lateWindow", () => ({ lateWindow: () => sheet }));

test.each([
  { methods: [], pickupEnabled: false, initialDeliveryMode: "shipping" },
  { methods: [{ provider: "wompi" }], pickupEnabled: true, initialDeliveryMode: "pickup" },
])("who can only pay at the door isn't asked to fetch the order: %j", ({ methods, ...offered }) => {
  const catalog = toStorefrontCatalog({ settings: {} as never });
  const live = { paymentsEnabled: true, methods: methods as never, whatsappEnabled: true, pickupEnabled: true };
  const page = {
    catalog,
    modes: resolveCatalogModes(catalog, false),
    ordering: resolveOrderingModes(catalog, live, null),
    cart: { lines: [], delivery: null },
    checkout: { returnedSessionId: "" },
    price: { promotion: null, total: 0 },
    steps: {},
    buyer: null,
  };
  show(<CheckoutWindow {...(page as unknown as Parameters<typeof CheckoutWindow>[0])} />);
  expect(sheet.mock.lastCall?.[0]).toMatchObject(offered);
});
