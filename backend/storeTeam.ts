import type { TeamProfile } from "../src/core/rules/profiles";
import type { PlainRecord } from "./firestore/values";
import type { PlainDocuments } from "./plainDocuments";

/** The people who have their place in a store, ordered by their ids. */
export const listStoreTeam = (account: PlainDocuments, storeId: string): (PlainRecord & TeamProfile)[] =>
  account.find("profiles", { storeId }).map(([id, profile]) => ({ ...profile, id }) as PlainRecord & TeamProfile);
