import { createAccountDataClient } from "./accountDataClient";
import { callableClientSettings } from "./callableClientSettings";
import { createCatalogPaymentClient } from "./catalogPaymentClient";
import { createInvoiceScanClient } from "./invoiceScanClient";
import { createMercadoLibreClient } from "./mercadoLibreClient";
import { createShippingCenterClient } from "./shippingCenterClient";
import { createSupportClient } from "./supportClient";

/** The application's clients of the cloud's functions. Making them contacts nobody. */
export const accountDataClient = createAccountDataClient(callableClientSettings);
export const shippingCenterClient = createShippingCenterClient(callableClientSettings);
export const catalogPaymentClient = createCatalogPaymentClient(callableClientSettings);
export const mercadoLibreClient = createMercadoLibreClient(callableClientSettings);
export const invoiceScanClient = createInvoiceScanClient(callableClientSettings);
export const supportChatClient = createSupportClient(callableClientSettings);
