/*
 * Holds the rooms, tables and settings with which the sample restaurant is created. The tables are
 * stored as separate records, while the settings go into the store's own record, together with the
 * routes and profiles derived from the menu. These routes refer to `kitchenStations` by id, so a
 * station can't be renamed here alone.
 */
import { restaurantPilotVersion } from "../../../src/core/rules/restaurantMode";
import { dishProfiles, kitchenRoutes } from "./menu";

/**
 * The tables below repeat these ids in `diningRoomId`. Numbering runs on across both rooms: the
 * salon has tables 1 to 6 and the terrace 7 to 10, so "Mesa 7" is the first one outside. Inserting
 * a table shifts the codes after it, which the evening's orders and calls use.
 */
export const diningRooms = [
  { id: "salon", label: "Salón" },
  { id: "terraza", label: "Terraza" },
];

/** The tables inside and on the terrace. */
export const sampleTables = [
  ...[2, 2, 4, 4, 6, 4].map((capacity) => ({ diningRoomId: "salon", capacity })),
  ...[4, 4, 2, 8].map((capacity) => ({ diningRoomId: "terraza", capacity })),
].map((table, position) => ({ ...table, tableCode: String(position + 1), label: `Mesa ${position + 1}` }));

/**
 * Kept in `location`, from which the store's record also takes it.
 */
const address = "Carrera 18 # 49-22, Bogotá";

/** The settings of a restaurant with waiters, which also delivers its dishes. */
export const sampleRestaurantSettings = {
  enabled: true,
  pilotVersion: restaurantPilotVersion,
  pilotEligible: true,
  // Quorvi's servers do what the following settings promise.
  transactionalOrderingReady: true,
  authoritativeDeliveryQuotesReady: true,
  advancedOperationsReady: true,
  advancedOperationsEnabled: true,
  operatingModel: "full_service",
  capabilities: { catering: true, aggregators: true },
  supportedServiceModes: ["table", "pickup", "delivery"],
  selfOrderingEnabled: true,
  deliveryOrderingEnabled: true,
  manualRefreshOnly: true,
  categoriesFirst: true,
  timeZone: "America/Bogota",
  location: { latitude: 4.6386, longitude: -74.0742, placeName: "El Fogón", address },
  deliveryPricing: {
    enabled: true,
    freeDeliveryThreshold: 120_000,
    maxRadiusKm: 8,
    zones: [{ id: "zone-1", label: "Los cerros", center: { latitude: 4.6412, longitude: -74.0535 }, surcharge: 3_000 }],
  },
  onlineOrdering: { status: "open", normalPrepMinutes: 30, scheduledOrderingEnabled: true },
  fiscal: { suggestedTipPercent: 10 },
  guestFlow: { enabled: true, publicReservationsEnabled: true },
  loyalty: { enabled: true },
  kitchenStations: [
    { id: "cocina", label: "Cocina", prepMinutes: 15, printerLabel: "Térmica cocina" },
    { id: "parrilla", label: "Parrilla", prepMinutes: 20, printerLabel: "Térmica parrilla" },
    { id: "bar", label: "Bar", prepMinutes: 5, printEnabled: false },
    { id: "postres", label: "Postres", prepMinutes: 5, paperSize: "58mm" },
  ],
  productKitchenRoutes: kitchenRoutes,
  productGastronomyProfiles: dishProfiles,
  diningRooms,
};
