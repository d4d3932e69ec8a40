import { readStored, writeStored } from "../../core/runtime/deviceStorage";

const getKey = (storeId: string) => `quorvi-pos-card-without-surcharge:${storeId || "store"}`;

/** Notes that the store takes cards without a surcharge: this device asks only once. */
export const goOnWithoutSurcharge = (storeId: string) => writeStored(getKey(storeId), "1");
export const goesOnWithoutSurcharge = (storeId: string) => readStored(getKey(storeId)) === "1";
