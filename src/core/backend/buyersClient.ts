import { createCatalogClient } from "./catalogClient";
import { callPublicFunction } from "./publicRequests";
import { createRestaurantClient } from "./restaurantClient";

const settings = { callFunction: callPublicFunction };

/** The cloud's functions for a store's buyers and a restaurant's guests, on pages that carry no SDK. */
export const buyersClient = { ...createCatalogClient(settings), ...createRestaurantClient(settings) };

export type BuyersClient = typeof buyersClient;
