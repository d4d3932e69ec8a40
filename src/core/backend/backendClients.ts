import { httpsCallable } from "firebase/functions";
import { createAccountDataClient } from "./accountDataClient";
import { createAppCheckCallableFactory } from "./appCheck";
import { backendFunctions } from "./backendFunctions";
import type { CallableClientSettings } from "./callableClient";
import { createCatalogPaymentClient } from "./catalogPaymentClient";
import { firebaseApp } from "./firebaseApp";
import { createInvoiceScanClient } from "./invoiceScanClient";
import { createMercadoLibreClient } from "./mercadoLibreClient";
import { createShippingCenterClient } from "./shippingCenterClient";
import { createSupportClient } from "./supportClient";

/** The application's clients of the cloud's functions. Making them contacts nobody. */
export const callableClientSettings: CallableClientSettings = {
  functionsInstance: backendFunctions,
  callableFactory: createAppCheckCallableFactory({ firebaseApp, callableFactory: httpsCallable }),
};

export const accountDataClient = createAccountDataClient(callableClientSettings);
export const shippingCenterClient = createShippingCenterClient(callableClientSettings);
export const catalogPaymentClient = createCatalogPaymentClient(callableClientSettings);
export const mercadoLibreClient = createMercadoLibreClient(callableClientSettings);
export const invoiceScanClient = createInvoiceScanClient(callableClientSettings);
export const supportChatClient = createSupportClient(callableClientSettings);
