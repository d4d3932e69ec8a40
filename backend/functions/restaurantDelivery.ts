import { buildPublicRestaurantSettings } from "../../src/catalog/snapshot/restaurantBlock";
import type { StoreRecord } from "../../src/core/rules/accountRecords";
import { toFields } from "../../src/core/rules/cloudValues";
import { withoutDust } from "../../src/core/rules/recordAmounts";
import { readRawRestaurantSettings, restaurantPilotVersion } from "../../src/core/rules/restaurantMode";
import {
  type CoverageStatus,
  type DeliveryCoverageQuote,
  getDistanceKm,
  isValidGeoPoint,
  normalizeGuestPoint,
  quoteRestaurantDelivery,
} from "../../src/restaurant/delivery/deliveryQuote";
import { restaurantCapabilityVersion } from "../../src/restaurant/guest/menuContext";
import { validateRestaurantScheduledFor } from "../../src/restaurant/settings/demandControl";
import { normalizeGeoPoint, type RestaurantLocation } from "../../src/restaurant/settings/location";
import { readOrderingHours } from "../../src/restaurant/settings/orderingHours";
import { normalizeRestaurantSettings, type RestaurantSettings } from "../../src/restaurant/settings/restaurantSettings";
import { describeQuotedGoods, keepDeliveryQuote, quotesDeliveries } from "../catalogCheckout/deliveryQuotes";
import { type OpenShop, openShop } from "../catalogCheckout/openShop";
import { type PricedCart, priceCart } from "../catalogCheckout/priceCart";
import { countQuestion } from "../catalogCheckout/sendingLimits";
import { checkServiceHours } from "../catalogCheckout/serviceHours";
import { refuse } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { readText } from "../plainData";
import { findCatalogStore } from "../publishedStores";
import type { MappedPlace, Maps } from "../services/outsideServices";
import { countInMoneyOf } from "../storeMoney";

/** How long a restaurant is bound to a quoted price. */
const QUOTE_LIMIT_MS = 15 * 60_000;
/** If the written address and the place on the map are farther apart than this, they don't belong together. */
const MOST_SEPARATION_METERS = 500;

/** Answers what a restaurant's guests ask before they order from home. */
export const restaurantDeliveryFunctions: FunctionGroup = {
  restaurantRuntimeCapabilities(request, call) {
    const store = findStore(request, call);
    const settings = normalizeRestaurantSettings(store);
    const { enabled, onlineOrdering } = settings;
    const { deliveryOrderingEnabled, location, deliveryPricing, guestFlow } =
      buildPublicRestaurantSettings(store) ?? {};
    return {
      verified: enabled,
      capabilityVersion: restaurantCapabilityVersion,
      pilotVersion: restaurantPilotVersion,
      domainVersion: "restaurant-domain-v1",
      transactionalOrdering: enabled,
      advancedOperations: enabled,
      manualRefreshOperations: enabled,
      onlineOrdering: { ...onlineOrdering },
      orderingHours: { ...readOrderingHours(readRawRestaurantSettings(store)) },
      delivery: {
        deliveryOrderingEnabled,
        location,
        deliveryPricing: { ...toFields(deliveryPricing), enabled: quotesDeliveries(call, settings) },
      },
      guestFlow: guestFlow ?? {},
    };
  },

  restaurantGeoRuntimeCapabilities(request, call) {
    const settings = normalizeRestaurantSettings(findStore(request, call));
    const authoritativeDeliveryQuotes = quotesDeliveries(call, settings) && isValidGeoPoint(settings.location);
    return { verified: settings.enabled, authoritativeDeliveryQuotes };
  },

  restaurantDeliveryGeocode: {
    async inSteps(request, step) {
      const { maps, restaurant } = await step((call) => {
        const maps = call.requireService("maps");
        const restaurant = requirePlace(requireDeliveries({ store: findStore(request, call) }));
        countQuestion(call, findCatalogStore(call, readText(request, "catalogId")), "address");
        return { maps, restaurant };
      });
      const address = readText(request, "address");
      const found = await maps.findAddress(address, restaurant);
      if (!found) return { location: null };
      return { location: { ...found.point }, placeId: "", formattedAddress: address, partialMatch: !found.isExact };
    },
  },

  restaurantDeliveryQuote: {
    async inSteps(request, step) {
      // Each answer of the map service costs money. So it is only asked when the restaurant would deliver the order.
      const { maps, restaurant } = await step((call) => {
        const maps = call.requireService("maps");
        const { shop, settings } = openDelivery(call, request);
        const restaurant = requirePlace(settings);
        countQuestion(call, shop.place, "delivery");
        return { maps, restaurant };
      });
      const route = await findRoute(maps, restaurant, request);
      return step((call) => {
        const { shop, settings, cart, scheduledFor } = openDelivery(call, request);
        if ("coverageStatus" in route) return { ...route };
        const quote = {
          ...quoteRestaurantDelivery({ ...route, pricing: settings.deliveryPricing, orderSubtotal: cart.subtotal }),
        };
        return quote.coverageStatus === "covered" ? bind(shop, quote, { request, cart, scheduledFor }) : quote;
      });
    },
  },
};

