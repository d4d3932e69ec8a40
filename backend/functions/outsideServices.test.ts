import { expect, test } from "vitest";
import { defaultCatalogPaymentSettings } from "../../src/catalog/payments/checkoutSettings";
import { beginGatewayPayment } from "../catalogPayments/gateways";
import { keepPaymentAccounts } from "../catalogPayments/paymentAccounts";
import { Database } from "../database";
import { type CallableFunction, FunctionCall, type RunStep, runFunction, type SteppedFunction } from "../functionCall";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { connectStore } from "../shipping/carrierAccounts";
import { nameFunctions } from ".";
import { catalogCheckoutFunctions } from "./catalogCheckout";
import { restaurantDeliveryFunctions } from "./restaurantDelivery";

const database = await Database.open();
const surroundings = {
  backendUrl: "",
  callerAddress: "",
  pageOrigin: "",
  secrets: database.secrets,
  wantedOutcome: "",
  bucket: "",
};
const functions = nameFunctions();
const payment = { sessionId: "p1", methodId: "wompi", ownerUid: "ana", storeId: "s1", orderNumber: "CAT-1" };
const terms = { amount: 18_000, currency: "COP", expiresAt: "", returnUrl: "" };

const runElsewhere: RunStep = (decide) =>
  database.change((draft) => decide(new FunctionCall("test", undefined, draft, { ...surroundings, services: {} })));

const askingFunctions = {
  shippingConnectAccount99Envios: "carriers",
  shippingQuote99Envios: "carriers",
  shippingListOfficePickupPoints99Envios: "carriers",
  shippingCreatePreShipment99Envios: "carriers",
  shippingGetGuideStatus99Envios: "carriers",
  shippingResetMissingGuide99Envios: "carriers",
  shippingGetGuidePdf99Envios: "carriers",
  shippingRefreshStatus99Envios: "carriers",
  shippingConnectProvider: "connectors",
  shippingTrack: "connectors",
  shippingGetLabel: "connectors",
  shippingCancelShipment: "connectors",
  catalogPaymentConnect: "gateways",
  catalogPaymentTestConnection: "gateways",
  catalogPaymentRejectPaidOrder: "gateways",
  mercadoLibreStartConnection: "marketplace",
  mercadoLibreFinishConnection: "marketplace",
  mercadoLibreGetStatus: "marketplace",
  mercadoLibreSetManagedWarehouse: "marketplace",
  mercadoLibreDisconnect: "marketplace",
  mercadoLibreListSellerListings: "marketplace",
  mercadoLibreGetSellerListingsByIds: "marketplace",
  mercadoLibreLinkListing: "marketplace",
  mercadoLibreUnlinkListing: "marketplace",
  mercadoLibreSyncProduct: "marketplace",
  mercadoLibreSyncAll: "marketplace",
  mercadoLibreRefreshAllStatus: "marketplace",
  mercadoLibreSetSyncPaused: "marketplace",
  mercadoLibreRefreshOrder: "marketplace",
  restaurantDeliveryGeocode: "maps",
  restaurantDeliveryQuote: "maps",
  invoiceScanCloudOcrFallback: "photoReader",
  whatsappCompleteEmbeddedSignup: "whatsapp",
  whatsappVerifyConnection: "whatsapp",
  whatsappListTemplates: "whatsapp",
  whatsappTestNotification: "whatsapp",
  whatsappRetryNotification: "whatsapp",
  whatsappDisconnect: "whatsapp",
};

test.each(Object.entries(askingFunctions))(
  "where nobody plays it, %s refuses for want of its %s",
  async (name, service) => {
    const run = functions.get(name);
    if (!run) throw new Error("There is no such function.");
    const answer = runFunction(run, {}, runElsewhere);
    await expect(answer).rejects.toMatchObject({ details: { reason: "service-not-connected", service } });
  },
);

test("a buyer's parcel that nobody here can price isn't asked for again: they may fetch their order or write to the store", async () => {
  const place = { ownerUid: "ana", storeId: "s1" };
  await database.change((draft) => {
    const account = new PlainDocuments(draft, accountDataPath(place.ownerUid));
    account.set("stores", place.storeId, { name: "Café Alma", shippingOriginCode: "11001000" });
    account.set("inventory", "lamp", { storeId: place.storeId, name: "Lámpara", price: 80_000, stock: 4 });
    new PlainDocuments(draft, "").set("public_catalogs", "alma", place);
    connectStore(draft, account, place, { email: "ana@quorvi.test", sealedAccess: "" });
    const settings = { ...defaultCatalogPaymentSettings, checkoutEnabled: true, shipping99Enabled: true };
    keepPaymentAccounts(draft, place, { settings, connections: [], transferMethods: [] });
  });
  const run = catalogCheckoutFunctions.catalogCheckoutShippingOptions as SteppedFunction;
  const customer = { name: "Eva Ruiz", phone: "3001234567", city: "BOGOTA D.C.", department: "BOGOTA D.C." };
  const request = { catalogId: "alma", items: [{ productId: "lamp", quantity: 1 }], customer };
  await expect(run.inSteps(request, runElsewhere)).rejects.toMatchObject({
    details: { code: "catalog_shipping_options_empty" },
  });
});

test("a restaurant that no map helps to price deliveries takes its guests' orders all the same, and settles the price with them", async () => {
  const restaurant = { enabled: true, deliveryOrderingEnabled: true, deliveryPricing: { enabled: true } };
  await database.change((draft) => {
    const account = new PlainDocuments(draft, accountDataPath("rosa"));
    account.set("stores", "s1", { name: "La Brasa", businessType: "restaurant", restaurant });
    new PlainDocuments(draft, "").set("public_catalogs", "brasa", { ownerUid: "rosa", storeId: "s1" });
  });
  const { restaurantRuntimeCapabilities: ask } = restaurantDeliveryFunctions as Record<string, CallableFunction>;
  expect(await runElsewhere((call) => ask?.({ catalogId: "brasa" }, call))).toMatchObject({
    delivery: { deliveryOrderingEnabled: true, deliveryPricing: { enabled: false } },
  });
});

test("nor does an order go to a gateway that isn't there", async () => {
  const answer = runElsewhere((call) => beginGatewayPayment(call, { ...payment, ...terms }));
  await expect(answer).rejects.toMatchObject({ details: { service: "gateways" } });
});
