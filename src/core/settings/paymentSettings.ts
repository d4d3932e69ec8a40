/**
 * Where the payment gateways have their pages and scripts. Without an address a gateway can't be opened: money must not
 * go to a guess.
 */
const env = import.meta.env;

export const wompiCheckoutUrl = env.VITE_WOMPI_CHECKOUT_URL ?? "";
export const epaycoScriptUrl = env.VITE_EPAYCO_SCRIPT_URL ?? "";
export const boldScriptUrl = env.VITE_BOLD_SCRIPT_URL ?? "";
export const mercadoPagoAuthorizationHost = env.VITE_MERCADO_PAGO_AUTHORIZATION_HOST ?? "";
