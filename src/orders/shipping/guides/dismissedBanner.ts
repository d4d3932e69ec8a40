import { readStored, writeStored } from "../../../core/runtime/deviceStorage";

const getKey = (storeId: string) => `quorvi-99envios-guide-banner-dismissed:${storeId.trim() || "store"}`;

/** The banner that somebody hid. It stays hidden for the browser's session, until the order's next attempt. */
export const readDismissedBanner = (storeId: string): string => readStored(getKey(storeId), "sessionStorage") ?? "";

export const keepDismissedBanner = (storeId: string, bannerKey: string) =>
  writeStored(getKey(storeId), bannerKey, "sessionStorage");
