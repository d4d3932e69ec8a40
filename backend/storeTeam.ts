import type { TeamProfile } from "../src/core/rules/profiles";
import { isStoreMember } from "../src/core/rules/storeMembership";
import type { PlainRecord } from "./firestore/values";
import type { PlainDocuments } from "./plainDocuments";

type StoredProfile = PlainRecord & TeamProfile;

/** The people who have their place in a store, ordered by their ids. */
export const listStoreTeam = (account: PlainDocuments, storeId: string): StoredProfile[] =>
  account.find("profiles", { storeId }).map(([id, profile]) => ({ ...profile, id }) as StoredProfile);

/** Also those who may work in all of the account's stores, and may be helping out here. */
export const listPossibleStaff = (account: PlainDocuments, storeId: string): StoredProfile[] =>
  account
    .list("profiles")
    .map(([id, profile]) => ({ ...profile, id }) as StoredProfile)
    .filter((profile) => profile.storeId === storeId || isStoreMember(profile));
