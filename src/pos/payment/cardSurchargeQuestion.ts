import { readStored, writeStored } from "../../core/runtime/deviceStorage";

const getKey = (storeId: string) => `quorvi-pos-card-without-surcharge:${storeId || "store"}`;

/** Somebody goes on without one. Until this window is closed, the next sales by card aren't interrupted. */
export const goOnWithoutSurcharge = (storeId: string) => writeStored(getKey(storeId), "1", "sessionStorage");
export const goesOnWithoutSurcharge = (storeId: string) => readStored(getKey(storeId), "sessionStorage") === "1";
