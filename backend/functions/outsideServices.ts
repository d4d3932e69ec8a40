import type { CallableFunction, FunctionGroup, OutsideService, SteppedFunction } from "../functionCall";

/**
 * The functions that ask a service outside of Quorvi. None is connected yet: the local backend plays them, so that a shop can be
 * tried whole. Elsewhere they refuse, since a made-up guide, payment or refund would be taken for a real one.
 *
 * `catalogCheckoutStart` asks a gateway only for orders that are paid there, and does so by itself.
 */
export const askedServices: Readonly<Record<string, OutsideService>> = {
  catalogCheckoutShippingOptions: "carriers",
  shippingConnectAccount99Envios: "carriers",
  shippingQuote99Envios: "carriers",
  shippingListOfficePickupPoints99Envios: "carriers",
  shippingCreatePreShipment99Envios: "carriers",
  shippingGetGuideStatus99Envios: "carriers",
  shippingResetMissingGuide99Envios: "carriers",
  shippingGetGuidePdf99Envios: "carriers",
  shippingRefreshStatus99Envios: "carriers",
  shippingConnectProvider: "carriers",
  shippingTrack: "carriers",
  shippingGetLabel: "carriers",
  shippingCancelShipment: "carriers",
  catalogPaymentConnect: "gateways",
  catalogPaymentTestConnection: "gateways",
  catalogPaymentRejectPaidOrder: "gateways",
  restaurantGeoRuntimeCapabilities: "maps",
  restaurantDeliveryGeocode: "maps",
  restaurantDeliveryQuote: "maps",
  mercadoLibreStartConnection: "marketplace",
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
  invoiceScanCloudOcrFallback: "photoReader",
  whatsappCompleteEmbeddedSignup: "whatsapp",
  whatsappVerifyConnection: "whatsapp",
  whatsappListTemplates: "whatsapp",
  whatsappTestNotification: "whatsapp",
  whatsappRetryNotification: "whatsapp",
  whatsappDisconnect: "whatsapp",
};

/** Each of them looks first whether its service answers here. */
export function requireAskedServices(group: FunctionGroup): FunctionGroup {
  return Object.fromEntries(
    Object.entries(group).map(([name, run]) => {
      const service = askedServices[name];
      return [name, service ? requireService(service, run) : run];
    }),
  );
}

function requireService(
  service: OutsideService,
  run: CallableFunction | SteppedFunction,
): CallableFunction | SteppedFunction {
  if ("inSteps" in run) {
    return {
      async inSteps(request, step) {
        await step((call) => call.requireService(service));
        return run.inSteps(request, step);
      },
    };
  }
  return (request, call) => {
    call.requireService(service);
    return run(request, call);
  };
}
