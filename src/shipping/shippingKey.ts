/** Under which a device remembers something of how a store sends its parcels. */
export const getShippingKey = (matter: string, storeId: string): string =>
  `quorvi-99envios-${matter}-${storeId || "store"}`;