/** Reads what a guest wants delivered. Refuses when the restaurant doesn't deliver, or not at that time. */
function openDelivery(call: FunctionCall, request: PlainRecord) {
  const shop = openShop(call, request);
  const settings = requireDeliveries(shop);
  const { valid, scheduledFor } = validateRestaurantScheduledFor(request.scheduledFor, settings.onlineOrdering);
  if (!valid) throw refuse("El restaurante no puede entregar a esa hora. Elige otra.");
  const cart = priceCart(shop, request, { channel: "delivery" });
  checkServiceHours(shop, cart, scheduledFor);
  return { shop, settings, cart, scheduledFor };
}

function requireDeliveries({ store }: Pick<OpenShop, "store">): RestaurantSettings {
  const settings = normalizeRestaurantSettings(store);
  if (settings.deliveryOrderingEnabled) return settings;
  throw refuse("Este restaurante no recibe pedidos a domicilio.");
}

/** Returns the store's current record, whatever its published menu says. */
function findStore(request: PlainRecord, call: FunctionCall): StoreRecord {
  const { ownerUid, storeId } = findCatalogStore(call, readText(request, "catalogId"));
  const store = { ...call.accountDocuments(ownerUid).get("stores", storeId), id: storeId };
  countInMoneyOf(store);
  return store;
}

function requirePlace({ location }: RestaurantSettings): RestaurantLocation & MappedPlace {
  const { latitude, longitude } = location;
  if (latitude === null || longitude === null) throw refuse("Este restaurante aún no tiene su ubicación en el mapa.");
  return { ...location, latitude, longitude };
}

type Route = Pick<Parameters<typeof quoteRestaurantDelivery>[0], "restaurantLocation" | "customerLocation" | "routeKm">;

/** Returns the way from the restaurant to the guest, or why its length can't be determined. */
async function findRoute(
  maps: Maps,
  restaurant: RestaurantLocation & MappedPlace,
  request: PlainRecord,
): Promise<Route | DeliveryCoverageQuote> {
  const guest = normalizeGuestPoint(request.location);
  const { latitude, longitude } = guest;
  const answer = (coverageStatus: CoverageStatus, details = {}) => ({
    coverageStatus,
    authoritative: false,
    ...details,
  });
  if (latitude === null || longitude === null) return answer("location_required");
  const found = await maps.findAddress(readText(request, "address"), restaurant).catch(noteFailure);
  if (found === "failed") return answer("address_validation_unavailable");
  // Many houses stand at no street. Then only the guest's own device can say where "Manzana B, casa 15" is.
  const isFromDevice = guest.accuracyMeters > 0;
  if (found || !isFromDevice) {
    if (!found?.isExact) return answer("address_confirmation_required");
    const separationMeters = Math.round((getDistanceKm(found.point, guest) ?? 0) * 1_000);
    if (separationMeters > MOST_SEPARATION_METERS) return answer("address_location_mismatch", { separationMeters });
  }
  const routeKm = await maps.measureRouteKm(restaurant, { latitude, longitude }).catch(noteFailure);
  if (routeKm === "failed") return answer("routing_unavailable");
  return { restaurantLocation: restaurant, customerLocation: guest, routeKm };
}

function noteFailure(error: unknown): "failed" {
  console.warn("The map didn't answer:", error);
  return "failed";
}

interface QuotedOrder {
  request: PlainRecord;
  cart: PricedCart;
  scheduledFor: string;
}

/**
 * Binds the restaurant to a price. An order that comes with the quote's id costs this, as long as it has the same
 * goods.
 */
function bind({ call, place, now }: OpenShop, quote: DeliveryCoverageQuote, order: QuotedOrder): PlainRecord {
  const { request, cart, scheduledFor } = order;
  const quoteId = call.newId();
  const expiresAt = new Date(Date.parse(now) + QUOTE_LIMIT_MS).toISOString();
  const deliveryFee = quote.deliveryFee ?? 0;
  const quoted = {
    ...place,
    id: quoteId,
    expiresAt,
    deliveryFee,
    goods: describeQuotedGoods(cart),
    scheduledFor,
    address: readText(request, "address"),
    addressReference: readText(request, "addressReference"),
    customerLocation: normalizeGeoPoint(toFields(request.location)),
    distanceKm: quote.estimatedRouteKm ?? 0,
    estimatedMinutes: quote.estimatedMinutes ?? { min: 0, max: 0 },
  };
  keepDeliveryQuote(call.draft, quoted);
  return { ...quote, authoritative: true, quoteId, expiresAt, total: withoutDust(cart.subtotal + deliveryFee) };
}
