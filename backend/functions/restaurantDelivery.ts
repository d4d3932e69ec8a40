import { buildPublicRestaurantSettings } from "../../src/catalog/snapshot/restaurantBlock";
import type { StoreRecord } from "../../src/core/rules/accountRecords";
import { toFields } from "../../src/core/rules/cloudValues";
import { withoutDust } from "../../src/core/rules/recordAmounts";
import { readRawRestaurantSettings, restaurantPilotVersion } from "../../src/core/rules/restaurantMode";
import {
  type DeliveryCoverageQuote,
  getDistanceKm,
  isValidGeoPoint,
  normalizeGuestPoint,
  quoteRestaurantDelivery,
} from "../../src/restaurant/delivery/deliveryQuote";
import { restaurantCapabilityVersion } from "../../src/restaurant/guest/menuContext";
import { validateRestaurantScheduledFor } from "../../src/restaurant/settings/demandControl";
import { normalizeGeoPoint } from "../../src/restaurant/settings/location";
import { readOrderingHours } from "../../src/restaurant/settings/orderingHours";
import { normalizeRestaurantSettings, type RestaurantSettings } from "../../src/restaurant/settings/restaurantSettings";
import { describeQuotedGoods, keepDeliveryQuote } from "../catalogCheckout/deliveryQuotes";
import { type OpenShop, openShop } from "../catalogCheckout/openShop";
import { type PricedCart, priceCart } from "../catalogCheckout/priceCart";
import { checkServiceHours } from "../catalogCheckout/serviceHours";
import { refuse } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { readText } from "../plainData";
import { findCatalogStore } from "../publishedStores";
import { findAddress, measureRouteKm } from "../restaurantDelivery/streetMap";
import { countInMoneyOf } from "../storeMoney";

/** How long a restaurant stands by a price. */
const QUOTE_LIMIT_MS = 15 * 60_000;
/** Farther apart, the address and the place on the map aren't the same. */
const MOST_SEPARATION_METERS = 500;

/** What a restaurant's guests ask before they order from home. */
export const restaurantDeliveryFunctions: FunctionGroup = {
  restaurantRuntimeCapabilities(request, call) {
    const store = findStore(request, call);
    const { enabled, onlineOrdering } = normalizeRestaurantSettings(store);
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
      delivery: { deliveryOrderingEnabled, location, deliveryPricing },
      guestFlow: guestFlow ?? {},
    };
  },

  restaurantGeoRuntimeCapabilities(request, call) {
    const { enabled, location, deliveryPricing } = openRestaurant(request, call);
    return { verified: enabled, authoritativeDeliveryQuotes: deliveryPricing.enabled && isValidGeoPoint(location) };
  },

  restaurantDeliveryGeocode(request, call) {
    const address = readText(request, "address");
    const found = findAddress(address, requirePlace(openRestaurant(request, call)));
    if (!found) return { location: null };
    return { location: found.point, placeId: "", formattedAddress: address, partialMatch: !found.isExact };
  },

  restaurantDeliveryQuote(request, call) {
    const shop = openShop(call, request);
    const settings = normalizeRestaurantSettings(shop.store);
    if (!settings.deliveryOrderingEnabled) throw refuse("Este restaurante no recibe pedidos a domicilio.");
    const time = validateRestaurantScheduledFor(request.scheduledFor, settings.onlineOrdering);
    if (!time.valid) throw refuse("El restaurante no puede entregar a esa hora. Elige otra.");
    const cart = priceCart(shop, request, { channel: "delivery" });
    checkServiceHours(shop, cart, time.scheduledFor);
    const quote = { ...quoteRoute(request, settings, { subtotal: cart.subtotal, mapAnswer: call.wantedOutcome }) };
    return quote.coverageStatus === "covered" ? bind(shop, quote, { request, cart, ...time }) : quote;
  },
};

/** Its present record, whatever its published menu says. */
function findStore(request: PlainRecord, call: FunctionCall): StoreRecord {
  const { ownerUid, storeId } = findCatalogStore(call, readText(request, "catalogId"));
  const store = { ...call.accountDocuments(ownerUid).get("stores", storeId), id: storeId };
  countInMoneyOf(store);
  return store;
}

const openRestaurant = (request: PlainRecord, call: FunctionCall): RestaurantSettings =>
  normalizeRestaurantSettings(findStore(request, call));

function requirePlace({ location }: RestaurantSettings) {
  const { latitude, longitude } = location;
  if (latitude === null || longitude === null) throw refuse("Este restaurante aún no tiene su ubicación en el mapa.");
  return { ...location, latitude, longitude };
}

interface QuotedCart {
  subtotal: number;
  /** What a test wants the map service to say. */
  mapAnswer: string;
}

function quoteRoute(request: PlainRecord, settings: RestaurantSettings, cart: QuotedCart): DeliveryCoverageQuote {
  const restaurant = requirePlace(settings);
  const guest = normalizeGuestPoint(request.location);
  const { latitude, longitude } = guest;
  const answer = (coverageStatus: string, details = {}) =>
    ({ coverageStatus, authoritative: false, ...details }) as DeliveryCoverageQuote;
  if (latitude === null || longitude === null) return answer("location_required");
  if (cart.mapAnswer) return answer(cart.mapAnswer);
  const found = findAddress(readText(request, "address"), restaurant);
  if (!found?.isExact) return answer("address_confirmation_required");
  const separationMeters = Math.round((getDistanceKm(found.point, guest) ?? 0) * 1_000);
  if (separationMeters > MOST_SEPARATION_METERS) return answer("address_location_mismatch", { separationMeters });
  return quoteRestaurantDelivery({
    restaurantLocation: restaurant,
    customerLocation: guest,
    pricing: settings.deliveryPricing,
    orderSubtotal: cart.subtotal,
    routeKm: measureRouteKm(restaurant, { latitude, longitude }),
  });
}

interface QuotedOrder {
  request: PlainRecord;
  cart: PricedCart;
  scheduledFor: string;
}

/** The order that comes with its id costs this, as long as the same goods are in it. */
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
