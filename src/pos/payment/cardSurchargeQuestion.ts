import { readStored, writeStored } from "../../core/runtime/deviceStorage";

const getKey = (storeId: string) => `quorvi-pos-card-without-surcharge:${storeId || "store"}`;

/**
 * Notes that somebody goes on without a surcharge. Until this window is closed, further sales by card aren't
 * interrupted.
 */
export const goOnWithoutSurcharge = (storeId: string) => writeStored(getKey(storeId), "1", "sessionStorage");
export const goesOnWithoutSurcharge = (storeId: string) => readStored(getKey(storeId), "sessionStorage") === "1";
