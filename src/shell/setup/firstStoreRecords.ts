/*
 * Turns the set-up answers and the signed-in account into the four records of a first store,
 * without writing them itself. createFirstStore sends them to the cloud, then opens the store with
 * the record that came back in place of the one built here. Both ids come from the caller, so a
 * repeated attempt yields the same ids with newer times.
 */
import { buildNewStore } from "../../admin/stores/newStoreRecord";
import type { DeveloperClientRecord, StoreRecord, UserRecord } from "../../core/rules/accountRecords";
import { describeStores } from "../../core/rules/directoryRows";
import { permissionCatalog } from "../../core/rules/permissions";
import type { TeamProfile } from "../../core/rules/profiles";
import { capitalizeWords } from "../../core/rules/text";
import { APP_VERSION } from "../../core/settings/buildInfo";
import { placeholderEmail } from "../../core/settings/deploymentSettings";
import type { AuthUser } from "../state/session";

/** What somebody said about their business. */
export interface BusinessAnswers {
  storeName: string;
  storeAddress: string;
  adminName: string;
  countryCode: string;
  logoBackground: string;
  /** The owner's PIN as it is stored; undefined when none was chosen. */
  pinHash?: string;
}

/**
 * Ids that are made once for a set-up. Somebody who tries again after a lost answer finishes the same store, and
 * creates no second one.
 */
export interface FirstStoreIds {
  storeId: string;
  ownerProfileId: string;
}

export interface FirstStoreRecords {
  store: StoreRecord;
  user: UserRecord;
  profile: TeamProfile;
  directory: DeveloperClientRecord;
}

export function buildFirstStoreRecords(
  authUser: AuthUser,
  { storeId, ownerProfileId }: FirstStoreIds,
  answers: BusinessAnswers,
): FirstStoreRecords {
  // Taken once, so that creation, update and last-seen times agree across the records.
  const now = new Date().toISOString();
  const { uid, email, displayName } = authUser;
  // The typed name wins in the user and the profile, the account's own name in the directory: with
  // "Ana" typed and "Ani" as displayName, they read Ana, Ana and Ani.
  const adminName = capitalizeWords(answers.adminName);
  // Built first, because the directory takes its store name and summary from this record, not from
  // the raw answers.
  const store = buildNewStore({
    id: storeId,
    name: answers.storeName,
    address: answers.storeAddress,
    countryCode: answers.countryCode,
    logoBackground: answers.logoBackground,
    now,
  });
  // Without a PIN the profile has no pinHash key at all; Firestore by default rejects a field that
  // is undefined.
  return {
    store,
    user: {
      id: uid,
      uid,
      role: "master",
      storeId,
      name: adminName || displayName || "Admin",
      email: email || placeholderEmail,
      createdAt: now,
    },
    profile: {
      id: ownerProfileId,
      storeId,
      name: adminName || displayName || "Admin Principal",
      role: "master",
      ...(answers.pinHash && { pinHash: answers.pinHash }),
      permissions: permissionCatalog.map(({ id }) => id),
      isOwner: true,
      createdAt: now,
      credentialUpdatedAt: now,
    },
    directory: {
      uid,
      email: email ?? "",
      name: displayName || adminName || "Admin",
      ownerEmail: email ?? "",
      storeId,
      primaryStoreId: storeId,
      activeStoreId: storeId,
      storeName: store.name,
      ...describeStores([store]),
      catalogVerificationStatus: "not_submitted",
      catalogStatus: "ready",
      catalogAccessBlocked: false,
      createdAt: now,
      updatedAt: now,
      lastSeen: now,
      appVersion: APP_VERSION,
    },
  };
}
