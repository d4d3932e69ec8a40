/** Returns the key under which the device stores a setting for a store's shipping. */
export const getShippingKey = (matter: string, storeId: string): string =>
  `quorvi-99envios-${matter}-${storeId || "store"}`;
