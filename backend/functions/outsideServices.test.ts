import { expect, test } from "vitest";
import { beginGatewayPayment } from "../catalogPayments/gateways";
import { Database } from "../database";
import { FunctionCall, type RunStep } from "../functionCall";
import { listFunctionGroups } from ".";
import { askedServices } from "./outsideServices";

const database = await Database.open();
const surroundings = {
  backendUrl: "",
  callerAddress: "",
  pageOrigin: "",
  secrets: database.secrets,
  wantedOutcome: "",
  bucket: "",
};
const groups = listFunctionGroups({ localSites: [], signal: new AbortController().signal });
const functions = new Map(groups.flatMap((group) => Object.entries(group)));
const payment = { sessionId: "p1", methodId: "wompi", ownerUid: "ana", storeId: "s1", orderNumber: "CAT-1" };
const terms = { amount: 18_000, currency: "COP", expiresAt: "", returnUrl: "" };

const runElsewhere: RunStep = (decide) =>
  database.change((draft) => decide(new FunctionCall("test", undefined, draft, { ...surroundings, services: {} })));

const askingFunctions = {
  ...askedServices,
  catalogCheckoutShippingOptions: "carriers",
  shippingConnectAccount99Envios: "carriers",
  shippingQuote99Envios: "carriers",
  shippingListOfficePickupPoints99Envios: "carriers",
  shippingCreatePreShipment99Envios: "carriers",
  shippingGetGuideStatus99Envios: "carriers",
  shippingResetMissingGuide99Envios: "carriers",
  shippingGetGuidePdf99Envios: "carriers",
  shippingRefreshStatus99Envios: "carriers",
  catalogPaymentConnect: "gateways",
  catalogPaymentTestConnection: "gateways",
  catalogPaymentRejectPaidOrder: "gateways",
  restaurantDeliveryGeocode: "maps",
  restaurantDeliveryQuote: "maps",
  invoiceScanCloudOcrFallback: "photoReader",
};

test.each(Object.entries(askingFunctions))(
  "where nobody plays it, %s refuses for want of its %s",
  async (name, service) => {
    const run = functions.get(name);
    if (!run) throw new Error("There is no such function.");
    const answer = "inSteps" in run ? run.inSteps({}, runElsewhere) : runElsewhere((call) => run({}, call));
    await expect(answer).rejects.toMatchObject({ details: { reason: "service-not-connected", service } });
  },
);

test("nor does an order go to a gateway that isn't there", async () => {
  const answer = runElsewhere((call) => beginGatewayPayment(call, { ...payment, ...terms }));
  await expect(answer).rejects.toMatchObject({ details: { service: "gateways" } });
});
