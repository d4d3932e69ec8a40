import { listStoredKeys, removeStored } from "../../core/runtime/deviceStorage";

/** Forgets what the sale screen keeps of a store beside its records: open carts and saved ones, and where transfers go. */
export function forgetTill(storeId: string): void {
  for (const area of ["sessionStorage", "localStorage"] as const) {
    const ofStore = listStoredKeys(area).filter((key) => key.split(":").includes(storeId));
    for (const key of ofStore) if (key.startsWith("quorvi-pos-")) removeStored(key, area);
  }
}
