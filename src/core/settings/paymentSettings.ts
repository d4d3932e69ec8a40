/**
 * Where the payment gateways have their pages and scripts. Without an address a gateway can't be opened: money must not
 * go to a guess. Each setting is read by its full name: a catalog's first view would otherwise carry the whole environment.
 */
export const wompiCheckoutUrl = import.meta.env.VITE_WOMPI_CHECKOUT_URL ?? "";
export const epaycoScriptUrl = import.meta.env.VITE_EPAYCO_SCRIPT_URL ?? "";
export const boldScriptUrl = import.meta.env.VITE_BOLD_SCRIPT_URL ?? "";
export const mercadoPagoAuthorizationHost = import.meta.env.VITE_MERCADO_PAGO_AUTHORIZATION_HOST ?? "";
