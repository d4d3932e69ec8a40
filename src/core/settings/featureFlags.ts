declare global {
  interface Window {
    /** What the hosting page switches on, before the application is on every device that needs it. */
    __QUORVI_FEATURE_FLAGS__?: Record<string, unknown>;
  }
}

const ON = ["1", "true", "yes", "si", "enabled", "active"];

export function isFeatureOn(name: string): boolean {
  return ON.includes(String(globalThis.window?.__QUORVI_FEATURE_FLAGS__?.[name]).trim().toLowerCase());
}

/** Whether stores may sell on MercadoLibre too. */
export const mercadoLibreChannelEnabled = isFeatureOn("mercadoLibreChannelEnabled");
