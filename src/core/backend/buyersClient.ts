import { createCatalogPaymentClient } from "./catalogPaymentClient";
import { callPublicFunction } from "./publicRequests";

/** The cloud's functions for a store's buyers, on pages that carry no SDK. */
export const buyersClient = createCatalogPaymentClient({
  callFunction: (name, payload) => callPublicFunction(name, payload),
});
