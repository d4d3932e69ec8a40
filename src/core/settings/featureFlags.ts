import { localMarketplaceUrl } from "./deploymentSettings";

declare global {
  interface Window {
    /** Features that the hosting page switches on before every device has the application that needs them. */
    __QUORVI_FEATURE_FLAGS__?: Record<string, unknown>;
  }
}

const ON = ["1", "true", "yes", "si", "enabled", "active"];

const isOn = (value: unknown) => ON.includes(String(value).trim().toLowerCase());

export function isFeatureOn(name: string): boolean {
  return isOn(globalThis.window?.__QUORVI_FEATURE_FLAGS__?.[name]);
}

/** Whether stores may sell on MercadoLibre too. In development there is a marketplace to try it on. */
export const mercadoLibreChannelEnabled = isFeatureOn("mercadoLibreChannelEnabled") || localMarketplaceUrl !== "";

/** Whether stores may send their products to Google's shopping pages: yes, until a deployment is built without it. */
export const isGoogleMerchantFeedEnabled = isOn(import.meta.env?.QUORVI_GOOGLE_MERCHANT_FEED_ENABLED?.trim() || "yes");
