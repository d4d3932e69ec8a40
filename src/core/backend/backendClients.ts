/*
 * Builds one shared client for each area of the cloud's functions as soon as the module loads.
 * They take the same settings object, so their calls go out through one Functions instance and one
 * App Check factory. Importing a single client from here also loads the modules of the others. A
 * page that should stay small, or one without the SDK, therefore makes its clients elsewhere, as
 * `buyersClient` does.
 */
import { createAccountDataClient } from "./accountDataClient";
import { callableClientSettings } from "./callableClientSettings";
import { createCatalogClient } from "./catalogClient";
import { createInvoiceScanClient } from "./invoiceScanClient";
import { createMercadoLibreClient } from "./mercadoLibreClient";
import { createRestaurantClient } from "./restaurantClient";
import { createShippingCenterClient } from "./shippingCenterClient";
import { createStockClient } from "./stockClient";
import { createSupportClient } from "./supportClient";
import { createTeamChatClient } from "./teamChatClient";

/** The application's clients of the cloud's functions. Making them contacts nobody. */
export const accountDataClient = createAccountDataClient(callableClientSettings);
export const shippingCenterClient = createShippingCenterClient(callableClientSettings);
export const stockClient = createStockClient(callableClientSettings);
export const catalogClient = createCatalogClient(callableClientSettings);
export const restaurantClient = createRestaurantClient(callableClientSettings);
export const mercadoLibreClient = createMercadoLibreClient(callableClientSettings);
export const invoiceScanClient = createInvoiceScanClient(callableClientSettings);
export const supportChatClient = createSupportClient(callableClientSettings);
export const teamChatClient = createTeamChatClient(callableClientSettings);
