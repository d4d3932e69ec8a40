import { readStored, writeStored } from "../../core/runtime/deviceStorage";

const getKey = (storeId: string) => `quorvi-cart-search-hint-${storeId || "store"}`;

/** Whether somebody on this device has already found the search. */
export const isSearchKnown = (storeId: string) => readStored(getKey(storeId)) === "1";
export const rememberSearch = (storeId: string) => writeStored(getKey(storeId), "1");
